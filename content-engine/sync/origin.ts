/**
 * What a store that others follow answers to their devices. Each asks as the person who uses it, so the
 * rules that windows meet hold on this road too.
 */

import { canonical } from '@zarvo/basics/json'
import { digestOf } from '@zarvo/basics/node/digest'
import { isOneOf } from '@zarvo/basics/values'
import {
  parseSyncCommit,
  type SyncChange,
  type SyncDocuments,
  type SyncItem,
  type SyncLogRequest,
  type SyncPage,
  type SyncPurge,
  type SyncResult,
  type SyncSeen,
  type SyncVersion,
} from '@zarvo/contracts/cloud/sync'
import { SYNC_LIMITS } from '@zarvo/contracts/cloud/sync-limits'
import type { SqlValue } from '@zarvo/sqlite/database'
import { Access } from '../access.ts'
import { commit } from '../apply/commit.ts'
import { canBeShared, missingFrom, RICH_KINDS, sharedDocument } from '../documents/index.ts'
import { mayRead, type Reading } from '../queries/reading.ts'
import { eraseFromTrash } from '../queries/trash.ts'
import { boundary, checked, conflict, invalid } from '../refusal.ts'
import { endOfFeed, epochOf, markAt } from '../store/feed.ts'
import { identityOf, personOf, type StoreFile } from '../store/file.ts'
import { findItem, findNodes, type FoundItem, readBody } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import type { Origin, StoreIdentity, Viewer } from '../surface.ts'
import { runAgain } from './again.ts'
import { carriedIn } from './carried.ts'
import { appendJoin, digestOfJoin } from './joining.ts'
import { refusalOf } from './refusal-of.ts'
import { syncItemOf, textField } from './rows.ts'

export function originOver(file: StoreFile): Origin {
  const { database } = file
  return {
    otherRun: (seen) => (isSameRun(file, seen) ? undefined : epochOf(database)),
    append(commits, viewer) {
      // The end of the feed is compared around the whole batch, so `committed` is called at most
      // once for it. Three new commits that move the end from 40 to 43 give one call with 43; a
      // batch that was all known already gives none.
      const before = endOfFeed(database)
      const results = database.write(() => appendAll(file, commits, viewer))
      const sequence = endOfFeed(database)
      if (sequence > before) file.services.committed({ storeId: file.storeId, sequence })
      return results
    },
    log: (request, viewer) => database.read(() => pageOf(file, request, viewer)),
    documents: (vectors, viewer) => database.write(() => documentsFor(file, vectors, viewer)),
    bytes: (digest, viewer) => database.read(() => bytesFor(file, digest, viewer)),
  }
}

/**
 * Whether the feed goes on from what a device has seen of it. Where it does not, a backup has replaced
 * the store. Other devices find that out by what they have seen themselves: one that could only claim it
 * would have all of them start over.
 */
function isSameRun({ database }: StoreFile, { epoch, sequence, mark }: SyncSeen): boolean {
  // A device at sequence 0 has seen no entry whose mark could be compared, so the epoch alone
  // decides. From then on the mark at its last sequence must match too.
  return epoch === epochOf(database) && (sequence === 0 || markAt(database, sequence) === mark)
}

/**
 * Answers stand in the order of the commits, one for each that was tried. A refused commit does
 * not keep the later ones from being tried, except where a document is missing.
 */
function appendAll(file: StoreFile, commits: readonly unknown[], viewer: Viewer): SyncResult[] {
  const results: SyncResult[] = []
  for (const value of commits) {
    let sequence = 0
    const refusal = refusalOf(file, () => {
      sequence = append(file, value, viewer)
    })
    results.push(
      refusal
        ? { refused: { problem: refusal.problem, message: refusal.message } }
        : { sequence, mark: markAt(file.database, sequence) },
    )
    // The rest is left untried, so the answer can be shorter than the batch: if the third of five
    // lacks its document, three results go back.
    if (refusal?.problem === 'missing-document') break
  }
  return results
}

/**
 * Gives the place in the feed that the commit has. A purge leaves before the lookup in
 * `operations`; the others are known by their operation id, and one that was saved before is
 * answered with its first sequence and not run again.
 */
