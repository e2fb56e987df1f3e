/**
 * Bases hold records. A Ruzavure says what a record is, or what further role it plays, and defines
 * the fields whose values the record then holds.
 */

import type { CalendarColor } from './calendar.ts'
import type { RichDocument } from './rich-document.ts'
import type { FieldDefinition, FieldIdentity, FieldValue } from './task-settings.ts'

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
