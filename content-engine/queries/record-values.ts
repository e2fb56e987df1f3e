/** How records are compared: by the type of the field that a filter or a sort key names. */

import { foldText } from '@zarvo/basics/fold'
import { instant } from '@zarvo/basics/time'
import type { ViewFilter } from '@zarvo/contracts/daemon/content/base-views'
import { fieldPredicate } from '@zarvo/contracts/daemon/content/relations'
import { type Ruzavure, ruzavureField } from '@zarvo/contracts/daemon/content/ruzavures'
import { compareTexts, type SortValue, textValue } from './pages.ts'
import type { Reading } from './reading.ts'
import type { RecordRow } from './record-rows.ts'

/** What a field says of records; the filter's value is what the person or agent sent. */
export interface Comparison {
  /** What records are sorted by; null for one without a value. */
  placeOf(row: RecordRow): SortValue
  /** Below 0 for less than the filter's value, 0 for the same, NaN where nothing can be said. */
  differenceOf(row: RecordRow, wanted: FilterValue): number
  contains?(row: RecordRow, wanted: FilterValue): boolean
}

type FilterValue = NonNullable<ViewFilter['value']>

/** What has no value differs from every value, and is neither more nor less. */
export function passes(row: RecordRow, { op, value }: ViewFilter, comparison: Comparison): boolean {
  const isEmpty = comparison.placeOf(row) === null
  if (value === undefined) return isEmpty === (op === 'empty')
  const difference = isEmpty ? NaN : comparison.differenceOf(row, value)
  switch (op) {
    case 'eq':
      return difference === 0
    case 'neq':
      return difference !== 0
    case 'gt':
      return difference > 0
    case 'gte':
      return difference >= 0
    case 'lt':
      return difference < 0
    case 'lte':
      return difference <= 0
    case 'contains':
      return !isEmpty && (comparison.contains?.(row, value) ?? difference === 0)
  }
}

/** A system field goes before one of a Ruzavure that has its name. */
export function comparisonOf(
  reading: Reading,
  ruzavures: readonly Pick<Ruzavure, 'fields'>[],
  fieldId: string,
): Comparison {
  if (fieldId === 'title') return texts(({ title }) => title)
  if (fieldId === 'createdAt') return moments(({ createdAt }) => Date.parse(createdAt))
  if (fieldId === 'updatedAt') return moments(({ updatedAt }) => Date.parse(updatedAt))
  const field = ruzavureField(ruzavures, fieldId)
  switch (field?.type) {
    case 'text':
    case 'url':
      return texts(({ facets }) => facets.fields[fieldId])
    case 'rich-text':
      return texts((row) => row.texts()[fieldId])
    case 'number':
    case 'checkbox':
      return numbers(({ facets }) => facets.fields[fieldId])
    case 'date':
      return days(({ facets }) => facets.fields[fieldId])
    case 'date-time':
      return moments(({ facets }) => facets.moments[fieldId])
    case 'select':
    case 'multi-select': {
      const order = field.options.map(({ id }) => id)
      return choices(({ facets }) => [facets.fields[fieldId] ?? []].flat(), order)
    }
    case 'relation': {
      const linked = linkedRecords(reading, fieldId)
      return choices(({ id }) => linked.get(id) ?? [], [])
    }
    case undefined:
      return { placeOf: () => null, differenceOf: () => NaN }
  }
}

type ValueOf<Value> = (row: RecordRow) => Value

function texts(valueOf: ValueOf<unknown>): Comparison {
  const folded = (row: RecordRow) => foldText(String(valueOf(row) ?? ''))
  return {
    placeOf: (row) => textValue(folded(row)) || null,
    differenceOf: (row, wanted) => compareTexts(folded(row), foldText(String(wanted))),
    contains: (row, wanted) => folded(row).includes(foldText(String(wanted))),
  }
}

/** Yes counts as more than no. */
function numbers(valueOf: ValueOf<unknown>): Comparison {
  return {
    placeOf(row) {
      const value = valueOf(row)
      return value === undefined ? null : Number(value)
    },
    differenceOf(row, wanted) {
      const value = valueOf(row)
      return typeof value === typeof wanted ? Number(value) - Number(wanted) : NaN
    },
  }
}

function days(valueOf: ValueOf<unknown>): Comparison {
  return {
    placeOf: (row) => String(valueOf(row) ?? '') || null,
    differenceOf: (row, wanted) => instant(valueOf(row)) - instant(wanted),
  }
}

/** A moment compared with a day is before it, in it or after it, as days are here. */
function moments(valueOf: ValueOf<number | undefined>): Comparison {
  return {
    placeOf: (row) => valueOf(row) ?? null,
    differenceOf(row, wanted) {
      const moment = valueOf(row) ?? NaN
      const isDay = /^\d{4}-\d\d-\d\d$/.test(String(wanted))
      if (!isDay) return moment - instant(wanted)
      const start = new Date(`${wanted}T00:00`)
      const end = new Date(start)
      end.setDate(end.getDate() + 1)
      return moment < start.getTime() ? -1 : Number(moment >= end.getTime())
    },
  }
}

/** Sorted by the order that the field gives its options; a list equals each option that it holds. */
function choices(valueOf: ValueOf<unknown[]>, order: readonly string[]): Comparison {
  return {
    placeOf(row) {
      const places = valueOf(row).map((choice) => order.indexOf(String(choice)))
      return places.length === 0 ? null : Math.min(...places)
    },
    differenceOf: (row, wanted) => (valueOf(row).includes(wanted) ? 0 : NaN),
  }
}

/** The records that others link to through a relation field, whose values are relations. */
function linkedRecords({ file }: Reading, fieldId: string): Map<string, string[]> {
  const rows = file.database.all<{ subject: string; objects: string }>(
    `SELECT links.subject, json_group_array(links.object) AS objects
      FROM links JOIN items USING (position)
      WHERE links.predicate = ? AND items.deletedAt IS NULL GROUP BY links.subject`,
    fieldPredicate(fieldId),
  )
  return new Map(rows.map(({ subject, objects }) => [subject, JSON.parse(objects)]))
}
