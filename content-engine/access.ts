/**
 * What a viewer may do with an item. This is the one place that decides it, for every command and
 * every read.
 */

import type { PolicyResource } from '@zarvo/content-domain/resources'
import { CONTENT_GRANT_ROLES, type ContentGrantRole } from '@zarvo/contracts/daemon/content/grants'
import { findItem, type ItemNode } from './store/items.ts'
import { identityOf, personOf, type StoreFile, storePolicyOf } from './store/file.ts'
import type { StoreIdentity, StorePerson, Viewer } from './surface.ts'

type PolicyReader = (policyId: string) => PolicyResource | undefined

/** A viewer's rights in one store, for the length of one request or operation. */
export class Access {
  readonly identity: StoreIdentity
  readonly #file: StoreFile
  readonly #person: StorePerson | undefined
  readonly #policyOf: PolicyReader
  readonly #roles = new Map<string, ContentGrantRole | undefined>()

  constructor(
    file: StoreFile,
    readonly viewer: Viewer,
    policyOf: PolicyReader = (policyId) => savedPolicy(file, policyId),
  ) {
    this.#file = file
    this.identity = identityOf(file.database)
    this.#policyOf = policyOf
    if (this.identity.kind === 'workspace' && viewer.accountId !== undefined) {
      this.#person = personOf(file.database, viewer.accountId)
    }
  }

  roleOf(item: Pick<ItemNode, 'policyId'>): ContentGrantRole | undefined {
    return this.roleUnder(item.policyId)
  }

  /** Whether the viewer's role on an item is at least the given one. */
  allows(item: Pick<ItemNode, 'policyId'>, role: ContentGrantRole): boolean {
    return rank(this.roleOf(item)) >= rank(role)
  }

  roleUnder(policyId: string): ContentGrantRole | undefined {
    const { identity, viewer } = this
    if (identity.kind === 'personal') {
      const own = identity.accountId === undefined || identity.accountId === viewer.accountId
      return own ? 'manager' : undefined
    }
    if (!this.#roles.has(policyId)) this.#roles.set(policyId, this.#granted(policyId))
    return this.#roles.get(policyId)
  }

  /** The policies under which the viewer may read, for queries that cannot ask item by item. */
  readablePolicies(): string[] | 'all' {
    if (this.identity.kind === 'personal') {
      return this.roleUnder(storePolicyOf(this.identity)) ? 'all' : []
    }
    return this.#file.database
      .all<{ id: string }>(`SELECT id FROM items WHERE kind = 'policy' AND deletedAt IS NULL`)
      .map(({ id }) => id)
      .filter((id) => this.roleUnder(id) !== undefined)
  }

  /** Has to be called when the operation under way changes a policy. */
  forget(policyId: string): void {
    this.#roles.delete(policyId)
  }

  #granted(policyId: string): ContentGrantRole | undefined {
    const person = this.#person
    const policy = person && this.#policyOf(policyId)
    if (!policy) return undefined
    if (policy.teamspace !== undefined) {
      const role = Object.hasOwn(person.teamspaces, policy.teamspace)
        ? person.teamspaces[policy.teamspace]
        : undefined
      return role && (role === 'manager' ? 'manager' : 'editor')
    }
    const roles = Object.entries(policy.grants)
      .filter(([recipient]) => this.#receives(person, recipient))
      .map(([, role]) => role)
    return CONTENT_GRANT_ROLES.findLast((role) => roles.includes(role))
  }

  #receives(person: StorePerson, recipient: string): boolean {
    const [kind, id = ''] = recipient.split(':')
    if (kind === 'account') return id === person.accountId
    if (kind === 'teamspace') return Object.hasOwn(person.teamspaces, id)
    return (
      this.identity.kind === 'workspace' &&
      id === this.identity.workspaceId &&
      person.role !== 'guest'
    )
  }
}

function rank(role: ContentGrantRole | undefined): number {
  return role === undefined ? -1 : CONTENT_GRANT_ROLES.indexOf(role)
}

function savedPolicy(file: StoreFile, policyId: string): PolicyResource | undefined {
  const item = findItem(file.database, file.storeId, policyId)
  return item?.kind === 'policy' && item.deletedAt === undefined ? item : undefined
}
