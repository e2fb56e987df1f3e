/**
 * What somebody wrote before they had an account, on its way into the store of that account. It travels
 * as it stands and not as the operations that made it, so that it keeps its times and versions. What
 * both stores have of themselves, such as General, becomes one.
 */

import { jsonBytes } from '@zarvo/basics/json'
import { digestOf } from '@zarvo/basics/node/digest'
import { isOneOf } from '@zarvo/basics/values'
import { derivedId } from '@zarvo/content-domain/derived-id'
import { eventNoteId, eventRuzavureId, journalBaseId } from '@zarvo/content-domain/event-notes'
import { CATALOGUE_KINDS } from '@zarvo/content-domain/resources'
import { defaultTaskSettings } from '@zarvo/content-domain/task-defaults'
import type {
  SyncChange,
  SyncCommand,
  SyncCommit,
  SyncItem,
  SyncJoin,
  SyncVersion,
} from '@zarvo/contracts/cloud/sync'
import { CALENDAR_KINDS } from '@zarvo/contracts/daemon/content/calendar'
import { isRecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { TASK_KINDS } from '@zarvo/contracts/daemon/content/task-commands'
import { isBlank } from '../documents/index.ts'
import { enterFeed } from '../store/feed.ts'
import {
  identityOf,
  inboxIdOf,
  predicatesIdOf,
  type StoreFile,
  storePolicyOf,
} from '../store/file.ts'
import { findItems, findNode } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import type { Earlier } from '../surface.ts'
import { IDS, itemHere, writeSyncItem } from './rows.ts'

/** What one commit holds at most, so that each goes into a request. */
const PIECE = 2 * 1024 * 1024

const policyIn = (storeId: string) => storePolicyOf({ kind: 'personal', storeId, role: 'origin' })

/** The ids that follow from a store's own. */
const ownIds = (storeId: string) => [
  storeId,
  inboxIdOf(storeId),
  policyIn(storeId),
  predicatesIdOf(storeId),
  journalBaseId(storeId),
  eventRuzavureId(storeId),
]

/** What people count as theirs; the rest belongs to some of it. */
const COUNTED = [
  'folder',
  'page',
  'file',
  'canvas',
  'web-link',
  'work-view',
  'task',
  'task-series',
  'calendar-event',
  'calendar-series',
]

/** How much there is, beyond what every store begins with; nothing for a store that nobody wrote in. */
export function earlierIn(file: StoreFile): Earlier | undefined {
  const { database, storeId } = file
  const kinds = database.all<{ kind: string; count: number }>(
    `SELECT kind, count(*) AS count FROM items
      WHERE erased = 0 AND deletedAt IS NULL AND id <> ? GROUP BY kind`,
    inboxIdOf(storeId),
  )
  const counted = (isMeant: (kind: string) => boolean) =>
    kinds.reduce((sum, { kind, count }) => (isMeant(kind) ? sum + count : sum), 0)
  const desks = counted((kind) => kind === 'work')
  const items = counted((kind) => COUNTED.includes(kind) || isRecordKind(kind))
  // That becomes a note of its own.
  const overviews = overviewOf(file) ? 1 : 0
  return desks + items + overviews > 0 ? { desks, items: items + overviews } : undefined
}

/** What was written on General itself, which the other store has as well. */
function overviewOf(file: StoreFile): RichDocument | undefined {
  const overview = itemHere(file, inboxIdOf(file.storeId))?.fields.overview as RichDocument
  return overview && !isBlank(overview.editorState) ? overview : undefined
}

/** All that a store holds, as commits for the store of an account; the bytes of its files are put out. */
export function* commitsToJoin(file: StoreFile, into: string): Generator<SyncCommit> {
  const { services } = file
  const newId = newIds(file, into)
  const renamed = <Value>(value: Value) => JSON.parse(newId(JSON.stringify(value))) as Value
  let nth = 0
  const common = () => ({
    operationId: derivedId('join', file.storeId, into, String((nth += 1))),
    storeId: into,
  })

  for (const change of sharedChanges(file)) {
    yield renamed<SyncChange>({ ...change, ...common(), at: services.clock().toISOString() })
  }
  let joins: SyncJoin['joins'] = { items: [], versions: [] }
  let size = 0
  for (const item of itemsToJoin(file)) {
    const versions = versionsOf(file, item.id)
    const piece = jsonBytes([item, versions])
    if (size > 0 && size + piece > PIECE) {
      yield { ...common(), joins }
      joins = { items: [], versions: [] }
      size = 0
    }
    size += piece
    joins.items.push(renamed(item))
    joins.versions.push(...renamed(versions))
  }
  if (size > 0) yield { ...common(), joins }
}

/** Gives every id in a text the one that it has in the other store. */
function newIds(file: StoreFile, into: string): (text: string) => string {
  const next = ownIds(into)
  const ids = new Map(ownIds(file.storeId).map((id, index) => [id, next[index]!]))
  for (const { item } of findItems(file.database, file.storeId, `WHERE kind = 'page'`)) {
    const event = item.kind === 'page' && item.event
    if (!event) continue
    const eventStore = event.storeId === file.storeId ? into : event.storeId
    for (let generation = 0; generation < 20; generation += 1) {
      if (eventNoteId(file.storeId, event, generation) !== item.id) continue
      const renamed = { storeId: eventStore, resourceId: event.resourceId }
      ids.set(item.id, eventNoteId(into, renamed, generation))
    }
  }
  return (text) => text.replace(IDS, (id) => ids.get(id) ?? id)
}

/** What holds others comes before them. */
function* itemsToJoin(file: StoreFile): Generator<SyncItem> {
  const { database, storeId } = file
  const inbox = inboxIdOf(storeId)
  const rows = database.all<{ id: string }>(
    `WITH RECURSIVE placed (id, depth) AS (
        SELECT id, 0 FROM items WHERE parentId IS NULL
        UNION ALL SELECT items.id, depth + 1 FROM items JOIN placed ON items.parentId = placed.id
      )
      SELECT items.id FROM placed JOIN items USING (id)
        WHERE erased = 0 AND items.id <> ? AND kind NOT IN ('policy', 'relation-predicates')
          AND NOT (kind = 'task-settings' AND coalesce(parentId, ?) = ?)
        ORDER BY depth, items.position`,
    inbox,
    inbox,
    inbox,
  )
  for (const { id } of rows) {
    const item = itemHere(file, id)
    if (item) yield item
  }
  const overview = overviewOf(file)
  const general = itemHere(file, inbox)
  if (!overview || !general) return
  const { createdAt, updatedAt, policyId, title } = general
  yield {
    id: derivedId('overview', storeId),
    kind: 'page',
    workId: inbox,
    parentId: inbox,
    policyId,
    policySource: 'parent',
    title,
    createdAt,
    updatedAt,
    fields: { document: overview },
  }
}

function versionsOf(file: StoreFile, itemId: string): SyncVersion[] {
  const versions = file.database.all<SyncVersion>(
    `SELECT id, itemId, number, digest, mediaType, size, createdAt, changed FROM versions
      WHERE itemId = ? ORDER BY number`,
    itemId,
  )
  for (const { id, digest } of versions) {
    // What was typed lies in the store itself, and is read by its digest elsewhere.
    const bytes = versionBytes(file, id)
    if (bytes) file.services.bytes.put(digest, bytes)
  }
  return versions
}

/** What is one for each store, and so is changed in the other one: relation types and task settings. */
function* sharedChanges(file: StoreFile): Generator<Pick<SyncChange, 'commands' | 'replaced'>> {
  const { database, storeId } = file
  const registry = predicatesIdOf(storeId)
  const inbox = inboxIdOf(storeId)
  for (const { item } of findItems(
    database,
    storeId,
    `WHERE erased = 0 AND (id = ? OR (kind = 'task-settings' AND coalesce(parentId, ?) = ?))`,
    registry,
    inbox,
    inbox,
  )) {
    if (item.kind === 'relation-predicates') {
      for (const predicate of item.predicates) {
        yield { commands: [{ type: 'create-predicate', id: registry, ...predicate }] }
      }
    } else if (item.kind === 'task-settings' && item.deletedAt === undefined) {
      const { id, parentId, settings } = item
      const command: SyncCommand =
        parentId === null
          ? { type: 'set-task-defaults', id, settings }
          : { type: 'set-task-settings', id, workId: inbox, settings }
      yield { commands: [command], replaced: { 0: defaultTaskSettings(id) } }
    }
  }
}

const JOINING = ['work', ...CATALOGUE_KINDS, ...TASK_KINDS, ...CALENDAR_KINDS] as const
const BESIDE = ['comment-thread', 'comment', 'relation'] as const

/**
 * Writes what joins at the origin: what is there already stays, and what has no place here is left out.
 * Answers the place in the feed.
 */
export function appendJoin(
  file: StoreFile,
  { operationId, joins }: SyncJoin,
  digest: string,
): number {
  const { database, storeId, services } = file
  const identity = identityOf(database)
  const policyId = storePolicyOf(identity)
  const isHere = (id: string) => findNode(database, storeId, id) !== undefined
  const joined: SyncItem[] = []
  for (const item of joins.items) {
    const isKnown =
      isOneOf(JOINING, item.kind) || isOneOf(BESIDE, item.kind) || isRecordKind(item.kind)
    const hasPlace = item.id === item.workId || isHere(item.workId)
    const hasParent = item.parentId === null || isHere(item.parentId)
    if (!isKnown || !hasPlace || !hasParent || isHere(item.id)) continue
    writeSyncItem(file, { ...item, policyId })
    joined.push(item)
  }
  const savedAt = services.clock().toISOString()
  const workIds = joined.map(({ workId }) => workId)
  const place = enterFeed(database, { operationId, digest, savedAt, workIds })
  for (const { id } of joined) {
    database.run('UPDATE items SET revision = 1, solid = 1, changed = ? WHERE id = ?', place, id)
    database.run(
      'INSERT INTO touched (sequence, id, revision, access) VALUES (?, ?, 1, 0)',
      place,
      id,
    )
  }
  const ids = new Set(joined.map(({ id }) => id))
  for (const version of joins.versions.filter(({ itemId }) => ids.has(itemId))) {
    const { id, itemId, number, mediaType, size, createdAt } = version
    database.run(
      `INSERT OR IGNORE INTO versions
        (id, itemId, number, digest, mediaType, size, createdAt, changed)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      id,
      itemId,
      number,
      version.digest,
      mediaType,
      size,
      createdAt,
      place,
    )
  }
  return place
}

/** Names what a commit holds, so that the same one sent again is known. */
export const digestOfJoin = ({ joins }: SyncJoin): string => digestOf(JSON.stringify(joins))
