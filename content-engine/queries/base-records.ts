/** The records of a base, as its tables and boards ask for them. */

import type { BaseRecord, BaseRecordPage } from '@zarvo/content-domain/answers'
import { baseRecordCounts } from '@zarvo/content-domain/base-record-counts'
import { listedFields } from '@zarvo/content-domain/listed-fields'
import type { RuzavureResource } from '@zarvo/content-domain/resources'
import {
  type BaseRecordsQuery,
  VIEW_RUZAVURES_FILTER,
  type ViewFilter,
  type ViewSort,
} from '@zarvo/contracts/daemon/content/base-views'
import { BASE_LIMITS, isBase, ruzavureField } from '@zarvo/contracts/daemon/content/ruzavures'
import { carriedTexts } from '../derive/searchable-text.ts'
import { invalid } from '../refusal.ts'
import { findItem, findItems } from '../store/items.ts'
import { cannotGoOn, compareTexts, compareValues } from './pages.ts'
import { type Queries, readable, type Reading, visibleItems } from './reading.ts'
import { type RecordRow, recordsWhere } from './record-rows.ts'
import { comparisonOf, passes } from './record-values.ts'
import { wordTest } from './words.ts'

/**
 * Finds the visible records of the base with SQL, then filters, sorts and cuts them in memory.
 * Small rows serve for that work, and the full items are read only for the records on the page.
 */
export const baseRecordQueries: Queries<'base-records'> = {
  'base-records'(reading, { query }) {
    const { storeId, baseId, limit = BASE_LIMITS.queryPageDefault, counts, summarize } = query
    const base = readable(reading, { storeId, resourceId: baseId })
    // A deleted base can still be found by its id, so that is checked separately.
    if (!isBase(base) || base.deletedAt !== undefined) {
      throw invalid('This base isn’t here any more.')
    }
    const ruzavures = ruzavuresIn(reading, baseId)
    // The first is a piece of SQL and the second holds the values for its placeholders. They have
    // to follow baseId in the call, because the condition stands after the one on workId.
    const [isVisible, policies] = visibleItems(reading.access)
    const records = recordsWhere(
      reading,
      `items.workId = ? AND items.kind = 'page' AND items.deletedAt IS NULL AND ${isVisible}`,
      baseId,
      ...policies,
    )
    // The total and the summary are taken from the matching records, but the counts from all
    // visible ones, so a filter doesn't change the counts.
    const matching = records.filter(filterOf(reading, ruzavures, query))
    // One record more than the limit is taken to learn whether another page follows. With a limit
    // of 2 and 5 records left, three are taken, two are shown, and the second becomes the next
    // cursor.
    const page = following(reading, matching, ruzavures, query).slice(0, limit + 1)
    const hasMore = page.length > limit
    const items = page.slice(0, limit)
    return {
      items: items.map(({ id }) => recordNamed(reading, id)),
      next: hasMore ? (items.at(-1)?.id ?? null) : null,
      total: matching.length,
      ...(summarize !== undefined && { summary: summaryOf(matching, ruzavures, summarize) }),
      ...(counts && {
        counts: baseRecordCounts(
          records.map(({ facets }) => ({ ...facets, kind: 'page', workId: baseId })),
          baseId,
        ),
      }),
    }
  },
}

function ruzavuresIn({ file }: Reading, baseId: string): RuzavureResource[] {
  const found = findItems(
    file.database,
    file.storeId,
    `WHERE workId = ? AND kind = 'ruzavure' AND deletedAt IS NULL`,
    baseId,
  )
  // The SQL has already chosen the kind; the filter narrows the type.
  return [...found].map(({ item }) => item).filter((item) => item.kind === 'ruzavure')
}

type Test = (row: RecordRow) => boolean

function filterOf(
  reading: Reading,
  ruzavures: readonly RuzavureResource[],
  { ruzavures: shown, filters = [], text }: BaseRecordsQuery,
): Test {
  const tests: Test[] = filters.map((filter) => testOf(reading, ruzavures, filter))
  // One of the shown ids is enough. An empty list is still a condition, and no record meets it.
  if (shown) tests.push((row) => row.facets.ruzavures.some((id) => shown.includes(id)))
  const hasWords = wordTest(text)
  // When there is nothing to look for, no test is added and the texts of the rows are never read.
  if (hasWords) {
    tests.push((row) => {
      // Only fields of the ruzavures that the record has now are searched. A value left over from
      // one it no longer has is not found.
      const carried = ruzavures.filter(({ id }) => row.facets.ruzavures.includes(id))
      const richTexts = row.texts()
      // Rich text comes from row.texts(), and other fields fall back to their plain value.
      const texts = carriedTexts(carried, (id) => richTexts[id] ?? row.facets.fields[id])
      // Title and texts are joined before the test, so one word may be found in the title and
      // another in a field.
      return hasWords([row.title, ...texts].join('\n'))
    })
  }
  return (row) => tests.every((test) => test(row))
}