function append(file: StoreFile, value: unknown, viewer: Viewer): number {
  const sent = checked(() => parseSyncCommit(value))
  const { operationId, storeId } = sent
  if (storeId !== file.storeId) {
    throw boundary('This content isn’t on this device any more.', 'other-store')
  }
  if ('purge' in sent) return appendPurge(file, sent, viewer)
  const isJoin = 'joins' in sent
  // For a change only the commands count, so the same operation sent again with another `at` is
  // still the same. A join is named by the items and versions it holds.
  const digest = isJoin ? digestOfJoin(sent) : digestOf(canonical({ commands: sent.commands }))
  const known = file.database.get<{ sequence: number; digest: string }>(
    'SELECT sequence, digest FROM operations WHERE operationId = ?',
    operationId,
  )
  if (!known) {
    if (!isJoin) return appendChange(file, sent, digest, viewer)
    // This has to come before `appendJoin`, which writes items without asking whether the viewer
    // may change them.
    requireOwn(file, viewer)
    return appendJoin(file, sent, digest)
  }
  if (known.digest !== digest) throw invalid('This change was already saved with other content.')
  return known.sequence
}

function appendChange(file: StoreFile, change: SyncChange, digest: string, viewer: Viewer): number {
  const { operationId, commands, by, sync, documents, isWhole, declared } = change
  for (const command of commands) {
    // All uploads are looked at before any command runs. The problem `missing-document` is also
    // what makes `appendAll` stop.
    if ('upload' in command && !file.services.bytes.has(command.upload.digest)) {
      throw conflict('The bytes of this file aren’t here yet.', 'missing-document')
    }
  }
  const now = file.services.clock()
  // A device whose clock runs ahead cannot date a change into the future: 12:05 sent at 12:00
  // becomes 12:00, while 11:00 stays as it is.
  const at = new Date(Math.min(Date.parse(change.at), now.getTime()))
  // Taken from the origin's clock and not from `at`: a change made on Monday that arrives on
  // Thursday passes on Thursday here.
  const deletedAt = now.toISOString()
  const again = { documents, declared, refusesGaps: !isWhole, deletedAt }
  const context = { operationId, viewer, by, at, sync, again }
  const { sequence } = commit(file, context, digest, (transaction) => {
    if (sync && transaction.identity.kind !== 'personal') {
      throw boundary('Only your own calendar takes events from other calendars.')
    }
    runAgain(transaction, change)
  })
  return sequence
}

/** Whole items come from their owner only: nothing of them is judged as a change would be. */
function requireOwn({ database }: StoreFile, { accountId }: Viewer): void {
  const identity = identityOf(database)
  // A workspace takes no join from anybody, whoever the viewer is.
  if (identity.kind === 'personal' && identity.accountId === accountId) return
  throw boundary('You don’t have permission to change this.')
}

/** Its entry in the feed is that of the erasing, whoever asked for it first. */
function appendPurge(file: StoreFile, { purge: workId }: SyncPurge, viewer: Viewer): number {
  eraseFromTrash({ file, access: new Access(file, viewer) }, workId)
  // Read after the erasing, so that an entry which that made is included.
  return endOfFeed(file.database)
}

function workspaceOf(identity: StoreIdentity): Pick<SyncPage, 'workspace'> {
  if (identity.kind !== 'workspace') return {}
  const { workspaceId, general } = identity
  return { workspace: { workspaceId, general } }
}

interface Row extends FoundItem {
  /** The place of the last change of its shared document; 0 without one. */
  written: number
}

/**
 * Walks the rows in feed order from `after` and sorts them into what the viewer may read and what
 * is gone. `since` is a separate place: versions, documents and revealed rows are measured against
 * it, not against the cursor.
 */
function pageOf(file: StoreFile, request: SyncLogRequest, viewer: Viewer): SyncPage {
  const { database } = file
  const access = new Access(file, viewer)
  const reading: Reading = { file, access }
  const rows = rowsAfter(file, request)
  const items: SyncItem[] = []
  const gone: string[] = []
  const told: Row[] = []
  let { after: next } = request
  let size = 0
  let passed = 0
  for (const row of rows) {
    const { node, state } = row
    // A readable row is told. An erased one is named as gone, and so is an unreadable one revealed
    // after `since`: with `since` 50, a row revealed at 70 is named, one revealed at 30 is passed
    // over silently.
    if (state.erased === 0 && access.allows(node, 'viewer')) {
      const body = readBody(database, state.position)
      size += body.length
      // The row that breaks the limit is not passed, so the next page begins with it. The first
      // item goes out however large it is; otherwise the cursor could never get beyond it.
      if (size > SYNC_LIMITS.logBytes && items.length > 0) break
      items.push(itemIn(row, body))
      told.push(row)
    } else if (state.erased === 1 || state.revealed > request.since) gone.push(node.id)
    // The cursor moves over rows that were not told as well, or they would be read again for the
    // next page.
    next = { changed: state.changed, position: state.position }
    passed += 1
  }
  const sequence = endOfFeed(database)
  const isFirst = request.after.changed === 0
  // Both halves are needed: the first fails when the size cut the page short, the second when the
  // row limit may have done so. If exactly the limit was left, one more, empty page says that it
  // is the last.
  const isLast = passed === rows.length && rows.length < SYNC_LIMITS.logCommits
  const me = viewer.accountId === undefined ? undefined : personOf(database, viewer.accountId)
  // A file revealed after `since` comes with its versions from the start, because counting from
  // `since` would omit older ones. What is carried goes with the last page of a workspace only,
  // and the workspace itself with the first page.
  return {
    items,
    gone,
    versions: told
      .filter(({ node }) => node.kind === 'file')
      .flatMap(({ node, state }) =>
        versionsSince(file, node.id, state.revealed > request.since ? 0 : request.since),
      ),
    documents: told.filter(({ written }) => written > request.since).map(({ node }) => node.id),
    next,
    isLast,
    ...(isLast && access.identity.kind === 'workspace' && { carried: carriedIn(reading) }),
    seen: { epoch: epochOf(database), sequence, mark: markAt(database, sequence) },
    policies: access.readablePolicies(),
    ...(me && { me }),
    ...(isFirst && workspaceOf(access.identity)),
  }
}

