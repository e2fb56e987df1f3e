/** The saved views of a base, and the query that reads its records with the same filters. */

import { jsonObject } from '@zarvo/basics/json'
import { hasUnits, isText } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { distinct } from './family-checks.ts'
import { contentId, isContentId } from './identity.ts'
import { BASE_LIMITS, baseName, ruzavureRecord } from './ruzavures.ts'
import { taskDefinitionId } from './task-checks.ts'

export const VIEW_LAYOUTS = ['table', 'board'] as const
export const VIEW_FILTER_OPS = [
  'eq',
  'neq',
  'gt',
  'gte',
  'lt',
  'lte',
  'contains',
  'empty',
  'not-empty',
] as const
export const VIEW_SUMMARY_OPS = ['sum', 'avg', 'min', 'max'] as const
/**
 * Adding a name here opens it to filters and sort keys alike, since isViewField serves both.
 */
export const VIEW_SYSTEM_FIELDS = ['title', 'createdAt', 'updatedAt'] as const
/** Filters by the Ruzavures that a record carries; never a sort key. */
export const VIEW_RUZAVURES_FILTER = 'ruzavures'
/**
 * Wider than the system fields by one name: a record's Ruzavures can be shown in a column, though
 * records are not sorted by them.
 */
export const VIEW_SYSTEM_COLUMNS = ['title', 'ruzavures', 'createdAt', 'updatedAt'] as const

export type ViewFilterOp = (typeof VIEW_FILTER_OPS)[number]
/**
 * ViewFilter forbids these operators a value and demands one for all others; validateViewFilter
 * holds to the same split at run time.
 */
type ValuelessOp = 'empty' | 'not-empty'

/** `field` is a system field or a field id. */
export type ViewFilter =
  | { field: string; op: ValuelessOp; value?: undefined }
  | { field: string; op: Exclude<ViewFilterOp, ValuelessOp>; value: string | number | boolean }

export interface ViewSort {
  field: string
  direction: 'asc' | 'desc'
}

export interface ViewColumn {
  field: string
  /** Pixels. */
  width?: number
}

export interface ViewSummary {
  op: (typeof VIEW_SUMMARY_OPS)[number]
  field: string
}

export interface BaseView {
  title: string
  layout: (typeof VIEW_LAYOUTS)[number]
  /** Only records that carry any of these; absent for all. */
  ruzavures?: string[]
  filters: ViewFilter[]
  sort: ViewSort[]
  /** A table's columns; on a board, the fields that its cards show. */
  columns: ViewColumn[]
  /** The field whose options are a board's lanes. */
  group?: string
  /** The figure beside each lane's count. */
  summary?: ViewSummary
}

/**
 * In what parseBaseRecordsQuery returns, an optional part is either absent or asks for something,
 * so code that gets a parsed query need not test for empty lists, blank text or a false flag.
 */
export interface BaseRecordsQuery {
  storeId: string
  baseId: string
  ruzavures?: string[]
  filters?: ViewFilter[]
  sort?: ViewSort[]
  text?: string
  cursor?: string
  limit?: number
  /** Also how many records the base has, in all and by Ruzavure. */
  counts?: boolean
  /** A number field to sum up over every matching record. */
  summarize?: string
}

/** Whether records can be filtered and sorted by it: a system field or a field id. */
export function isViewField(value: unknown): value is string {
  // Judges the text alone, without the base at hand, so a true result does not mean that the base
  // has such a field or that its type suits the use.
  return isOneOf(VIEW_SYSTEM_FIELDS, value) || taskDefinitionId(value)
}

export function isViewColumn(value: unknown): value is string {
  return isOneOf(VIEW_SYSTEM_COLUMNS, value) || taskDefinitionId(value)
}

/**
 * Builds a new filter from raw input, or throws at the first rule it breaks, in the order field,
 * operator, value. The record check demands only field and op, since whether a value is needed
 * depends on op. Operators are not matched to the type of the value here: `{ field: 'a', op:
 * 'contains', value: 1 }` passes.
 */
