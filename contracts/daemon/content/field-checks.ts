/** Records that are described by a table: each field with its check. */

import type { JsonObject } from '@zarvo/basics/json'
import type { RecordCheck } from './family-checks.ts'
import { record } from './identity.ts'

/** Throws when a field is not what it should be; most checks look at its value alone. */
export interface FieldCheck {
  (value: unknown, owner: JsonObject): void
  mayBeAbsent?: true
}

/** A check for every field, in the order in which they are made. */
export type FieldChecks<Fields> = { [Field in keyof Fields]-?: FieldCheck }

/** By type of command: the fields beside its type and id, each with its check. */
export type CommandChecks<Command extends { type: string }> = {
  [Type in Command['type']]: FieldChecks<Omit<Extract<Command, { type: Type }>, 'type' | 'id'>>
}

/** A field that may be absent, where the check decides whether it may here. */
export function absentOr(check: FieldCheck): FieldCheck {
  return Object.assign((value: unknown, owner: JsonObject) => check(value, owner), {
    mayBeAbsent: true as const,
  })
}

/** A field that may be absent, and is checked only when it is there. */
export function optional(check: FieldCheck): FieldCheck {
  return absentOr((value, owner) => {
    if (value !== undefined) check(value, owner)
  })
}

/** The same fields, any of which may be absent. */
export function partial<Fields>(checks: FieldChecks<Fields>): FieldChecks<Fields> {
  const fields = Object.entries<FieldCheck>(checks)
  return Object.fromEntries(
    fields.map(([field, check]) => [field, optional(check)]),
  ) as FieldChecks<Fields>
}

export function nullable(check: FieldCheck): FieldCheck {
  return (value, owner) => {
    if (value !== null) check(value, owner)
  }
}

/**
 * Checks that a record has no field beyond those of the table and the named others, and then each
 * field of the table. `keys` is the family's own check of which fields there are.
 */
export function checkFields(
  value: unknown,
  others: readonly string[],
  checks: Record<string, FieldCheck>,
  keys: RecordCheck = record,
): void {
  const fields = Object.entries(checks)
  const required = fields.flatMap(([field, check]) => (check.mayBeAbsent ? [] : [field]))
  const owner = keys(value, [...others, ...Object.keys(checks)], [...others, ...required])
  for (const [field, check] of fields) check(owner[field], owner)
}
