/**
 * How a device keeps its copies of content stores equal with the cloud, which holds each store's
 * origin. A device sends what was done on it, and the cloud does the same on what it has by then;
 * afterwards the device reads every item that changed since it last did, as it stands now. Nothing
 * else confirms a change, so a lost answer costs nothing: what is sent again is done once.
 *
 * Requests and answers are JSON over `SYNC_ROUTES`, packed with gzip both ways, with the session and the
 * credential of the device. Whoever lacks one is refused with 401 `signed-out`, 403 `unknown-device`
 * or 403 `device-removed`. An answer with 409 and `other-run` says that the store's feed is another one
 * than the device followed, named by `epoch`: it sends all that it kept as sent again, and reads from the
 * beginning.
 */

import { jsonObject, type JsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isBase64, isWhole } from '@zarvo/basics/values'
import type { SyncProblem } from '../daemon/account.ts'
import type { FileUpload } from '../daemon/content/canvas.ts'
import {
  contentId,
  isContentId,
  isRecordKind,
  type RecordKind,
} from '../daemon/content/identity.ts'
import {
  type ContentCommand,
  type ContentOperation,
  parseContentOperation,
} from '../daemon/content/operation.ts'
import { SYNC_LIMITS } from './sync-limits.ts'

export const SYNC_ROUTES = {
  append: '/sync/append',
  log: '/sync/log',
  documents: '/sync/documents',
  /** Followed by the store's id and the digest of the bytes. */
  bytes: '/sync/bytes/',
  search: '/sync/search',
} as const

/** Another code than the routes of the account give; see above. */
export const OTHER_RUN = 'other-run'

/** A place in a store's feed. Several items may have changed at one, so their own order counts too. */
export interface SyncPlace {
  changed: number
  position: number
}

/** The latest entry that a device knows of a feed, which shows that it still is the same one. */
export interface SyncSeen {
  epoch: string
  sequence: number
  mark: string
}

/** The bytes of a file, which travel by themselves. */
export interface SyncUpload {
  mediaType: string
  size: number
  digest: string
}

type Sent<Command> = Command extends { upload: FileUpload }
  ? Omit<Command, 'upload'> & { upload: SyncUpload }
  : Command
export type SyncCommand = Sent<ContentCommand>

export interface SyncDeclared {
  recordTypes: { kind: RecordKind; schema: unknown; titleField: string; searchFields: string[] }[]
  predicates: { code: string; label: string; inverseLabel: string; available: boolean }[]
}

/** An operation that was saved on a device. */
export interface SyncChange {
  operationId: string
  storeId: string
  commands: SyncCommand[]
  at: string
  by?: { kind: 'agent'; label: string }
  /** Written by the sync of outside calendars. */
  sync?: true
  /**
   * By item, in base64: what writing a whole text did to the shared document. It is merged, since
   * writing the text once more would undo what others wrote meanwhile.
   */
  documents?: Record<string, string>
  /** Those are the whole documents, because the cloud lacked what a change builds on. */
  isWhole?: true
  /** What plugins of the device declare that the change relies on: the cloud has none. */
  declared?: SyncDeclared
  /**
   * What commands replaced as a whole or deleted along with a folder, by the command's place: others
   * change that too.
   */
  replaced?: Record<string, unknown>
}

/** Something that was erased from the trash for good. */
export interface SyncPurge {
  operationId: string
  storeId: string
  purge: string
}

/** Items that were written before the person had an account, and join what it has. */
export interface SyncJoin {
  operationId: string
  storeId: string
  joins: { items: SyncItem[]; versions: SyncVersion[] }
}

export type SyncCommit = SyncChange | SyncPurge | SyncJoin

/** The digests of the files that a commit needs. */
export function uploadsOf(commit: SyncCommit): string[] {
  if ('joins' in commit) return commit.joins.versions.map(({ digest }) => digest)
  return commandsOf(commit).flatMap((command) => ('upload' in command ? command.upload.digest : []))
}

/** The commands that a commit holds. */
export function commandsOf(commit: SyncCommit): readonly SyncCommand[] {
  return 'commands' in commit ? commit.commands : []
}

/** A commit too large for a request is uploaded as the bytes of its JSON. */
export interface SyncPacked {
  packed: string
}

export interface SyncAppend {
  storeId: string
  seen: SyncSeen
  commits: (SyncCommit | SyncPacked)[]
}

export type SyncResult =
  /** Its entry in the feed. */
  | { sequence: number; mark: string }
  /** After `missing-document` nothing more was done: the rest may build on it. */
  | { refused: { problem: SyncProblem; message: string } }

export interface SyncAppended {
  /** One for each commit, up to the last one that was tried. */
  results: SyncResult[]
}

