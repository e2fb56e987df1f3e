/** Plain JSON values: what a plain object is, its text, its size and its copies. */

export type JsonObject = Record<string, unknown>

/** The most levels of a plain value that every side can read, copy and write. */
const MAX_LEVELS = 1000

/** Whether a value is a plain object: neither null nor a list. */
export function jsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The fields of a plain object; what is none has no fields, so that its first check fails. */
export function fieldsOf(value: unknown): JsonObject {
  return jsonObject(value) ? value : {}
}

/** The plain objects in a list, whatever else it holds; none when it is no list. */
export function jsonObjects(value: unknown): JsonObject[] {
  return Array.isArray(value) ? value.filter(jsonObject) : []
}

/** Whether every key of a record is one of the allowed ones. */
export function onlyKeys(value: JsonObject, allowed: readonly string[]): boolean {
  return Object.keys(value).every((key) => allowed.includes(key))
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

/** The size of a value as it travels: the UTF-8 bytes of its compact JSON text. */
export function jsonBytes(value: unknown): number {
  return new TextEncoder().encode(JSON.stringify(value)).byteLength
}

/** Letters from which on it is worth finding out that a text, such as a file in base64, is plain. */
const LONG_TEXT = 10_000
/** What JSON writes in more than one byte. */
const NOT_PLAIN = /[^ !#-[\]-~]/

/** More bytes than a value's JSON text can have, told from its lengths; endless when too deep. */
function mostJsonBytes(value: unknown, levels: number): number {
  if (typeof value === 'string') {
    const isPlain = value.length >= LONG_TEXT && !NOT_PLAIN.test(value)
    return (isPlain ? 1 : 6) * value.length + 2
  }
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
