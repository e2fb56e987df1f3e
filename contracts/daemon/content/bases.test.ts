/*
 * Checks the rules for Ruzavures, for saved views and record queries, and for the commands that
 * carry them, by feeding the parsers values that they must accept or refuse. The constants at the
 * top are valid inputs, and many refusals copy one of them and spoil a part, so that the expected
 * sentence can be traced to that part. The groups share these objects, so neither a test nor a
 * parser may change one in place. Where a value breaks several rules, the expected sentence also
 * fixes which check comes first.
 */
import { describe, expect, it } from 'vitest'
import { parseBaseRecordsQuery, validateView } from './base-views.ts'
import { parseBasesCommand } from './bases.ts'
import {
  defaultRuzavure,
  fitsMain,
  isActiveMain,
  validateRecordFields,
  validateRuzavure,
} from './ruzavures.ts'

/**
 * The two IDs are both well-formed and differ only in the last digit, so where a test needs a
 * second one, nothing but the mismatch can decide the result.
 */
const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const other = '1b4e28ba-2fa1-4bd2-883f-0016d3cca428'
/**
 * Made by the code under test as the file loads, so if defaultRuzavure throws, no test here runs.
 */
const company = defaultRuzavure('Companies')
const relation = { target: 'any', cardinality: 'many-to-one', inverseName: 'People' }
/**
 * Puts a single field in place of the company's own. The argument is spread last and can thus
 * replace the ID as well, as the case with 'a b' does.
 */
const withField = (field: object) => ({ ...company, fields: [{ id: 'a', name: 'A', ...field }] })
/**
 * IDs run from o0 upwards while the names are all the same: only the IDs have to be unique. As
 * options of a select field, 64 entries are accepted and 65 refused.
 */
const options = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `o${at}`, name: 'O' }))
/**
 * The spaces around the title are there to be trimmed, which makes the work of validateView
 * visible in its result.
 */
const view = { title: ' All ', layout: 'table', filters: [], sort: [], columns: [] }
const byTitle = { field: 'title', direction: 'asc' }

