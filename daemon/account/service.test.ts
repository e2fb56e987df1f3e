/*
 * Drives a built service from outside through account requests and content commands, and checks
 * what a person finds again after signing up, stopping the service, signing out and signing in.
 * Each test starts with its own service, which is removed afterwards, so each signs the shared
 * person up anew. Account requests go to the host that the service attaches to, while content
 * requests run as commands against the same service.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import type { ContentList } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import { type HostDescriptor, hostRequest } from '@zarvo/service-client/host-request'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { testContext } from '../test/context.ts'
import { buildService, type TestService, testService } from '../test/service.ts'
import { openVault } from '../vault/index.ts'

let service: TestService
beforeAll(buildService)
beforeEach(() => {
  service = testService()
})
afterEach(() => service.remove())

const person = { email: 'ada@zarvo.example', password: 'correct horse' }

/**
 * Attaches anew for each request, so one made after `stop` does not rely on the host that has
 * ended.
 */
async function account(type: string, fields: object = {}): Promise<AccountAnswer> {
  const result = await service.attach()
  const host = (result.ok && result.value) as HostDescriptor
  return (await hostRequest(host, '/account', { argument: { type, ...fields } })) as AccountAnswer
}

const content = async <Answer>(request: object) =>
  JSON.parse((await service.run('content', JSON.stringify(request))).output) as Answer

/**
 * The home store is asked for each time, so the titles are those that whoever is signed in at that
 * moment would see.
 */
async function desks(): Promise<string[]> {
  const { storeId } = await content<ContentHome>({ method: 'home' })
  const list = await content<ContentList>({ method: 'list', storeId, parentId: null })
  return list.resources.map(({ title }) => title)
}

test('a person keeps what they wrote: over signing up, a restart, and signing out', async () => {
  const { storeId } = await content<ContentHome>({ method: 'home' })
  // Written before anybody signs in, so finding it later shows that signing up takes over what was
  // already here.
  const id = randomUUID()
  const commands = [{ type: 'create-work', id, title: 'Garden' }]
  const operation = { operationId: randomUUID(), storeId, revisions: { [id]: null }, commands }
  await content({ method: 'apply', operation })

  expect(await account('sign-up', { ...person, locale: 'en-US' })).toHaveProperty('account')
  expect(await desks()).toContain('Garden')
  // The store's id from before signing up still serves here, and `gard` finds `Garden` by its
  // beginning, whatever the case.
  const search = { type: 'search', storeId, text: 'gard', kinds: ['work'], limit: 10 }
  const hits = [expect.objectContaining({ id, title: 'Garden' })]
  expect(await account('sync', { sync: search })).toMatchObject({ sync: { searched: { hits } } })
  const query = {
    storeId,
    workIds: 'all',
    window: { from: '2027-01-01T00:00:00Z', to: '2027-02-01T00:00:00Z' },
  }
  const list = { type: 'query', kind: 'tasks', queries: [query] }
  expect(await account('sync', { sync: list })).toMatchObject({
    sync: { queried: { result: { items: [], next: null } } },
  })
  // Membership parks an account whose session is missing when it opens, so the email below shows
  // that both the account's row and the vault's secret outlasted the process.
  await service.run('stop')
  expect(await account('status')).toMatchObject({ account: { email: person.email } })

  await account('sign-out')
  expect(await desks()).toEqual(['General'])
  const other = { email: 'bea@zarvo.example', password: 'battery staple', locale: 'en-US' }
  expect(await account('sign-up', other)).toMatchObject({ account: { email: other.email } })
  expect(await desks()).toEqual(['General'])
  // Signing out left only `General` here, so `Garden` has to come back from the cloud.
  await account('sign-in', person)
  expect(await desks()).toContain('Garden')
})

test('a person hears why nobody can sign in while the accounts are missing, and can once they are back', async () => {
  await account('sign-up', { ...person, locale: 'en-US' })
  await account('sign-out')
  // Stopped before each renaming, so the next request opens the tables as they then lie on the
  // disk.
  await service.run('stop')
  const tables = join(service.folder.cloud, 'cloud.sqlite')
  renameSync(tables, `${tables}.away`)
  await expect(account('status')).rejects.toThrow('A file of Zarvo is missing.')
  await service.run('stop')
  renameSync(`${tables}.away`, tables)
  expect(await account('sign-in', person)).toMatchObject({ account: { email: person.email } })
})

test('secrets lie in the vault, and no file gives them away', async () => {
  const answer = await account('sign-up', { ...person, locale: 'en-US' })
  const context = testContext({ folder: service.folder })
  const vault = openVault(context)
  const session = vault.secret('zarvo-session')!
  const [credential = ''] = Object.values<string>(JSON.parse(vault.secret('sync-device')!))
  context.remove()
  // Read as `latin1`, each byte becomes one character, so plain text can be found inside binary
  // files too.
  const files = readdirSync(service.folder.root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'latin1'))
  for (const secret of [session, credential, person.password]) {
    // A very short secret could turn up in some file by chance and prove nothing.
    expect(secret.length).toBeGreaterThan(10)
    expect(JSON.stringify(answer)).not.toContain(secret)
    expect(files.filter((file) => file.includes(secret))).toEqual([])
  }
})
