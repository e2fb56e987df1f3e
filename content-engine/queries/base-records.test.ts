/*
 * Checks how a base's records are filtered, sorted, searched, summed up and split into pages, by
 * asking a real base. Three records are made anew before each test: Acme and Birch have values of
 * most field types, and Cedar has none, to show what happens to missing values. Most checks go
 * through `titles`, which turns an answer into a string of titles, so it compares the order along
 * with the choice.
 */
import { baseRecordCounts } from '@zarvo/content-domain/base-record-counts'
import type { BaseRecordsQuery } from '@zarvo/contracts/daemon/content/base-views'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields, RuzavureField } from '@zarvo/contracts/daemon/content/ruzavures'
import { beforeEach, expect, test } from 'vitest'
import { bases } from '../test/bases.ts'

const FIELDS: RuzavureField[] = [
  { id: 'city', name: 'City', type: 'text' },
  { id: 'size', name: 'Size', type: 'number' },
  { id: 'open', name: 'Open', type: 'checkbox' },
  { id: 'since', name: 'Since', type: 'date' },
  { id: 'call', name: 'Call', type: 'date-time' },
  { id: 'notes', name: 'Notes', type: 'rich-text' },
  {
    id: 'stage',
    name: 'Stage',
    type: 'select',
    options: [
      { id: 'new', name: 'Brand new' },
      { id: 'done', name: 'All done' },
    ],
  },
  {
    id: 'owner',
    name: 'Owner',
    type: 'relation',
    relation: { target: 'any', cardinality: 'many-to-one', inverseName: 'Owns' },
  },
]

/**
 * The two calls are set against their clock times: 09:00 in Tokyo is 00:00 UTC, so Acme's call
 * comes before Birch's at 01:00 UTC. In Birch's notes the needle stands behind 400 words, far past
 * the opening that a list shows.
 */
const VALUES: Record<string, RecordFields> = {
  Acme: {
    city: 'São Paulo',
    size: 10,
    open: true,
    since: '2026-05-01',
    call: { dateTime: '2027-01-02T09:00:00', timeZone: 'Asia/Tokyo' },
    stage: 'done',
  },
  Birch: {
    city: 'Berlin',
    size: 9,
    open: false,
    since: '2026-11-30',
    call: { dateTime: '2027-01-02T01:00:00', timeZone: 'UTC' },
    notes: contentDocument(`Quiet\n${'word '.repeat(400)}needle`),
    stage: 'new',
  },
  Cedar: {},
}

let here: ReturnType<typeof bases>
let base: string
let company: string
let ids: Record<string, string>

// The records are created in the order of VALUES, which makes Cedar the newest.
beforeEach(() => {
  here = bases()
  base = here.base()
  company = here.ruzavure(base, 'Company', { fields: FIELDS })
  const made = Object.entries(VALUES).map(([title, fields]) => [
    title,
    here.record(base, title, [company], fields),
  ])
  ids = Object.fromEntries(made)
})

const titles = (query: Partial<BaseRecordsQuery>) =>
  here
    .records(base, query)
    .items.map(({ title }) => title)
    .join(' ')

test('records are filtered by the types of their fields', () => {
  const { storeId } = here
  // An owner is saved as a relation under the predicate 'field:owner', not among the record's
  // field values, so it can't be part of VALUES.
  here.save({
    type: 'add-relation',
    id: crypto.randomUUID(),
    subject: { storeId, resourceId: ids.Acme! },
    predicate: 'field:owner',
    object: { storeId, resourceId: ids.Cedar! },
  })
  // Each row has a field, an operator, a value and the titles expected. Text is compared without
  // case or accents. 'neq' also lets through a record with no value, so Cedar is not 'Berlin'. A
  // number is not compared with the text '9', and a field that doesn't exist matches nothing, not
  // even 'not-empty'. For calls the moment counts: 00:00 UTC is before 00:30 and 01:00 is not.
  for (const [field, op, value, expected] of [
    ['title', 'contains', 'ced', 'Cedar'],
    ['city', 'eq', 'sao paulo', 'Acme'],
    ['city', 'neq', 'Berlin', 'Acme Cedar'],
    ['city', 'empty', undefined, 'Cedar'],
    ['size', 'gt', 9, 'Acme'],
    ['size', 'lte', 10, 'Acme Birch'],
    ['size', 'gt', '9', ''],
    ['open', 'eq', false, 'Birch'],
    ['since', 'lt', '2026-11-30', 'Acme'],
    ['call', 'lt', '2027-01-02T00:30:00Z', 'Acme'],
    ['notes', 'contains', 'needle', 'Birch'],
    ['stage', 'eq', 'new', 'Birch'],
    ['stage', 'neq', 'new', 'Acme Cedar'],
    ['owner', 'eq', ids.Cedar, 'Acme'],
    ['owner', 'empty', undefined, 'Birch Cedar'],
    ['gone', 'not-empty', undefined, ''],
    ['ruzavures', 'eq', company, 'Acme Birch Cedar'],
    ['ruzavures', 'neq', company, ''],
    ['createdAt', 'gte', '2027-01-01', 'Acme Birch Cedar'],
  ] as const) {
    const filter = { field, op, ...(value !== undefined && { value }) }
    // The fixed sort by title keeps the expected strings independent of the order of creation.
    const query = { filters: [filter], sort: [{ field: 'title', direction: 'asc' }] }
    expect(titles(query as Partial<BaseRecordsQuery>), `${field} ${op} ${value}`).toBe(expected)
  }
})