describe('Ruzavures', () => {
  it('accepts every kind of field', () => {
    const accepted = {
      ...company,
      color: 'teal',
      appliesTo: [id],
      fields: [
        { id: 'a', name: 'A', type: 'number', format: { style: 'percent' } },
        { id: 'b', name: 'B', type: 'number', format: { style: 'currency', currency: 'BRL' } },
        { id: 'c', name: 'C', type: 'rich-text', retired: true },
        { id: 'd', name: 'D', type: 'relation', relation },
        { id: 'e', name: 'E', type: 'select', options: options(64) },
      ],
    }
    // `toBe` asks for the same object: validateRuzavure hands back its input, where validateView
    // builds a copy.
    expect(validateRuzavure(accepted)).toBe(accepted)
  })

  // Some rows pin down less obvious rules. `retired` is true or absent, so false is refused.
  // Options and fields share one space of IDs, so option 'a' collides with field 'a'. The 65
  // fields have no type, yet the complaint is about their number, which is therefore checked
  // first.
  it.each([
    [{ ...company, pluralName: ' ' }, 'A Ruzavure plural name needs 1–80 characters.'],
    [{ ...company, icon: 'No_Icon' }, 'Choose a Ruzavure icon: a Tabler icon name or one emoji.'],
    [{ ...company, color: 'black' }, 'Choose a Ruzavure color.'],
    [{ ...company, canBeMain: 1 }, "Say whether the Ruzavure can be a record's main one."],
    [{ ...company, retired: false }, 'Invalid Ruzavure retirement.'],
    [
      { ...company, appliesTo: [] },
      'A role goes with 1–100 main Ruzavures; leave it out to go with any.',
    ],
    [{ ...company, appliesTo: [id, id] }, 'A role names each main Ruzavure once.'],
    [{ ...company, fields: options(65) }, 'A Ruzavure has at most 64 fields.'],
    [
      withField({ type: 'text', format: { style: 'percent' } }),
      'Only number fields have a format.',
    ],
    [
      withField({ type: 'number', format: 'percent' }),
      'A number format is a currency or a percent.',
    ],
    [
      withField({ type: 'number', format: { style: 'percent', currency: 'BRL' } }),
      'A number format is a currency (an ISO 4217 code such as BRL) or a percent.',
    ],
    [withField({ type: 'text', relation }), 'Only relation fields have relation settings.'],
    [withField({ type: 'rich-text', options: [] }), 'Unsupported or missing Ruzavure fields.'],
    [
      withField({ type: 'relation', relation: { ...relation, cardinality: 'some' } }),
      'Choose how many records each side of the relation holds.',
    ],
    [
      withField({ type: 'relation', relation: { ...relation, inverseName: '' } }),
      "A relation's inverse name needs 1–80 characters.",
    ],
    [withField({ type: 'colour' }), 'Choose a supported field type.'],
    [
      withField({ type: 'select', options: options(65) }),
      'A task list supports at most 64 entries.',
    ],
    [
      withField({ type: 'select', options: [{ id: 'a', name: 'O' }] }),
      'Ruzavure fields and options need unique IDs.',
    ],
    [withField({ id: 'a b', type: 'text' }), 'Ruzavure fields and options need stable IDs.'],
  ])('refuses %j', (value, sentence) => {
    // An Error is compared by its full message, whereas a plain string would also match a part of
    // it.
    expect(() => validateRuzavure(value)).toThrow(new Error(sentence))
  })

  it('starts a base with one that takes records', () => {
    // A name of only a space and a null character leaves nothing to show, so a default title takes
    // its place.
    expect(defaultRuzavure(' \0').title).toBe('Records')
    // A name of 100 characters is cut to the 80 that a Ruzavure name may have, not refused.
    expect(defaultRuzavure('a'.repeat(100)).pluralName).toHaveLength(80)
    expect(isActiveMain(company)).toBe(true)
    expect(isActiveMain({ ...company, retired: true })).toBe(false)
    // Without appliesTo a role goes with any main Ruzavure; a list that names only the other one
    // shuts this one out.
    expect([fitsMain({}, id), fitsMain({ appliesTo: [other] }, id)]).toEqual([true, false])
  })

  it('takes null for a value only where values can be removed', () => {
    const fields = { a: null }
    // The same object passes with removals and fails without them on the next line, so the option
    // alone decides.
    expect(validateRecordFields(fields, { removals: true })).toBe(fields)
    expect(() => validateRecordFields(fields)).toThrow(new Error('Choose a valid field value.'))
    // The keys must differ, here f0 to f1024, or fromEntries would merge them and the count would
    // not be reached.
    const many = Object.fromEntries(Array.from({ length: 1025 }, (_, at) => [`f${at}`, 1]))
    expect(() => validateRecordFields(many)).toThrow(new Error('Too many record field values.'))
    expect(() => validateRecordFields({ 'a b': 1 })).toThrow(
      new Error('Record fields are named by field ID.'),
    )
  })
})