export interface SyncLogRequest {
  storeId: string
  /** Nothing as long as the device knows nothing of the store. */
  seen?: SyncSeen
  after: SyncPlace
  /** The place after which this run of pages began. */
  since: number
  /** Only what lies under this policy, for one that the account may read since. */
  policyId?: string
}

/** An item as it stands at the cloud. Its revision is each copy's own. */
export interface SyncItem {
  id: string
  kind: string
  workId: string
  parentId: string | null
  policyId: string
  policySource: 'own' | 'parent'
  title: string
  createdAt: string
  updatedAt: string
  archivedAt?: string
  deletedAt?: string
  /** What was deleted together comes back together. */
  deletion?: string
  /** The fields of its kind; without its text, when the shared document has that. */
  fields: JsonObject
  isShared?: true
}

export interface SyncVersion extends SyncUpload {
  id: string
  itemId: string
  number: number
  createdAt: string
  /** Its place in the feed. */
  changed: number
}

export interface SyncPerson {
  accountId: string
  role: 'owner' | 'admin' | 'member' | 'guest'
  teamspaces: Record<string, 'member' | 'manager'>
}

export interface SyncPage {
  items: SyncItem[]
  /** Items that were erased, or that the account may no longer read. */
  gone: string[]
  versions: SyncVersion[]
  /** Items whose shared documents changed. */
  documents: string[]
  next: SyncPlace
  isLast: boolean
  /** With the last page: what readable items need of a Desk or base that is not readable. */
  carried?: SyncItem[]
  /** The feed's last entry when the page was read. */
  seen: SyncSeen
  /** The policies under which the account may read. */
  policies: string[] | 'all'
  /** What a workspace's store knows of the account. */
  me?: SyncPerson
  /** What a copy has to know of a workspace's store; on the first page of all. */
  workspace?: { workspaceId: string; general: { id: string; policyId: string } }
}

export interface SyncDocumentsRequest {
  storeId: string
  /** By item: what the device has of the document, as a state vector in base64; null for nothing. */
  vectors: Record<string, string | null>
}

/** By item, in base64: what the device lacks. Documents that it may not read are left out. */
export type SyncDocuments = Record<string, string>

const DIGEST = /^[0-9a-f]{64}$/

export function isDigest(value: unknown): value is string {
  return typeof value === 'string' && DIGEST.test(value)
}

function check(holds: boolean): asserts holds {
  if (!holds) throw new Error('Invalid sync request.')
}

function isTime(value: unknown): value is string {
  if (typeof value !== 'string' || value.length !== 24) return false
  return Number.isFinite(Date.parse(value)) && new Date(value).toISOString() === value
}

function checkSeen(value: unknown): asserts value is SyncSeen {
  check(jsonObject(value) && onlyKeys(value, ['epoch', 'sequence', 'mark']))
  const { epoch, sequence, mark } = value
  check(hasUnits(epoch, 1, 64) && isWhole(sequence, 0) && hasUnits(mark, 0, 64))
}

function checkDocuments(value: unknown): void {
  check(jsonObject(value))
  for (const [id, change] of Object.entries(value)) {
    contentId(id)
    check(isBase64(change, SYNC_LIMITS.blobBytes))
  }
}

function isUpload(value: unknown): value is SyncUpload {
  return (
    jsonObject(value) &&
    onlyKeys(value, ['mediaType', 'size', 'digest']) &&
    isWhole(value.size, 0, SYNC_LIMITS.blobBytes) &&
    isDigest(value.digest)
  )
}

const ITEM_FIELDS = [
  'id',
  'kind',
  'workId',
  'parentId',
  'policyId',
  'policySource',
  'title',
  'createdAt',
  'updatedAt',
  'archivedAt',
  'deletedAt',
  'deletion',
  'fields',
]

function isItem(value: unknown): boolean {
  if (!jsonObject(value) || !onlyKeys(value, ITEM_FIELDS) || !jsonObject(value.fields)) return false
  const { id, kind, workId, parentId, policyId, title, createdAt, updatedAt } = value
  const { archivedAt, deletedAt, deletion } = value
  return (
    [id, workId, policyId].every(isContentId) &&
    (parentId === null || isContentId(parentId)) &&
    (deletion === undefined || isContentId(deletion)) &&
    hasUnits(kind, 1, 141) &&
    hasUnits(title, 0, 4000) &&
    [createdAt, updatedAt, archivedAt ?? createdAt, deletedAt ?? createdAt].every(isTime)
  )
}

