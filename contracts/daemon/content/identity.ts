/**
 * The ground every content contract stands on: what a plain record is, how items are named, and
 * the small checks that the command families share. Each check either passes the value on
 * unchanged or throws an error whose message is a sentence for the person.
 */

export type JsonObject = Record<string, unknown>

/** Records in one page of a plugin records query. */
export const MAX_RECORD_PAGE = 1000
/** Decoded bytes of one file's content. */
export const MAX_CONTENT_FILE_BYTES = 16 * 1024 * 1024
/** UTF-8 bytes of the JSON text of a content operation, and of a whole content request. */
export const MAX_CONTENT_REQUEST_BYTES = 24 * 1024 * 1024
/** Decoded bytes of one update of a shared document. */
export const MAX_DOCUMENT_UPDATE_BYTES = 8 * 1024 * 1024

/** The refusal of a download whose bytes are still on another device; clients match this text. */
export const CONTENT_FILE_ELSEWHERE = 'This file version is not on this device yet.'

export const DAY = 86_400_000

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

/** Whether a value is a plain object: neither null nor a list. */
export function jsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * The JSON text of a value with the keys of every object sorted. It serves to compare two values
 * for equality and is built as text, since assigning to a plain object would drop some keys.
 */
export function canonical(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map((entry) => canonical(entry ?? null)).join(',')}]`
  if (!jsonObject(value)) return JSON.stringify(value) ?? 'null'
  const members = Object.keys(value)
    .filter((key) => value[key] !== undefined)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${canonical(value[key])}`)
  return `{${members.join(',')}}`
}

/** The most levels of a plain value that every side can read, copy and write. */
const MAX_LEVELS = 1000

/**
 * A separate copy of a plain value, of the window's reactive records too. Members that are undefined
 * stay behind, as they do when the value travels.
 */
export function plainCopy<Value>(value: Value): Value {
  return copyOf(value, MAX_LEVELS) as Value
}

function copyOf(value: unknown, levels: number): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (levels === 0) throw new Error('This content is nested too deeply.')
  if (Array.isArray(value)) return value.map((entry: unknown) => copyOf(entry, levels - 1))
  const members = Object.entries(value).filter(([, member]) => member !== undefined)
  return Object.fromEntries(members.map(([key, member]) => [key, copyOf(member, levels - 1)]))
}

/** Whether a value is a member of an enumeration; nothing is coerced. */
export function isOneOf<const Value>(values: readonly Value[], value: unknown): value is Value {
  return (values as readonly unknown[]).includes(value)
}

/** Whether every key of a record is one of the allowed ones. */
export function onlyKeys(value: JsonObject, allowed: readonly string[]): boolean {
  return Object.keys(value).every((key) => allowed.includes(key))
}

/** The size of a value as it travels: the UTF-8 bytes of its compact JSON text. */
export function jsonBytes(value: unknown): number {
  return new TextEncoder().encode(JSON.stringify(value)).byteLength
}

/** More bytes than a value's JSON text can have, told from its lengths; endless when too deep. */
function mostJsonBytes(value: unknown, levels: number): number {
  if (typeof value === 'string') return 6 * value.length + 2
  if (typeof value !== 'object' || value === null) return 25
  if (levels === 0) return Infinity
  let most = 2
  for (const key of Object.keys(value)) {
    most += 6 * key.length + 4 + mostJsonBytes((value as JsonObject)[key], levels - 1)
  }
  return most
}

/**
 * Whether a value's JSON text holds at most so many bytes. Most values are so far below their limit
 * that their lengths settle it; the text is written only for the others. What is nested deeper than
 * every side can read and write never fits.
 */
export function fitsBytes(value: unknown, limit: number): boolean {
  const most = mostJsonBytes(value, MAX_LEVELS)
  return most <= limit || (most < Infinity && jsonBytes(value) <= limit)
}

export function isContentId(value: unknown): value is string {
  return typeof value === 'string' && contentIdPattern.test(value)
}

export function contentId(value: unknown): string {
  if (!isContentId(value)) throw new Error('Content identities must be opaque UUIDs.')
  return value
}

/**
 * A family's check of a record's keys, in its own words: what is missing is left to the checks that
 * expect it.
 */
export function keyCheck(sentence: string) {
  return (value: unknown, allowed: readonly string[]): JsonObject => {
    if (!jsonObject(value) || !onlyKeys(value, allowed)) throw new Error(sentence)
    return value
  }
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

/** Whether a text is empty or holds only white space and line ends. */
export function isBlank(value: string): boolean {
  return value.trim() === ''
}

/** Whether a value is a text within a limit, without NUL, and not blank where it must say something. */
export function isText(value: unknown, limit: number, nonEmpty = false): value is string {
  return (
    typeof value === 'string' &&
    value.length <= limit &&
    !(nonEmpty && isBlank(value)) &&
    !value.includes('\0')
  )
}

export function text(value: unknown, limit: number, nonEmpty = false): asserts value is string {
  if (!isText(value, limit, nonEmpty)) {
    throw new Error(`Content text must contain ${nonEmpty ? 1 : 0}–${limit} characters.`)
  }
}

export function title(value: unknown): asserts value is string {
  text(value, 240, true)
}

/** The first units of a text, at most so many, without half a character at the end. */
export function cutText(value: string, limit: number): string {
  const cut = value.slice(0, limit)
  return cut.length < value.length ? cut.replace(/[\ud800-\udbff]$/, '') : cut
}

/** The moment that a date-time text names, in milliseconds; NaN for everything else. */
export function instant(value: unknown): number {
  return typeof value === 'string' ? Date.parse(value) : NaN
}

/**
 * Whether a text can be the base64 of at most so many bytes, by its alphabet and length alone. One
 * character class keeps this linear and flat: a pattern in groups of four overflows the stack on
 * the largest files.
 */
export function isBase64(value: unknown, limit: number): value is string {
  return (
    typeof value === 'string' &&
    value.length % 4 === 0 &&
    value.length <= 4 * Math.ceil(limit / 3) &&
    /^[A-Za-z0-9+/]*={0,2}$/.test(value)
  )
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