test('records are sorted by several keys, those without a value last in any direction', () => {
  // Without a sort the newest record comes first.
  expect(titles({})).toBe('Cedar Birch Acme')
  const by = (field: string, direction: 'asc' | 'desc') => titles({ sort: [{ field, direction }] })
  // Stages follow the order of the field's options. By name or by id Acme's 'done' would come
  // before Birch's 'new'.
  expect(by('stage', 'asc')).toBe('Birch Acme Cedar')
  expect(by('stage', 'desc')).toBe('Acme Birch Cedar')
  expect(by('call', 'asc')).toBe('Acme Birch Cedar')
  // A second Acme makes the titles tie, so the size decides between 3 and 10.
  here.record(base, 'Acme', [company], { size: 3 })
  const sort = [
    { field: 'title', direction: 'desc' },
    { field: 'size', direction: 'asc' },
  ] as const
  const { items } = here.records(base, { sort: [...sort] })
  expect(items.map(({ fields }) => fields.size)).toEqual([undefined, 9, 3, 10])
})

test('a text is looked for in all that a record carries', () => {
  expect(titles({ text: 'SAO' })).toBe('Acme')
  // The words may stand in any order, and the search reaches the end of the notes.
  expect(titles({ text: 'needle quiet' })).toBe('Birch')
  // An option is found by its name, 'Brand new', and not by the id that is stored.
  expect(titles({ text: 'brand' })).toBe('Birch')
  // Birch leaves Company, whose field gave the stage its name, so the search no longer finds
  // 'brand' in it.
  here.save({
    type: 'set-ruzavures',
    id: ids.Birch!,
    ruzavures: [here.ruzavure(base, 'Other')],
  })
  expect(titles({ text: 'brand' })).toBe('')
})

test('pages go on after a record that is gone, and tell of all that match', () => {
  // The page holds one record, but total and summary cover all three. Cedar has no size and is
  // left out of the average: 19 / 2 = 9.5.
  const first = here.records(base, { limit: 1, counts: true, summarize: 'size' })
  expect(first).toMatchObject({
    items: [{ id: ids.Cedar, baseId: base, ruzavures: [company], fields: {}, revision: 1 }],
    next: ids.Cedar,
    total: 3,
    summary: { sum: 19, avg: 9.5, min: 9, max: 10 },
  })
  expect(first.counts).toEqual(
    baseRecordCounts(
      Object.values(ids).map((id) => here.read(id)),
      base,
    ),
  )
  here.save({ type: 'delete', id: ids.Cedar! })
  // The cursor names the record deleted just before, which still marks its place. Exactly two
  // records are left for a limit of two, so there is no next page. City is a text field, so its
  // sum is null.
  const rest = here.records(base, { limit: 2, cursor: ids.Cedar, summarize: 'city' })
  expect(rest.items.map(({ id }) => id)).toEqual([ids.Birch, ids.Acme])
  expect(rest).toMatchObject({ next: null, summary: { sum: null, avg: null } })
  // A list shows the opening of a long text; the record itself has the whole.
  expect(JSON.stringify(rest.items[0]!.fields.notes)).not.toContain('needle')
  expect(JSON.stringify(here.read(ids.Birch!))).toContain('needle')
})
