/** Checks of single plain values that answer yes or no. Nothing is coerced. */

const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/

/** Whether a value is a member of an enumeration. */
export function isOneOf<const Value>(values: readonly Value[], value: unknown): value is Value {
  return (values as readonly unknown[]).includes(value)
}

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

/** Whether a value is a lowercase UUID of any version; a content id is stricter. */
export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && uuid.test(value)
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
