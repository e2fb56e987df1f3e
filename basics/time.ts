/** Moments and lengths of time, in milliseconds. */

export const MINUTE = 60_000
export const DAY = 86_400_000

/** The moment that a date-time text names; NaN for everything else. */
export function instant(value: unknown): number {
  return typeof value === 'string' ? Date.parse(value) : NaN
}
