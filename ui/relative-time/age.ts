/** How long ago something was, in the largest unit that it fills. */
export type AgeUnit = 'day' | 'hour' | 'minute' | 'second'

const UNITS: readonly [AgeUnit, seconds: number][] = [
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
]

/** What lies ahead counts as now. */
export function ageOf(time: number, now: number): { count: number; unit: AgeUnit } {
  const elapsed = Math.max(0, Math.floor((now - time) / 1000))
  const [unit, seconds] = UNITS.find((candidate) => elapsed >= candidate[1]) ?? ['second', 1]
  return { count: Math.floor(elapsed / seconds), unit }
}
