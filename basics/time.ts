/** Moments and lengths of time, in milliseconds. */

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** The moment that a date-time text names; NaN for everything else. */
export function instant(value: unknown): number {
  return typeof value === 'string' ? Date.parse(value) : NaN
}
