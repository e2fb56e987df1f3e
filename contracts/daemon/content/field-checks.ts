/** Records that are described by a table: each field with its check. */

import { type JsonObject, record } from './identity.ts'

/** Throws when a field is not what it should be; most checks look at its value alone. */
export type FieldCheck = (value: unknown, owner: JsonObject) => void

/** A check for every field, in the order in which they are made. */
export type FieldChecks<Fields> = { [Field in keyof Fields]-?: FieldCheck }

export function optional(check: FieldCheck): FieldCheck {
  return (value, owner) => {
    if (value !== undefined) check(value, owner)
  }
}

/** Checks that a record has no field beyond those of the table and the named others. */
export function checkFields(
  value: unknown,
  others: readonly string[],
  checks: Record<string, FieldCheck>,
): void {
  const owner = record(value, [...others, ...Object.keys(checks)])
  for (const [field, check] of Object.entries(checks)) check(owner[field], owner)
}