function testOf(
  reading: Reading,
  ruzavures: readonly RuzavureResource[],
  filter: ViewFilter,
): Test {
  if (filter.field === VIEW_RUZAVURES_FILTER) {
    // Anything but 'eq' asks for the opposite: a record that has the ruzavure gives true === false
    // and is dropped.
    return (row) => row.facets.ruzavures.some((id) => id === filter.value) === (filter.op === 'eq')
  }
  // Worked out once for each filter and then used for all rows.
  const comparison = comparisonOf(reading, ruzavures, filter.field)
  return (row) => passes(row, filter, comparison)
}

const NEWEST_FIRST: ViewSort[] = [{ field: 'createdAt', direction: 'desc' }]

/** The records in the order of a query, from its cursor on: the last record of the page before. */
function following(
  reading: Reading,
  records: RecordRow[],
  ruzavures: readonly RuzavureResource[],
  { sort = NEWEST_FIRST, cursor }: BaseRecordsQuery,
): RecordRow[] {
  const keys = sort.map(({ field, direction }) => ({
    ...comparisonOf(reading, ruzavures, field),
    sign: direction === 'asc' ? 1 : -1,
  }))
  // The values to sort by are taken once per record, not again at each comparison.
  const placed = (row: RecordRow) => ({ row, places: keys.map(({ placeOf }) => placeOf(row)) })
  type Placed = ReturnType<typeof placed>
  // The first key that differs decides, and the id settles a full tie. No two records share a
  // place, so a cursor marks exactly one point in the order. The sign is handed to compareValues
  // instead of turning its result round, since records without a value stay last in both
  // directions.
  const compare = (one: Placed, other: Placed): number => {
    for (const [index, { sign }] of keys.entries()) {
      const difference = compareValues(one.places[index]!, other.places[index]!, sign)
      if (difference !== 0) return difference
    }
    return compareTexts(one.row.id, other.row.id)
  }
  const sorted = records.map(placed).toSorted(compare)
  if (cursor === undefined) return sorted.map(({ row }) => row)
  // Looked up by id alone, with no condition on deletedAt, so a deleted record can still serve as
  // a cursor. If the row is gone too, the paging stops with a refusal.
  const [last] = recordsWhere(reading, 'items.id = ?', cursor)
  if (!last) throw cannotGoOn()
  const place = placed(last)
  // Compares with the cursor's place instead of looking for it in the list, which may no longer
  // hold it. Strictly greater keeps the cursor's own record from showing twice.
  return sorted.filter((record) => compare(record, place) > 0).map(({ row }) => row)
}

function recordNamed({ file }: Reading, id: string): BaseRecord {
  const item = findItem(file.database, file.storeId, id)
  // The id comes from a row just read as a page, so a miss is a fault in the program and not a
  // refusal for the user.
  if (item?.kind !== 'page') throw new Error('A record of the page is there.')
  const { workId: baseId, title, titleMentions, ruzavures = [], fields = {} } = item
  const { revision, createdAt, updatedAt } = item
  return {
    id,
    baseId,
    title,
    ...(titleMentions && { titleMentions }),
    ruzavures,
    fields: listedFields(fields),
    revision,
    createdAt,
    updatedAt,
  }
}

function summaryOf(
  records: readonly RecordRow[],
  ruzavures: readonly RuzavureResource[],
  fieldId: string,
): BaseRecordPage['summary'] {
  // For a field that isn't a number, or isn't found, no value gets through and the whole summary
  // is null.
  const isNumber = ruzavureField(ruzavures, fieldId)?.type === 'number'
  const numbers = records
    .map(({ facets }) => facets.fields[fieldId])
    .filter((value): value is number => isNumber && typeof value === 'number')
  // Returning here keeps the average from dividing by zero, and makes sure that a first and a last
  // number exist below.
  if (numbers.length === 0) return { sum: null, avg: null, min: null, max: null }
  const sum = numbers.reduce((total, value) => total + value, 0)
  // Without the comparing function numbers would be sorted as text, with 10 before 9.
  const sorted = numbers.toSorted((a, b) => a - b)
  return { sum, avg: sum / numbers.length, min: sorted[0]!, max: sorted.at(-1)! }
}
