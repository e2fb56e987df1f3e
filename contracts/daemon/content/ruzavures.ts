/**
 * Bases hold records. A Ruzavure says what a record is, or what further role it plays, and defines
 * the fields whose values the record then holds.
 */

import { jsonObject } from '@zarvo/basics/json'
import { cutText, isText } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { CALENDAR_COLORS, type CalendarColor } from '../looks.ts'
import { distinct, recordCheck } from './family-checks.ts'
import { isPickedIcon } from './icons.ts'
import { contentId } from './identity.ts'
import type { RichDocument } from './rich-document.ts'
import { idClaim, type IdClaim, retirement, taskDefinitionId } from './task-checks.ts'
import {
  type FieldDefinition,
  type FieldIdentity,
  type FieldValue,
  isActive,
  validateFieldDefinition,
} from './task-settings.ts'

/** Counts, and lengths in UTF-16 units unless they say otherwise. */
export const BASE_LIMITS = {
  fields: 64,
  fieldOptions: 64,
  ruzavuresPerBase: 100,
  ruzavuresPerRecord: 16,
  name: 80,
  /** UTF-8 bytes of a rich-text value's editor state. */
  richTextBytes: 131_072,
  viewsPerBase: 12,
  viewFilters: 16,
  viewSorts: 3,
  viewColumns: 64,
  /** Pixels. */
  viewColumnWidthMin: 60,
  viewColumnWidthMax: 800,
  queryPageMax: 200,
  queryPageDefault: 50,
} as const

/** Read from the record that holds the field towards its target. */
export const RELATION_CARDINALITIES = [
  'one-to-one',
  'one-to-many',
  'many-to-one',
  'many-to-many',
] as const
export type RelationCardinality = (typeof RELATION_CARDINALITIES)[number]

export type NumberFormat = { style: 'percent' } | { style: 'currency'; currency: string }

export interface RichTextField extends FieldIdentity {
  type: 'rich-text'
}

/** Its values are relations between records, never entries among a record's fields. */
export interface RelationField extends FieldIdentity {
  type: 'relation'
  relation: {
    /** A Ruzavure of the same store, or any. */
    target: string
    cardinality: RelationCardinality
    /** What the target's records call this side. */
    inverseName: string
  }
}

export type RuzavureField =
  | (FieldDefinition & { format?: NumberFormat })
  | RichTextField
  | RelationField

export interface Ruzavure {
  title: string
  pluralName: string
  icon: string
  color?: CalendarColor
  /** Whether a record can be one of these; otherwise it is a role beside the main Ruzavure. */
  canBeMain: boolean
  /** The main Ruzavures that a role goes with; absent for any. */
  appliesTo?: string[]
  fields: RuzavureField[]
  retired?: true
}

export type RecordFieldValue = FieldValue | RichDocument

/** A record's values by field id. */
export type RecordFields = Record<string, RecordFieldValue>

export const ruzavureRecord = recordCheck('Unsupported or missing Ruzavure fields.')

/** `subject` begins the sentence, as in "A view name". */
export function baseName(value: unknown, subject: string): asserts value is string {
  if (!isText(value, BASE_LIMITS.name, true)) throw new Error(`${subject} needs 1–80 characters.`)
}

export function validateNumberFormat(value: unknown): asserts value is NumberFormat {
  if (!jsonObject(value)) throw new Error('A number format is a currency or a percent.')
  const { style, currency, ...rest } = value
  const isFormat =
    (style === 'percent' && !Object.hasOwn(value, 'currency')) ||
    (style === 'currency' && typeof currency === 'string' && /^[A-Z]{3}$/.test(currency))
  if (!isFormat || Object.keys(rest).length > 0) {
    throw new Error('A number format is a currency (an ISO 4217 code such as BRL) or a percent.')
  }
}

/** Checks one field of a Ruzavure; `claim` takes the ids of the field and of its options. */
export function validateRuzavureField(value: unknown, claim: IdClaim): void {
  if (!jsonObject(value)) {
    validateFieldDefinition(value, claim, BASE_LIMITS.fieldOptions)
  } else if (value.format !== undefined) {
    if (value.type !== 'number') throw new Error('Only number fields have a format.')
    const { format, ...field } = value
    validateNumberFormat(format)
    validateFieldDefinition(field, claim, BASE_LIMITS.fieldOptions)
  } else if (value.type === 'rich-text') {
    const keys = ['id', 'name', 'type']
    fieldIdentity(ruzavureRecord(value, [...keys, 'retired'], keys), claim)
  } else if (value.type === 'relation') {
    const keys = ['id', 'name', 'type', 'relation']
    fieldIdentity(ruzavureRecord(value, [...keys, 'retired'], keys), claim)
    relationSettings(value.relation)
  } else {
    if (value.relation !== undefined) {
      throw new Error('Only relation fields have relation settings.')
    }
    validateFieldDefinition(value, claim, BASE_LIMITS.fieldOptions)
  }
}

function fieldIdentity({ id, name, retired }: Record<string, unknown>, claim: IdClaim): void {
  claim(id)
  baseName(name, 'A field name')
  retirement(retired, 'field')
}

