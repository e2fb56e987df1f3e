/** Checks of single plain values that answer yes or no. Nothing is coerced. */

import { type JsonObject, jsonObject } from './identity.ts'

const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/

export function within(value: unknown, min: number, max: number): value is number {
  return typeof value === 'number' && value >= min && value <= max
}

export function isWhole(
  value: unknown,
  min: number,
  max = Number.MAX_SAFE_INTEGER,
): value is number {
  return Number.isInteger(value) && within(value, min, max)
}

/** Whether a value is a text of so many UTF-16 units, whatever they are. */
export function hasUnits(value: unknown, min: number, max: number): value is string {
  return typeof value === 'string' && within(value.length, min, max)
}

/** Whether a value is a lowercase UUID of any version; a content id is stricter. */
export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && uuid.test(value)
}

/** The fields of a plain object; what is none has no fields, so that its first check fails. */
export function fieldsOf(value: unknown): JsonObject {
  return jsonObject(value) ? value : {}
}