export function validateViewFilter(raw: unknown): ViewFilter {
  const { field, op, value } = ruzavureRecord(raw, ['field', 'op', 'value'], ['field', 'op'])
  // This case has to come first. Further down, the name could at best count as a field ID, and
  // then other operators and values that are no Ruzavure ID would get through.
  if (field === VIEW_RUZAVURES_FILTER) {
    if (op !== 'eq' && op !== 'neq') throw new Error('Filter ruzavures with eq or neq.')
    if (!isContentId(value)) throw new Error('Filter ruzavures by a Ruzavure ID.')
    return { field, op, value }
  }
  if (!isViewField(field)) throw new Error('Choose a valid field to filter by.')
  if (!isOneOf(VIEW_FILTER_OPS, op)) throw new Error('Choose a supported filter operator.')
  if (op === 'empty' || op === 'not-empty') {
    // Even an empty string or null counts as a value here; only an absent or undefined one passes.
    if (value !== undefined) throw new Error(`Filter ${op} takes no value.`)
    return { field, op }
  }
  if (typeof value === 'string') {
    if (!isText(value, 500)) throw new Error('Filter text must be at most 500 characters.')
  } else if (typeof value === 'number') {
    // NaN and the infinities are of type number but have no form in JSON, where they would turn
    // into null.
    if (!Number.isFinite(value)) throw new Error('Filter numbers must be finite.')
  } else if (typeof value !== 'boolean') {
    // A missing value, null, an object or a list ends here; false is a value like true and passes.
    throw new Error(`Filter ${op} needs a value.`)
  }
  return { field, op, value }
}

export function validateViewSort(raw: unknown): ViewSort {
  const { field, direction } = ruzavureRecord(raw, ['field', 'direction'])
  // The second test keeps Ruzavures out of the sort keys even where the word would pass as a field
  // ID.
  if (!isViewField(field) || field === VIEW_RUZAVURES_FILTER) {
    throw new Error('Choose a valid field to sort by.')
  }
  if (!isOneOf(['asc', 'desc'], direction)) throw new Error('Choose ascending or descending sort.')
  return { field, direction }
}

export function validateViewColumn(raw: unknown): ViewColumn {
  const { field, width } = ruzavureRecord(raw, ['field', 'width'], ['field'])
  if (!isViewColumn(field)) throw new Error('Choose a valid column.')
  if (width === undefined) return { field }
  // Whole pixels only: 60 passes and 100.5 does not. The sentence below spells out the limits, so
  // it has to change along with BASE_LIMITS.
  if (!isWhole(width, BASE_LIMITS.viewColumnWidthMin, BASE_LIMITS.viewColumnWidthMax)) {
    throw new Error('Column width must be 60–800px.')
  }
  return { field, width }
}

/** The sentences of a list that is no list or too long, and of an entry given twice. */
interface ListSentences {
  size: string
  twice: string
}

/**
 * The lower bound tells the two callers apart: a view passes 1, since leaving the list out already
 * means all records, while a query passes 0 and drops an empty list afterwards.
 */
function ruzavureIds(value: unknown, min: number, sentences: ListSentences): string[] {
  if (!Array.isArray(value) || value.length < min || value.length > BASE_LIMITS.ruzavuresPerBase) {
    throw new Error(sentences.size)
  }
  // The IDs are checked before they are compared, so a malformed ID is reported ahead of a
  // repeated one.
  const ids = value.map(contentId)
  if (!distinct(ids)) throw new Error(sentences.twice)
  return ids
}

/**
 * Unlike sort keys and columns, filters may name one field several times, as a range does: `gte`
 * 10 and `lte` 20 on the same field.
 */
function filters(value: unknown, size: string): ViewFilter[] {
  if (!Array.isArray(value) || value.length > BASE_LIMITS.viewFilters) throw new Error(size)
  return value.map(validateViewFilter)
}

/** Checked entries that each name a field, no field twice. */
function byField<Entry extends { field: string }>(
  value: unknown,
  limit: number,
  check: (raw: unknown) => Entry,
  sentences: ListSentences,
): Entry[] {
  // The length is tested before any entry, so a list that is too long gets the sentence about its
  // size even when its entries are faulty too.
  if (!Array.isArray(value) || value.length > limit) throw new Error(sentences.size)
  const checked = value.map(check)
  // Only the field counts: title ascending and title descending are the same field twice.
  if (!distinct(checked.map(({ field }) => field))) throw new Error(sentences.twice)
  return checked
}

/**
 * One sentence answers every fault. A value that is no object is read as an empty one, so that its
 * missing op fails the test below; any key besides op and field is left in `rest` and fails it
 * too.
 */
function viewSummary(value: unknown): ViewSummary {
  const { op, field, ...rest } = jsonObject(value) ? value : {}
  if (!isOneOf(VIEW_SUMMARY_OPS, op) || !taskDefinitionId(field) || Object.keys(rest).length > 0) {
    throw new Error('A view summarizes a number field of the base by sum, avg, min or max.')
  }
  return { op, field }
}