describe('base views', () => {
  // Gives every part of a view at least once; the trimmed title is the only difference in the
  // result. It also shows that two filters may share a field and that a table accepts a group.
  it('normalizes a view', () => {
    const full = {
      ...view,
      ruzavures: [id],
      filters: [
        { field: 'ruzavures', op: 'neq', value: id },
        { field: 'a', op: 'contains', value: 1 },
        { field: 'a', op: 'empty' },
      ],
      sort: [byTitle],
      columns: [{ field: 'ruzavures', width: 60 }, { field: 'a' }],
      group: 'a',
      summary: { op: 'sum', field: 'b' },
    }
    expect(validateView(full)).toEqual({ ...full, title: 'All' })
  })

  // Each row replaces one part of the valid view. The filter on 'a b' lacks a value as well, but
  // its field is judged first. The four sort entries are not even objects, yet their number is
  // what gets reported.
  it.each([
    [{ title: 'a'.repeat(81) }, 'A view name needs 1–80 characters.'],
    [{ layout: 'list' }, 'Choose a supported view layout.'],
    [{ ruzavures: [] }, 'A view filters by 1–100 Ruzavures; omit it to show all records.'],
    [{ ruzavures: [id, id] }, 'A view names each Ruzavure once.'],
    [
      { filters: [{ field: 'ruzavures', op: 'contains', value: id }] },
      'Filter ruzavures with eq or neq.',
    ],
    [
      { filters: [{ field: 'ruzavures', op: 'eq', value: 'a' }] },
      'Filter ruzavures by a Ruzavure ID.',
    ],
    [{ filters: [{ field: 'a b', op: 'eq' }] }, 'Choose a valid field to filter by.'],
    [{ filters: [{ field: 'a', op: 'like' }] }, 'Choose a supported filter operator.'],
    [{ filters: [{ field: 'a', op: 'empty', value: '' }] }, 'Filter empty takes no value.'],
    [{ filters: [{ field: 'a', op: 'eq', value: null }] }, 'Filter eq needs a value.'],
    [
      { filters: [{ field: 'a', op: 'eq', value: 'a'.repeat(501) }] },
      'Filter text must be at most 500 characters.',
    ],
    [{ sort: [{ ...byTitle, field: 'ruzavures' }] }, 'Choose a valid field to sort by.'],
    [{ sort: [byTitle, byTitle] }, 'A view sorts by each field at most once.'],
    [{ sort: [1, 2, 3, 4] }, 'A view supports at most 3 sort keys.'],
    [{ columns: [{ field: 'a', width: 100.5 }] }, 'Column width must be 60–800px.'],
    [{ columns: [{ field: 'a' }, { field: 'a' }] }, 'A view lists each column at most once.'],
    [{ group: '' }, 'A board groups by a select or checkbox field of the base.'],
    [
      { summary: { op: 'sum', field: 'a', unit: 'b' } },
      'A view summarizes a number field of the base by sum, avg, min or max.',
    ],
  ])('refuses a view with %j', (fields, sentence) => {
    expect(() => validateView({ ...view, ...fields })).toThrow(new Error(sentence))
  })

  it('leaves out of a query what asks for nothing', () => {
    const query = { storeId: id, baseId: id }
    // Each part is valid in itself but has no effect, so the result must equal the bare query.
    const idle = { ruzavures: [], filters: [], sort: [], text: '  ', counts: false }
    expect(parseBaseRecordsQuery({ ...query, ...idle })).toEqual(query)
    // The counterpart: parts that do ask for something, down to a limit of 1, all survive
    // unchanged.
    const full = { ...query, sort: [byTitle], text: 'a', limit: 1, counts: true, summarize: 'a' }
    expect(parseBaseRecordsQuery(full)).toEqual(full)
  })

  // Sort keys go through the same helper as in a view, but the sentence must be the query's own,
  // without a word about views. The number 1 for counts shows that a truthy value is no substitute
  // for true.
  it.each([
    [{ text: ' '.repeat(201) }, 'Query text must be at most 200 characters.'],
    [{ cursor: '' }, 'Invalid pagination cursor.'],
    [{ limit: 0 }, 'Ask for 1–200 records.'],
    [{ counts: 1 }, 'counts is true or false.'],
    [{ summarize: '' }, 'summarize names a number field.'],
    [{ sort: [byTitle, byTitle] }, 'Sort by each field at most once.'],
  ])('refuses a query with %j', (fields, sentence) => {
    expect(() => parseBaseRecordsQuery({ storeId: id, baseId: id, ...fields })).toThrow(
      new Error(sentence),
    )
  })
})

describe('Bases commands', () => {
  // The parser returns the command it was given, not a copy. The null among the page fields passes
  // because that command may remove values.
  it.each([
    { type: 'create-ruzavure', id, baseId: other, ruzavure: company },
    { type: 'set-ruzavure', id, ruzavure: company },
    { type: 'create-view', id, baseId: other, view },
    { type: 'set-view', id, view },
    { type: 'set-page-fields', id, fields: { a: null } },
    { type: 'set-ruzavures', id, ruzavures: [other] },
  ])('accepts $type as sent', (command) => {
    expect(parseBasesCommand(command)).toBe(command)
  })

  // The first two rows are a missing and a surplus baseId: creating needs the base, changing
  // refuses it. The command `delete-view` has a valid ID, so only its type is at fault.
  it.each([
    [{ type: 'create-ruzavure', id, ruzavure: company }, 'Unsupported or missing Ruzavure fields.'],
    [{ type: 'set-view', id, baseId: other, view }, 'Unsupported or missing Ruzavure fields.'],
    [{ type: 'set-ruzavures', id, ruzavures: [] }, 'A record carries 1–16 Ruzavures.'],
    [{ type: 'set-ruzavures', id, ruzavures: [id, id] }, 'A record carries each Ruzavure once.'],
    [{ type: 'delete-view', id }, 'Unsupported Bases command.'],
  ])('refuses %j', (command, sentence) => {
    expect(() => parseBasesCommand(command)).toThrow(new Error(sentence))
  })
})
