/*
 * Checks the rules of bases by running whole operations against a fresh set-up for each test.
 * `here.refusal` answers 'saved' or the sentence of the refusal, so one attempt can stand for
 * either outcome, while `here.save` is for steps that have to pass. The tests cover which
 * Ruzavures and values a record may carry, how it moves to another base, which changes of a
 * definition its values allow, and the limit on views.
 */
import { randomUUID } from 'node:crypto'
import type { BaseView } from '@zarvo/contracts/daemon/content/base-views'
import { mapRecordMove } from '@zarvo/contracts/daemon/content/record-moves'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields, RuzavureField } from '@zarvo/contracts/daemon/content/ruzavures'
import { beforeEach, expect, test } from 'vitest'
import { bases } from '../test/bases.ts'

let here: ReturnType<typeof bases>
let base: string

beforeEach(() => {
  here = bases()
  base = here.base()
})

const text = (id: string, name = id): RuzavureField => ({ id, name, type: 'text' })
/**
 * The id is the same in each Ruzavure that uses this, so two of them in one base clash. Options
 * are named after their ids in capitals: 'won' becomes 'WON'.
 */
const stage = (...options: string[]): RuzavureField => ({
  id: 'stage',
  name: 'Stage',
  type: 'select',
  options: options.map((id) => ({ id, name: id.toUpperCase() })),
})

test('a record carries what its base defines', () => {
  const fields: RuzavureField[] = [
    text('name'),
    stage('won'),
    { id: 'size', name: 'Size', type: 'number' },
    { id: 'site', name: 'Site', type: 'url' },
    { id: 'since', name: 'Since', type: 'date' },
    { id: 'notes', name: 'Notes', type: 'rich-text' },
    {
      id: 'people',
      name: 'People',
      type: 'relation',
      relation: { target: 'any', cardinality: 'many-to-many', inverseName: 'Company' },
    },
  ]
  const company = here.ruzavure(base, 'Company', { fields })
  const person = here.ruzavure(base, 'Person')
  const lead = here.ruzavure(base, 'Lead', { canBeMain: false, appliesTo: [company] })
  const retired = here.ruzavure(base, 'Old', { retired: true })
  const foreign = here.ruzavure(here.base(), 'Elsewhere')
  // Makes a new id for each attempt, so one that was saved never stands in the way of the next.
  // Without values the `fields` key is left out altogether.
  const attempt = (ruzavures: string[], values?: RecordFields, parentId = base) =>
    here.refusal({
      type: 'create-page',
      id: randomUUID(),
      parentId,
      title: 'Record',
      document: contentDocument(),
      ruzavures,
      ...(values && { fields: values }),
    })

  expect(attempt([company, lead])).toBe('saved')
  expect(attempt([person, lead])).toBe('“Lead” doesn’t go with “Person”.')
  // Four different reasons share one sentence: not allowed as main, retired, defined in another
  // base, and unknown.
  for (const main of [lead, retired, foreign, randomUUID()]) {
    expect(attempt([main])).toBe('Choose a main Ruzavure of this base.')
  }
  expect(attempt([company], undefined, here.desk())).toBe(
    'Only the records of a base carry Ruzavures.',
  )

  const notes = contentDocument('Text')
  const site = 'https://a.example/'
  const fitting = { name: 'A', stage: 'won', size: 4, site, since: '2027-01-01', notes }
  expect(attempt([company], fitting)).toBe('saved')
  // 128 KiB are 131,072 bytes, so 140,000 letters of one byte each are over the limit.
  const long = contentDocument('a'.repeat(140_000))
  // Each row breaks one rule: a number given as text, an option that isn't defined, a day that
  // doesn't exist, and so on. `people` is refused whatever it holds, because relations aren't set
  // as field values.
  for (const [values, sentence] of [
    [{ size: '4' }, '“Size” can’t hold this value.'],
    [{ stage: 'lost' }, '“Stage” can’t hold this value.'],
    [{ since: '2027-02-30' }, '“Since” can’t hold this value.'],
    [{ site: 'javascript:alert(1)' }, '“Site” needs an http or https address.'],
    [{ notes: 'Text' }, '“Notes” can’t hold this value.'],
    [{ notes: long }, '“Notes” holds at most 128 KiB of text.'],
    [{ people: [company] }, '“People” links records, which is done with relations.'],
    [{ other: 'x' }, 'This base doesn’t have this field any more.'],
  ] as const) {
    expect(attempt([company], values as RecordFields), JSON.stringify(values)).toBe(sentence)
  }
})

