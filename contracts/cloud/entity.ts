/**
 * How the cloud's records are declared. One declaration gives a record its type, its table and its
 * rules; the cloud serves it and the window reads through it. Columns are named as their fields are,
 * in snake case, and only a signed-in caller reads anything.
 */

import {
  Allow,
  describeEntity,
  type EntityOptions,
  type FieldOptions,
  Fields,
  remult,
} from 'remult'
import { type CloudIdPrefix, createId, isId } from './ids.ts'

/** A field of a record. Its value's type exists for the compiler alone. */
export interface CloudField<Value> {
  (row: unknown, name: string): void
  readonly valueType?: Value
}

export type CloudRow<Declared> = {
  [Name in keyof Declared]: Declared[Name] extends CloudField<infer Value> ? Value : never
}

export type CloudEntity<Row> = new () => Row

type Options<Value> = FieldOptions<unknown, Value> & { maxLength?: number }

function declared<Value>(
  kind: (options: Options<Value>) => (row: unknown, name: string) => void,
  options: Options<Value>,
): CloudField<Value> {
  return (row, name) => {
    const dbName = name.replace(/[A-Z]/g, (capital) => `_${capital.toLowerCase()}`)
    kind({ dbName, ...options })(row, name)
  }
}

/** Kept from clients altogether: the API neither returns it nor takes it. */
export const neverServed = { includeInApi: false } as const
/** Clients read it, and only the cloud writes it. */
export const fixed = { allowApiUpdate: false } as const

export function text(options: Options<string> = {}): CloudField<string> {
  return declared(Fields.string, { defaultValue: () => '', ...options })
}

export function optionalText(options: Options<string | null> = {}): CloudField<string | null> {
  return declared(Fields.string, { allowNull: true, defaultValue: () => null, ...options })
}

export function flag(options: Options<boolean> = {}): CloudField<boolean> {
  return declared(Fields.boolean, { defaultValue: () => false, ...options })
}

/** One of a list of texts. */
export function choice<const Value extends string>(
  values: readonly Value[],
  initial: NoInfer<Value>,
  options: Options<Value> = {},
): CloudField<Value> {
  const kind = (given: Options<Value>) => Fields.literal<unknown, Value>(() => values, given)
  return declared(kind, { defaultValue: () => initial, ...options })
}

/** A JSON value; every new record gets one of its own. */
export function json<Value>(initial: () => Value, options: Options<Value> = {}): CloudField<Value> {
  return declared(Fields.json<unknown, Value>, { defaultValue: initial, ...options })
}

/** A moment that the cloud's logic sets. */
export function date(): CloudField<Date> {
  return declared(Fields.date, { defaultValue: () => new Date() })
}

/** A moment that may not have come. */
export function moment(options: Options<Date | null> = {}): CloudField<Date | null> {
  const kind = (given: Options<Date | null>) => Fields.date(given as Options<Date>)
  return declared(kind, { allowNull: true, defaultValue: () => null, ...options })
}

export function createdAt(): CloudField<Date> {
  return declared(Fields.createdAt, { defaultValue: () => new Date() })
}

export function updatedAt(): CloudField<Date> {
  return declared(Fields.updatedAt, { defaultValue: () => new Date() })
}

/** The record's own id, which the cloud makes and no client chooses. */
export function IdField(prefix: CloudIdPrefix): CloudField<string> {
  const idFactory = () => createId(prefix)
  return declared((options) => Fields.id({ ...options, idFactory }), idRule(prefix))
}

/** The id of another record. */
export function IdRefField(
  prefix: CloudIdPrefix,
  options: Options<string> = {},
): CloudField<string> {
  return text({ ...idRule(prefix), ...options })
}

function idRule(prefix: CloudIdPrefix): Options<string> {
  return valid((value) => isId(prefix, value), `Invalid ${prefix} id`)
}

/** Reports a sentence for each value that a check refuses. */
export function valid<Value>(check: (value: unknown) => boolean, sentence: string): Options<Value> {
  return { validate: (_, { value }) => check(value) || sentence }
}

/** The account that asks; no row belongs to the empty id of a caller without one. */
export function callerId(): string {
  return remult.user?.id ?? ''
}

/** Declares the records of a table, which are also served under its name. */
export function cloudEntity<Declared extends Record<string, CloudField<unknown>>>(
  table: string,
  fields: Declared,
  options: EntityOptions<CloudRow<Declared>>,
): CloudEntity<CloudRow<Declared>> {
  const Row = class {} as CloudEntity<CloudRow<Declared>>
  describeEntity(Row, table, fields, {
    allowApiRead: Allow.authenticated,
    allowApiCrud: false,
    ...options,
  })
  return Row
}
