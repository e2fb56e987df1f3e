/** How a changed file's Git status reads: one character, which also has a label in the catalog. */
export type DiffStatusCode = 'U' | '!' | 'R' | 'D' | 'A' | 'C' | 'M'

/** The first that fits; a deletion counts more than the addition before it. */
const RULES: readonly [RegExp, DiffStatusCode][] = [
  [/^\?\?$/, 'U'],
  [/U|AA|DD/, '!'],
  [/R/, 'R'],
  [/D/, 'D'],
  [/A/, 'A'],
  [/C/, 'C'],
]

export function diffStatus(status: string): DiffStatusCode {
  return RULES.find(([pattern]) => pattern.test(status))?.[1] ?? 'M'
}