test('a record moves to another base in one operation, and keeps what has a place there', () => {
  const other = here.base()
  const deal = here.ruzavure(base, 'Deal', { fields: [text('name', 'Name'), stage('won', 'lost')] })
  const hot = here.ruzavure(base, 'Hot', { canBeMain: false, fields: [text('why')] })
  // Differs from `Deal` in the case of its title and in its field ids. 'called' shares the name
  // 'Name' with the old field, whereas the option 'lost' and the field 'why' have no counterpart
  // here.
  const target = here.ruzavure(other, 'deal', {
    fields: [text('called', 'Name'), { ...stage('won'), id: 'state' } as RuzavureField],
  })
  const values = { name: 'Big one', stage: 'lost', why: 'New' }
  const record = here.record(base, 'Deal', [deal, hot], values)

  const definitions = (ids: string[]) =>
    ids.map((id) => here.read(id)).filter((item) => item.kind === 'ruzavure')
  // Only works out the new Ruzavures and values; the commands below are what changes the record.
  const moved = mapRecordMove(definitions([deal, hot]), definitions([target]), {
    ruzavures: [deal, hot],
    fields: values,
  })
  const { storeId } = here
  const move = { type: 'move', id: record, destination: { storeId, resourceId: other } } as const
  // The move alone would leave the record in the other base with Ruzavures of the old one.
  expect(here.refusal(move)).toBe('Choose a main Ruzavure of this base.')
  // Each old field is set to null to clear it. The mapped values are spread after these, so they
  // win where both bases use the same field id.
  const left = Object.keys(values).map((id) => [id, null] as const)
  // The same move passes now that the Ruzavures change along with it, so the refusal can't depend
  // on the state between two commands.
  here.save(
    move,
    { type: 'set-ruzavures', id: record, ruzavures: moved.ruzavures },
    {
      type: 'set-page-fields',
      id: record,
      fields: { ...Object.fromEntries(left), ...moved.fields },
    },
  )
  expect(here.read(record)).toMatchObject({
    workId: other,
    ruzavures: [target],
    fields: { called: 'Big one' },
  })
})

test('a base may change around its records, but never what their values mean', () => {
  // Builds a whole definition from the stored one with other fields. It leaves out the colour, and
  // since `set-ruzavure` replaces everything, saving it drops the colour as well.
  const define = (id: string, fields: RuzavureField[], retired?: true) => {
    const { title, pluralName, icon, canBeMain } = here.read(id) as never
    const ruzavure = { title, pluralName, icon, canBeMain, fields, ...(retired && { retired }) }
    return { type: 'set-ruzavure', id, ruzavure } as const
  }
  const main = here.ruzavure(base, 'Main', { color: 'red', fields: [stage('won')] })
  const role = here.ruzavure(base, 'Role', { canBeMain: false, fields: [text('name')] })
  const record = here.record(base, 'Record', [main, role], { stage: 'won', name: 'A' })

  // Retires the Ruzavure and takes away the option that the record holds. The record keeps 'won',
  // and its other fields can still be set.
  here.save(define(main, [stage('lost')], true))
  expect(here.read(main)).not.toHaveProperty('color')
  here.save({ type: 'set-page-fields', id: record, fields: { name: 'B' } })
  // Taking `role` off the record leaves the value of its field in place: `name` is still 'B'.
  here.save({ type: 'set-ruzavures', id: record, ruzavures: [main] })
  expect(here.read(record)).toMatchObject({ fields: { stage: 'won', name: 'B' } })

  // A value counts even in a deleted record that no longer carries the Ruzavure, so `name` can't
  // become a number.
  here.save({ type: 'delete', id: record })
  const asNumber: RuzavureField = { id: 'name', name: 'Name', type: 'number' }
  expect(here.refusal(define(role, [asNumber]))).toMatch('its type can’t change')
  // `main` holds the field 'stage' and blocks it for others, although it is retired.
  expect(here.refusal(define(role, [stage('won')]))).toBe(
    'Another Ruzavure of this base already has one of these fields.',
  )
  const notes: RuzavureField = { id: 'notes', name: 'Notes', type: 'rich-text' }
  const written = here.ruzavure(base, 'Written', { fields: [notes] })
  here.record(base, 'Long', [written], { notes: contentDocument('Text') })
  expect(here.refusal(define(written, [text('notes')]))).toMatch('its type can’t change')
  // No record has a value for this field, so its type may go from text to number.
  const free = here.ruzavure(base, 'Free', { fields: [text('free')] })
  expect(here.refusal(define(free, [{ ...asNumber, id: 'free' }]))).toBe('saved')
})

test('a base has at most twelve views, each stored as a whole', () => {
  const view: BaseView = { title: ' All ', layout: 'table', filters: [], sort: [], columns: [] }
  // A function rather than a constant, because each view needs an id of its own.
  const create = () => ({ type: 'create-view', id: randomUUID(), baseId: base, view }) as const
  const first = here.made({ ...create(), view: { ...view, group: 'stage' } })
  expect(here.read(first)).toMatchObject({ title: 'All', group: 'stage' })
  // The stored view is replaced as a whole, so the group, which this one lacks, goes away.
  here.save({ type: 'set-view', id: first, view })
  expect(here.read(first)).not.toHaveProperty('group')
  // One view exists already, so these eleven fill the base to exactly twelve and the next one is
  // refused.
  here.save(...Array.from({ length: 11 }, create))
  expect(here.refusal(create())).toBe('A base has at most 12 views.')
})