function relationSettings(value: unknown): void {
  const relation = ruzavureRecord(value, ['target', 'cardinality', 'inverseName'])
  if (relation.target !== 'any') contentId(relation.target)
  if (!isOneOf(RELATION_CARDINALITIES, relation.cardinality)) {
    throw new Error('Choose how many records each side of the relation holds.')
  }
  baseName(relation.inverseName, "A relation's inverse name")
}

export function validateRuzavure(value: unknown): Ruzavure {
  const required = ['title', 'pluralName', 'icon', 'canBeMain', 'fields']
  const ruzavure = ruzavureRecord(value, [...required, 'color', 'appliesTo', 'retired'], required)
  baseName(ruzavure.title, 'A Ruzavure name')
  baseName(ruzavure.pluralName, 'A Ruzavure plural name')
  if (!isPickedIcon(ruzavure.icon)) {
    throw new Error('Choose a Ruzavure icon: a Tabler icon name or one emoji.')
  }
  if (ruzavure.color !== undefined && !isOneOf(CALENDAR_COLORS, ruzavure.color)) {
    throw new Error('Choose a Ruzavure color.')
  }
  if (typeof ruzavure.canBeMain !== 'boolean') {
    throw new Error("Say whether the Ruzavure can be a record's main one.")
  }
  retirement(ruzavure.retired, 'Ruzavure')
  if (ruzavure.appliesTo !== undefined) mainRuzavures(ruzavure.appliesTo)
  if (!Array.isArray(ruzavure.fields) || ruzavure.fields.length > BASE_LIMITS.fields) {
    throw new Error('A Ruzavure has at most 64 fields.')
  }
  const claim = idClaim('Ruzavure fields and options')
  for (const field of ruzavure.fields) validateRuzavureField(field, claim)
  return value as Ruzavure
}

function mainRuzavures(value: unknown): void {
  if (!Array.isArray(value) || value.length < 1 || value.length > BASE_LIMITS.ruzavuresPerBase) {
    throw new Error('A role goes with 1–100 main Ruzavures; leave it out to go with any.')
  }
  for (const id of value) contentId(id)
  if (!distinct(value)) throw new Error('A role names each main Ruzavure once.')
}

/** The Ruzavures that a record carries, the main one first. */
export function validateRecordRuzavures(value: unknown): string[] {
  if (!Array.isArray(value) || value.length < 1 || value.length > BASE_LIMITS.ruzavuresPerRecord) {
    throw new Error('A record carries 1–16 Ruzavures.')
  }
  for (const id of value) contentId(id)
  if (!distinct(value)) throw new Error('A record carries each Ruzavure once.')
  return value
}

/** Values that a change carries: null removes what a field held. */
export type RecordFieldChanges = Record<string, RecordFieldValue | null>

export function validateRecordFields(value: unknown, options?: { removals?: false }): RecordFields
export function validateRecordFields(
  value: unknown,
  options: { removals: true },
): RecordFieldChanges
export function validateRecordFields(
  value: unknown,
  { removals = false }: { removals?: boolean } = {},
): RecordFieldChanges {
  const most = BASE_LIMITS.fields * BASE_LIMITS.ruzavuresPerRecord
  const entries = jsonObject(value) ? Object.entries(value) : undefined
  if (!entries || entries.length > most) throw new Error('Too many record field values.')
  for (const [id, held] of entries) {
    if (!taskDefinitionId(id)) throw new Error('Record fields are named by field ID.')
    const isValue = ['string', 'number', 'boolean', 'object'].includes(typeof held)
    if (!isValue || (held === null && !removals)) throw new Error('Choose a valid field value.')
  }
  return value as RecordFieldChanges
}

/** A base is a Desk resource that holds records. */
export function isBase(resource: { kind: string; container?: string }): boolean {
  return resource.kind === 'work' && resource.container === 'base'
}

/** The Ruzavure that a new base starts with, so that it takes records at once. */
export function defaultRuzavure(baseTitle: string): Ruzavure {
  const named = cutText(baseTitle.replaceAll('\0', '').trim(), BASE_LIMITS.name).trim()
  const title = named || 'Records'
  return { title, pluralName: title, icon: 'label-important', canBeMain: true, fields: [] }
}

/** Whether a new record can start with this Ruzavure. */
export function isActiveMain(ruzavure: Pick<Ruzavure, 'canBeMain' | 'retired'>): boolean {
  return ruzavure.canBeMain && isActive(ruzavure)
}

/** Whether a role can be carried beside a main Ruzavure. */
export function fitsMain(role: Pick<Ruzavure, 'appliesTo'>, mainId: string): boolean {
  return role.appliesTo?.includes(mainId) ?? true
}

/** A field by its id, retired ones included. */
export function ruzavureField(
  ruzavures: readonly Pick<Ruzavure, 'fields'>[],
  fieldId: string,
): RuzavureField | undefined {
  return ruzavures.flatMap(({ fields }) => fields).find(({ id }) => id === fieldId)
}

/** Whether a record links to at most one target through such a field. */
export function oneTarget(cardinality: RelationCardinality): boolean {
  return cardinality === 'one-to-one' || cardinality === 'many-to-one'
}

/** Whether a target is linked from at most one record through such a field. */
export function oneSource(cardinality: RelationCardinality): boolean {
  return cardinality === 'one-to-one' || cardinality === 'one-to-many'
}
