/*
 * Checks which task queries are accepted or refused, and how a Desk's settings are looked up in an
 * answer. `query` is the smallest valid query; the cases spread extra or replacement keys over it,
 * so a refusal comes from the changed key alone.
 */
import { describe, expect, it } from 'vitest'
import { parseTaskQuery, taskSettingsOf } from './task-query.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * From here to 5 February 2026 is exactly 400 days (365 + 31 + 4), the longest window allowed; one
 * millisecond more is refused below.
 */
const from = '2025-01-01T00:00:00.000Z'
const query = {
  window: { from, to: '2026-02-05T00:00:00.000Z' },
  storeId: id,
  workIds: 'all',
}

describe('task queries', () => {
  // Comparing JSON text also checks the order of the keys, which `toEqual` would ignore. Repeated
  // categories pass, and an empty `ids` is enough to permit `details`.
  it('gives a separate copy with the keys as sent', () => {
    const sent = {
      ...query,
      ids: [],
      details: true,
      categories: ['todo', 'todo'],
      text: '',
      fields: [{ fieldId: 'a', op: 'set' }],
      sort: { key: 'deadline', direction: 'asc' },
      limit: 200,
    }
    const copy = parseTaskQuery(sent)
    expect(JSON.stringify(copy)).toBe(JSON.stringify(sent))
    // The nested window is copied too, so later changes to the sent object don't reach the parsed
    // query.
    expect(copy.window).not.toBe(sent.window)
  })

  // An `eq` filter without a value gets the date sentence because `fieldValue` treats whatever is
  // no boolean, number, string or array as a date.
  it.each([
    [{ color: 'red' }, 'Unsupported or missing task fields.'],
    [{ workIds: 'ALL' }, "Query 'all' Desks or at most 500 named Desks."],
    [{ workIds: [] }, 'Query one or more distinct Desks.'],
    [{ workIds: [id, id] }, 'Query one or more distinct Desks.'],
    [{ categories: ['late'] }, 'Unknown task category.'],
    [{ assignee: 'me' }, 'Filter by self or unassigned.'],
    [{ priorities: [5] }, 'Unknown priority.'],
    [{ fields: [{ fieldId: 'a', op: 'set', value: 1 }] }, 'This field filter takes no value.'],
    [{ fields: [{ fieldId: 'a', op: 'eq' }] }, 'Choose a valid task date.'],
    [{ fields: [{ fieldId: 'a', op: 'neq', value: 1 }] }, 'Unknown field filter.'],
    [
      { window: { from, to: '2026-02-05T00:00:00.001Z' } },
      'Choose a finite occurrence window of at most 400 days.',
    ],
    [{ window: { from, to: from } }, 'Choose a finite occurrence window of at most 400 days.'],
    [{ window: { from, to: 7 } }, 'Choose a finite occurrence window of at most 400 days.'],
    [{ sort: { key: 'due', direction: 'asc' } }, 'Unknown task sort.'],
    [{ limit: 1.5 }, 'Page sizes are 1–200.'],
    [{ cursor: '' }, 'Task text must contain 1–1024 characters.'],
    [{ details: true }, 'Details are available for specific tasks.'],
  ])('refuses %j', (fields, sentence) => {
    expect(() => parseTaskQuery({ ...query, ...fields })).toThrow(new Error(sentence))
  })

  // `constructor` is inherited by plain objects, so a bare lookup in `definitions` would find a
  // function; only own keys count.
  it('finds the settings of a Desk in an answer', () => {
    const settings = { workflows: [], defaultWorkflowId: 'a', fields: [] }
    const answer = {
      settings: [
        { workId: 'one', definition: 'own', source: 'work' },
        { workId: 'two', definition: 'constructor', source: 'work' },
      ],
      definitions: { own: settings },
    }
    // Without a Desk id the first entry is taken.
    expect(taskSettingsOf(answer)).toMatchObject({ workId: 'one', settings })
    expect(taskSettingsOf(answer, 'two')).toBeUndefined()
    expect(taskSettingsOf(answer, 'three')).toBeUndefined()
    expect(taskSettingsOf(undefined)).toBeUndefined()
  })
})
