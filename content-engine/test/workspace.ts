/** A workspace to test rights in: Ana manages both teamspaces, Ben works in one, Gil is a guest. */

import { randomUUID } from 'node:crypto'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { createStore } from '../index.ts'
import type { ApplyContext, StoreIdentity, StorePerson } from '../surface.ts'
import { contentServiceInMemory, operationFor, save, servicesInMemory } from '../testing.ts'

const cloudId = (prefix: string, letter: string) => `${prefix}__${letter.repeat(26)}`

export const ana = cloudId('account', 'a')
export const ben = cloudId('account', 'b')
export const gil = cloudId('account', 'g')
export const general = { id: cloudId('teamspace', 'g'), policyId: randomUUID() }
export const design = { id: cloudId('teamspace', 'd'), policyId: randomUUID() }

export const people: StorePerson[] = [
  {
    accountId: ana,
    role: 'owner',
    teamspaces: { [general.id]: 'manager', [design.id]: 'manager' },
  },
  { accountId: ben, role: 'member', teamspaces: { [general.id]: 'member' } },
  { accountId: gil, role: 'guest', teamspaces: {} },
]

export function workspaceIdentity(storeId: string = randomUUID()): StoreIdentity {
  const workspaceId = cloudId('workspace', 'w')
  return { kind: 'workspace', storeId, role: 'origin', workspaceId, general }
}

export function workspace() {
  const identity = workspaceIdentity()
  const store = createStore(':memory:', identity, servicesInMemory())
  store.keepTeamspace(design)
  store.keepPeople(people)
  const as = (accountId?: string): ApplyContext => ({
    viewer: accountId === undefined ? {} : { accountId, deviceId: `device-of-${accountId}` },
  })
  return {
    store,
    storeId: identity.storeId,
    as,
    /** Makes an item, as Ana unless somebody else is named, and answers its id. */
    make(command: ContentCommand, accountId = ana): string {
      save(store, [command], as(accountId))
      return command.id
    },
    /** What becomes of a command: `saved`, or why it was refused. */
    code(accountId: string | undefined, ...commands: ContentCommand[]): string {
      const outcome = store.apply(operationFor(store, commands), as(accountId))
      return outcome.status === 'saved' ? 'saved' : outcome.error.code
    },
  }
}

/** Ana's device: a content service with her personal store and the workspace's. */
export function serviceWithWorkspace() {
  const identity = workspaceIdentity()
  const service = contentServiceInMemory({ viewer: { accountId: ana }, workspaces: [identity] })
  const team = service.stores.get(identity.storeId)
  if (!team) throw new Error('The workspace store is missing.')
  team.keepTeamspace(design)
  team.keepPeople(people)
  return { service, team }
}