function isVersion(value: unknown): boolean {
  return (
    jsonObject(value) &&
    isContentId(value.id) &&
    isContentId(value.itemId) &&
    isWhole(value.number, 1) &&
    isWhole(value.size, 0, SYNC_LIMITS.blobBytes) &&
    isDigest(value.digest) &&
    hasUnits(value.mediaType, 1, 120) &&
    isTime(value.createdAt)
  )
}

/** An operation as its own check knows it: with the bytes of its files in place. */
function withBytes(command: unknown): unknown {
  if (!jsonObject(command) || !('upload' in command)) return command
  check(isUpload(command.upload))
  return { ...command, upload: { mediaType: command.upload.mediaType, base64: '' } }
}

function checkDeclared(value: unknown): void {
  check(jsonObject(value) && onlyKeys(value, ['recordTypes', 'predicates']))
  const { recordTypes, predicates } = value
  check(Array.isArray(recordTypes) && Array.isArray(predicates))
  for (const type of recordTypes) {
    check(jsonObject(type) && isRecordKind(type.kind) && hasUnits(type.titleField, 1, 200))
  }
  for (const predicate of predicates)
    check(jsonObject(predicate) && hasUnits(predicate.code, 1, 500))
}

const CHANGE_FIELDS = [
  'operationId',
  'storeId',
  'commands',
  'at',
  'by',
  'sync',
  'documents',
  'isWhole',
  'declared',
  'replaced',
]

/** Whether calendar sync may write in the store is for its keeper to say. */
export function parseSyncCommit(value: unknown): SyncCommit {
  check(jsonObject(value))
  const { operationId, storeId, commands, at, by, sync, documents, isWhole: whole } = value
  if ('purge' in value) {
    check(onlyKeys(value, ['operationId', 'storeId', 'purge']))
    for (const id of [operationId, storeId, value.purge]) contentId(id)
    return value as unknown as SyncPurge
  }
  if ('joins' in value) {
    check(onlyKeys(value, ['operationId', 'storeId', 'joins']) && jsonObject(value.joins))
    const { items, versions } = value.joins
    for (const id of [operationId, storeId]) contentId(id)
    check(Array.isArray(items) && items.every(isItem))
    check(Array.isArray(versions) && versions.every(isVersion))
    return value as unknown as SyncJoin
  }
  check(onlyKeys(value, CHANGE_FIELDS) && Array.isArray(commands) && isTime(at))
  check([undefined, true].includes(sync as true) && [undefined, true].includes(whole as true))
  check(value.replaced === undefined || jsonObject(value.replaced))
  if (by !== undefined) {
    check(jsonObject(by) && onlyKeys(by, ['kind', 'label']))
    check(by.kind === 'agent' && hasUnits(by.label, 1, 200))
  }
  if (documents !== undefined) checkDocuments(documents)
  if (value.declared !== undefined) checkDeclared(value.declared)
  const operation: Record<keyof ContentOperation, unknown> = {
    operationId,
    storeId,
    revisions: {},
    commands: commands.map(withBytes),
  }
  parseContentOperation(operation, { sync: sync === true })
  return value as unknown as SyncChange
}

/** The commits themselves are checked one by one, so that a bad one stops no other. */
export function parseSyncAppend(value: unknown): Omit<SyncAppend, 'commits'> & {
  commits: unknown[]
} {
  check(jsonObject(value) && onlyKeys(value, ['storeId', 'seen', 'commits']))
  const { storeId, seen, commits } = value
  checkSeen(seen)
  check(Array.isArray(commits) && commits.length <= SYNC_LIMITS.commitsPerAppend)
  return { storeId: contentId(storeId), seen, commits }
}

export function parseSyncLogRequest(value: unknown): SyncLogRequest {
  check(jsonObject(value))
  check(onlyKeys(value, ['storeId', 'seen', 'after', 'since', 'policyId']))
  const { storeId, seen, after, since, policyId } = value
  contentId(storeId)
  if (seen !== undefined) checkSeen(seen)
  if (policyId !== undefined) contentId(policyId)
  check(jsonObject(after) && onlyKeys(after, ['changed', 'position']))
  check(isWhole(after.changed, 0) && isWhole(after.position, 0) && isWhole(since, 0))
  return value as unknown as SyncLogRequest
}

export function parseSyncDocumentsRequest(value: unknown): SyncDocumentsRequest {
  check(jsonObject(value) && onlyKeys(value, ['storeId', 'vectors']))
  const { storeId, vectors } = value
  contentId(storeId)
  check(jsonObject(vectors) && Object.keys(vectors).length <= SYNC_LIMITS.logCommits)
  for (const [id, vector] of Object.entries(vectors)) {
    contentId(id)
    check(vector === null || isBase64(vector, 1024 * 1024))
  }
  return value as unknown as SyncDocumentsRequest
}