/** A checked copy of a view, with its title trimmed. */
export function validateView(value: unknown): BaseView {
  const required = ['title', 'layout', 'filters', 'sort', 'columns']
  const raw = ruzavureRecord(value, [...required, 'ruzavures', 'group', 'summary'], required)
  // Has to run before the title is trimmed below, as raw.title may be of any type until baseName
  // has accepted it.
  baseName(raw.title, 'A view name')
  if (!isOneOf(VIEW_LAYOUTS, raw.layout)) throw new Error('Choose a supported view layout.')
  const ruzavures =
    raw.ruzavures === undefined
      ? undefined
      : ruzavureIds(raw.ruzavures, 1, {
          size: 'A view filters by 1–100 Ruzavures; omit it to show all records.',
          twice: 'A view names each Ruzavure once.',
        })
  // The literal is evaluated from top to bottom, so a view with several faults in it is refused
  // for the first of them. Ruzavures are spread in only when given, and group and summary are
  // added later, so that an absent part leaves no key holding undefined.
  const view: BaseView = {
    title: raw.title.trim(),
    layout: raw.layout,
    ...(ruzavures && { ruzavures }),
    filters: filters(raw.filters, 'A view supports at most 16 filters.'),
    sort: byField(raw.sort, BASE_LIMITS.viewSorts, validateViewSort, {
      size: 'A view supports at most 3 sort keys.',
      twice: 'A view sorts by each field at most once.',
    }),
    columns: byField(raw.columns, BASE_LIMITS.viewColumns, validateViewColumn, {
      size: 'A view supports at most 64 columns.',
      twice: 'A view lists each column at most once.',
    }),
  }
  // Applies whatever the layout: a table may carry a group as well.
  if (raw.group !== undefined) {
    if (!taskDefinitionId(raw.group)) {
      throw new Error('A board groups by a select or checkbox field of the base.')
    }
    view.group = raw.group
  }
  if (raw.summary !== undefined) view.summary = viewSummary(raw.summary)
  return view
}

/** A checked query without what asks for nothing: empty lists, blank text and a false flag. */
export function parseBaseRecordsQuery(value: unknown): BaseRecordsQuery {
  const raw = ruzavureRecord(
    value,
    [
      'storeId',
      'baseId',
      'ruzavures',
      'filters',
      'sort',
      'text',
      'cursor',
      'limit',
      'counts',
      'summarize',
    ],
    ['storeId', 'baseId'],
  )
  const query: BaseRecordsQuery = {
    storeId: contentId(raw.storeId),
    baseId: contentId(raw.baseId),
  }
  if (raw.ruzavures !== undefined) {
    const ids = ruzavureIds(raw.ruzavures, 0, {
      size: 'Filter by at most 100 Ruzavures.',
      twice: 'Name each Ruzavure once.',
    })
    if (ids.length > 0) query.ruzavures = ids
  }
  if (raw.filters !== undefined) {
    const checked = filters(raw.filters, 'At most 16 filters per query.')
    if (checked.length > 0) query.filters = checked
  }
  if (raw.sort !== undefined) {
    const sort = byField(raw.sort, BASE_LIMITS.viewSorts, validateViewSort, {
      size: 'At most 3 sort keys per query.',
      twice: 'Sort by each field at most once.',
    })
    if (sort.length > 0) query.sort = sort
  }
  if (raw.text !== undefined) {
    // Measured before trimming: 201 spaces are refused although they would trim to nothing.
    if (!isText(raw.text, 200)) throw new Error('Query text must be at most 200 characters.')
    const text = raw.text.trim()
    if (text !== '') query.text = text
  }
  if (raw.cursor !== undefined) {
    // Unlike blank text, an empty cursor is refused rather than dropped, and one that passes is
    // kept untrimmed.
    if (!hasUnits(raw.cursor, 1, 512)) throw new Error('Invalid pagination cursor.')
    query.cursor = raw.cursor
  }
  if (raw.limit !== undefined) {
    // Zero is refused, not read as "no limit"; leaving the key out is the way to set none.
    if (!isWhole(raw.limit, 1, BASE_LIMITS.queryPageMax)) {
      throw new Error('Ask for 1–200 records.')
    }
    query.limit = raw.limit
  }
  if (raw.counts !== undefined) {
    if (typeof raw.counts !== 'boolean') throw new Error('counts is true or false.')
    if (raw.counts) query.counts = true
  }
  if (raw.summarize !== undefined) {
    // Names a field and no operation, unlike a view's summary, which also picks sum, avg, min or
    // max.
    if (!taskDefinitionId(raw.summarize)) throw new Error('summarize names a number field.')
    query.summarize = raw.summarize
  }
  return query
}
