/** Making and opening stores. */

import { derivedId } from '@zarvo/content-domain/derived-id'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { type Database, openDatabase } from '@zarvo/sqlite/database'
import { commit } from './apply/commit.ts'
import type { Transaction } from './apply/transaction.ts'
import { applyOperation } from './operations.ts'
import { adoptStore, keepPeople, keepTeamspace } from './people.ts'
import { answerRequest, searchStore } from './queries/index.ts'
import { endOfFeed } from './store/feed.ts'
import {
  identityOf,
  inboxIdOf,
  predicatesIdOf,
  type StoreFile,
  storePolicyOf,
  storeWideWorkId,
  writeIdentity,
} from './store/file.ts'
import { newPolicy, newTeamspacePolicy } from './store/policies.ts'
import { STORE_MIGRATIONS } from './store/schema.ts'
import { commitsToJoin, earlierIn } from './sync/joining.ts'
import { originOver } from './sync/origin.ts'
import { replicaOver } from './sync/replica.ts'
import type { Announcement, Store, StoreIdentity, StoreServices } from './surface.ts'
import { eraseForGood, expiredItems, forgetTouched, raiseRevisions } from './upkeep.ts'

/** Opens the store in the file at `path`, which has to be there. */
export function openStore(path: string, services: StoreServices): Store {
  // With mustExist a missing file is a failure; createStore and createReplica open without it, so
  // they can start a new file.
  const database = openDatabase(path, STORE_MIGRATIONS, { mustExist: true })
  try {
    return storeOver(database, services)
  } catch (failure) {
    // No Store reaches the caller when storeOver throws, for instance while it reads the identity,
    // so nobody else could close the database.
    database.close()
    throw failure
  }
}

/**
 * Makes a store in a new file (`:memory:` for none) with what every store begins with. What it
 * makes follows from the identity, so two devices that make the same store make it alike.
 */
export function createStore(path: string, identity: StoreIdentity, services: StoreServices): Store {
  const database = openDatabase(path, STORE_MIGRATIONS)
  // The StoreFile is put together by hand here, because storeOver reads the store id out of the
  // database and the identity is only written in the next step.
  const file = { database, services, storeId: identity.storeId }
  // Identity and first contents go in with one write, so a failure in begin doesn't leave a store
  // that has an identity but no policy.
  database.write(() => {
    writeIdentity(database, identity)
    const operationId = derivedId('create', identity.storeId)
    const context = { operationId, viewer: ownerOf(identity), at: services.clock() }
    // This first commit takes sequence 1, so a store that was just made doesn't stand at 0.
    commit(file, context, '', (transaction) => begin(transaction, identity))
  })
  return storeOver(database, services)
}

/** Makes a copy that follows a store elsewhere. It holds nothing before it has read that. */
export function createReplica(
  path: string,
  identity: StoreIdentity & { role: 'replica' },
  services: StoreServices,
): Store {
  const database = openDatabase(path, STORE_MIGRATIONS)
  // Only the identity is written. There is no commit and no call of begin, so the copy has no
  // policy, predicates or General of its own making.
  database.write(() => writeIdentity(database, identity))
  return storeOver(database, services)
}

/**
 * The viewer under whom the store is made: the account of a personal store that has one, otherwise
 * a viewer without an account.
 */
function ownerOf(identity: StoreIdentity) {
  return identity.kind === 'personal' && identity.accountId !== undefined
    ? { accountId: identity.accountId }
    : {}
}

/** The store's policy and its predicates; a personal store also has General, with nothing in it. */
function begin(transaction: Transaction, identity: StoreIdentity): void {
  // The items created below point at this id, so the policy is created before them and has to
  // carry the same id.
  const policyId = storePolicyOf(identity)
  transaction.create<'policy'>(
    identity.kind === 'workspace'
      ? newTeamspacePolicy(identity, identity.general)
      : newPolicy(identity, policyId, {}),
  )
  const common = { parentId: null, policyId, policySource: 'own' } as const
  transaction.create<'relation-predicates'>({
    id: predicatesIdOf(identity.storeId),
    kind: 'relation-predicates',
    workId: storeWideWorkId(identity),
    ...common,
    title: '',
    predicates: [],
  })
  // A workspace store ends with its policy and its predicates.
  if (identity.kind !== 'personal') return
  // General is its own work: id and workId are the same. The id follows from the store id, so
  // callers can find General with inboxIdOf instead of searching for it.
  const inboxId = inboxIdOf(identity.storeId)
  transaction.create<'work'>({
    id: inboxId,
    kind: 'work',
    workId: inboxId,
    ...common,
    title: 'General',
    overview: contentDocument(),
  })
}

/**
 * Binds the engine's functions to one open database. Most changes get their write here, while
 * applyOperation opens its own, because it has to announce the change after that write has ended.
 */
function storeOver(database: Database, services: StoreServices): Store {
  const file: StoreFile = { database, services, storeId: identityOf(database).storeId }
  return {
    // Read afresh at each access, since adopt can add an account to the identity while the store
    // is open. The storeId above is read once.
    get identity() {
      return identityOf(database)
    },
    get sequence() {
      return endOfFeed(database)
    },
    apply: (operation, context) => applyOperation(file, operation, context),
    request: (request, viewer) => answerRequest(file, request, viewer),
    search: (query, viewer) => searchStore(file, query, viewer),
    announcements: (after) => announcementsAfter(file, after),
    adopt: (accountId) => database.write(() => adoptStore(file, accountId)),
    keepPeople: (people) => database.write(() => keepPeople(file, people)),
    keepTeamspace: (teamspace) => database.write(() => keepTeamspace(file, teamspace)),
    eraseExpired(time, beforeErase) {
      // With nothing expired, neither beforeErase nor a write takes place.
      if (expiredItems(file, time).length === 0) return
      // Runs ahead of the write, so if it throws, nothing has been erased.
      beforeErase()
      // The list is worked out again inside the write, because the store may have changed since
      // the first look, also through beforeErase itself.
      database.write(() => eraseForGood(file, expiredItems(file, time)))
    },
    forgetTouched: () => database.write(() => forgetTouched(file)),
    copyTo: (path) => database.copyTo(path),
    raiseRevisions: (by) => database.write(() => raiseRevisions(file, by)),
    get earlier() {
      return earlierIn(file)
    },
    commitsToJoin: (storeId) => commitsToJoin(file, storeId),
    origin: originOver(file),
    replica: replicaOver(file),
    close: () => database.close(),
  }
}

/**
 * Lists the operations after a sequence the caller already knows, oldest first: with 5 it begins
 * at 6. The works of each are kept as JSON text in the row.
 */
function announcementsAfter({ database }: StoreFile, after: number): Announcement[] {
  return database
    .all<{ sequence: number; workIds: string }>(
      'SELECT sequence, workIds FROM operations WHERE sequence > ? ORDER BY sequence',
      after,
    )
    .map(({ sequence, workIds }) => ({ sequence, workIds: JSON.parse(workIds) }))
}