function rowsAfter({ database, storeId }: StoreFile, { after, policyId }: SyncLogRequest): Row[] {
  const values: SqlValue[] = [after.changed, after.position]
  if (policyId !== undefined) values.push(policyId)
  // Items changed by one commit share `changed`, so the position settles their order. After (7, 3)
  // comes (7, 4) and then (8, 1). The order must use the same pair as the comparison, or a limited
  // page would skip rows.
  const found = findNodes(
    database,
    storeId,
    `WHERE (changed, position) > (?, ?) ${policyId === undefined ? '' : 'AND policyId = ?'}
      ORDER BY changed, position LIMIT ${SYNC_LIMITS.logCommits}`,
    ...values,
  )
  const documents = new Map(
    database
      .all<{ itemId: string; changed: number }>(
        'SELECT itemId, changed FROM documents WHERE itemId IN (SELECT value FROM json_each(?))',
        JSON.stringify(found.map(({ node }) => node.id)),
      )
      .map(({ itemId, changed }) => [itemId, changed]),
  )
  return found.map((item) => ({ ...item, written: documents.get(item.node.id) ?? 0 }))
}

/** A long text would cost each reader all of it for every letter, and its document has it too. */
function itemIn(row: Row, body: string): SyncItem {
  const item = syncItemOf(row, body)
  // Without a shared document the text has no other way to the device, so it stays in the item.
  if (row.written === 0 || !isOneOf(RICH_KINDS, item.kind)) return item
  const { [textField(item.kind)]: _text, ...fields } = item.fields
  return { ...item, fields, isShared: true }
}

function versionsSince({ database }: StoreFile, itemId: string, since: number): SyncVersion[] {
  return database.all<SyncVersion>(
    `SELECT id, itemId, number, digest, mediaType, size, createdAt, changed FROM versions
      WHERE itemId = ? AND changed > ? ORDER BY number`,
    itemId,
    since,
  )
}

function documentsFor(
  file: StoreFile,
  vectors: Readonly<Record<string, string | null>>,
  viewer: Viewer,
): SyncDocuments {
  const reading: Reading = { file, access: new Access(file, viewer) }
  // An id that is unknown, cannot be shared or may not be read is left out without a refusal, so
  // the answer can have fewer keys than the question.
  const found = Object.entries(vectors).flatMap(([id, vector]) => {
    const item = findItem(file.database, file.storeId, id)
    if (!item || !canBeShared(item) || !mayRead(reading, item)) return []
    const state = sharedDocument(file, item)
    // A null vector asks for the whole state; any other gets only what it lacks.
    const lacking = vector === null ? state : missingFrom(state, Buffer.from(vector, 'base64'))
    return [[id, Buffer.from(lacking).toString('base64')]]
  })
  return Object.fromEntries(found)
}

/** Bytes are read through a version only: knowing what they hold gives nobody a right to them. */
function bytesFor(file: StoreFile, digest: string, viewer: Viewer): Uint8Array | undefined {
  const reading: Reading = { file, access: new Access(file, viewer) }
  const versions = file.database.all<{ id: string; itemId: string }>(
    'SELECT id, itemId FROM versions WHERE digest = ?',
    digest,
  )
  // Several items can have versions with the same digest, and one that the viewer may read is
  // enough. Unknown bytes and bytes without a readable item both give undefined, so the answer
  // does not tell them apart.
  const readable = versions.find(({ itemId }) => {
    const item = findItem(file.database, file.storeId, itemId)
    return item && mayRead(reading, item)
  })
  return readable && versionBytes(file, readable.id)
}
