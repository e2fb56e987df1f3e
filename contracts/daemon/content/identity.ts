/**
 * The ground every content contract stands on: how items are named, and the small checks that the
 * command families share. Each check either passes the value on unchanged or throws an error whose
 * message is a sentence for the person.
 */

import { keyCheck } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import { DAY, instant } from '@zarvo/basics/time'
import { isBase64 } from '@zarvo/basics/values'

/** Records in one page of a plugin records query. */
export const MAX_RECORD_PAGE = 1000
/** How many documents a window can name that it has open. */
export const MAX_OPEN_DOCUMENTS = 1000
/** Decoded bytes of one file's content. */
export const MAX_CONTENT_FILE_BYTES = 16 * 1024 * 1024
/** UTF-8 bytes of the JSON text of a content operation, and of a whole content request. */
export const MAX_CONTENT_REQUEST_BYTES = 24 * 1024 * 1024
/** Decoded bytes of one update of a shared document. */
export const MAX_DOCUMENT_UPDATE_BYTES = 8 * 1024 * 1024

/** The refusal of a download whose bytes are still on another device; clients match this text. */
export const CONTENT_FILE_ELSEWHERE = 'This file version is not on this device yet.'

/** The kinds of item that a shortcut may stand for. */
export const SHORTCUT_TARGET_KINDS = ['work', 'folder', 'page', 'file', 'web-link'] as const
export type ShortcutTargetKind = (typeof SHORTCUT_TARGET_KINDS)[number]

const CONTENT_ID = '[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}'
const CLOUD_ID_TAIL = '__[0-9abcdefghjkmnpqrstvwxyz]{26}'
/** One half of a plugin id, as the text of a pattern. */
export const PLUGIN_WORD = '[a-z][a-z0-9-]{0,63}'

/** The links that mention an item and a person, as the texts of patterns that capture the id. */
export const ITEM_LINK = `zarvo:(${CONTENT_ID})`
export const PERSON_LINK = `zarvo:(account${CLOUD_ID_TAIL})`

const contentIdPattern = new RegExp(`^${CONTENT_ID}$`)
const itemLinkPattern = new RegExp(`^${ITEM_LINK}$`)
const accountPattern = new RegExp(`^account${CLOUD_ID_TAIL}$`)
const teamspacePattern = new RegExp(`^teamspace${CLOUD_ID_TAIL}$`)
const recipientPattern = new RegExp(`^(workspace|teamspace|account):\\1${CLOUD_ID_TAIL}$`)
const recordKindPattern = new RegExp(
  `^plugin:${PLUGIN_WORD}\\.${PLUGIN_WORD}/[a-z][a-z0-9-]{0,31}$`,
)

export function isContentId(value: unknown): value is string {
  return typeof value === 'string' && contentIdPattern.test(value)
}

export function contentId(value: unknown): string {
  if (!isContentId(value)) throw new Error('Content identities must be opaque UUIDs.')
  return value
}

/** The content family's key check: a plain object that holds no key outside the list. */
export const record = keyCheck('Unsupported content fields.')

export interface ContentReference {
  storeId: string
  resourceId: string
  versionId?: string
}

/** A Desk, by the store that holds it. */
export interface DeskReference {
  storeId: string
  workId: string
}

export function reference(value: unknown, versioned = false): asserts value is ContentReference {
  const keys = ['storeId', 'resourceId', ...(versioned ? ['versionId'] : [])]
  const entry = record(value, keys)
  for (const key of keys) contentId(entry[key])
}

export function text(value: unknown, limit: number, nonEmpty = false): asserts value is string {
  if (!isText(value, limit, nonEmpty)) {
    throw new Error(`Content text must contain ${nonEmpty ? 1 : 0}–${limit} characters.`)
  }
}

export function title(value: unknown): asserts value is string {
  text(value, 240, true)
}

export function base64Bytes(
  value: unknown,
  limit: number,
  phrase: string,
): asserts value is string {
  if (value === '' || !isBase64(value, limit)) {
    throw new Error(`${phrase} must be base64 (${Math.floor(limit / 1024)} KiB maximum).`)
  }
}

/** The item that a content link points at; links to people and agents give nothing. */
export function contentLinkTarget(value: unknown): string | undefined {
  return typeof value === 'string' ? itemLinkPattern.exec(value)?.[1] : undefined
}

export function isAccountId(value: unknown): value is string {
  return typeof value === 'string' && accountPattern.test(value)
}

export function isTeamspaceId(value: unknown): value is string {
  return typeof value === 'string' && teamspacePattern.test(value)
}

/** Whether a text names who receives a grant; the kind before the colon is the id's own prefix. */
export function isGrantRecipient(value: unknown): value is string {
  return typeof value === 'string' && recipientPattern.test(value)
}

export type RecordKind = `plugin:${string}/${string}`

export function contentRecordKind(pluginId: string, type: string): RecordKind {
  return `plugin:${pluginId}/${type}`
}

export function isRecordKind(value: unknown): value is RecordKind {
  return typeof value === 'string' && recordKindPattern.test(value)
}

/** When a deleted Desk may be erased for good: thirty days after it went to the trash. */
export function contentPurgeAt(desk: { deletedAt?: string }): Date | undefined {
  const deleted = instant(desk.deletedAt)
  return Number.isFinite(deleted) ? new Date(deleted + 30 * DAY) : undefined
}

export function isPersonalHome(home: { policy: { audience: string } }): boolean {
  return home.policy.audience === 'only-me'
}
