/*
 * Checks the rules for workflows, states and custom fields, and the form of single field values.
 * The constants make up one valid definition, and `withField` and `withState` each alter a single
 * part of it. Each refused value is paired with its exact sentence, so the order of the checks
 * matters where a value breaks several rules.
 */
import { describe, expect, it } from 'vitest'
import { fieldValue, validateTaskSettings } from './task-settings.ts'

/**
 * One active state each of open, done and canceled is the least that a workflow in use may have.
 */
const states = [
  { id: 'open', name: 'Open', category: 'todo' },
  { id: 'done', name: 'Done', category: 'done' },
  { id: 'off', name: 'Canceled', category: 'canceled' },
]
const flow = { id: 'flow', name: 'Flow', states }
const settings = { workflows: [flow], defaultWorkflowId: 'flow', fields: [] }
const select = { id: 'size', name: 'Size', type: 'select', options: [{ id: 's', name: 'S' }] }
const withField = (field: object) => ({ ...settings, fields: [{ ...select, ...field }] })
/**
 * The added fourth state copies the open one under the id `more`, so the workflow stays complete
 * whatever `state` changes.
 */
const withState = (state: object) => ({
  ...settings,
  workflows: [{ ...flow, states: [...states, { ...states[0], id: 'more', ...state }] }],
})

describe('task settings', () => {
  // A retired workflow may even have no states. Two fields may share the name Size, since only ids
  // must be unique.
  it('accepts retired workflows of any form beside the default one', () => {
    const accepted = {
      ...settings,
      workflows: [{ id: 'old', name: 'Old', states: [], retired: true }, flow],
      fields: [select, { id: 'size2', name: 'Size', type: 'multi-select', options: [] }],
    }
    // Validation returns the very object it was given, not a copy.
    expect(validateTaskSettings(accepted)).toBe(accepted)
  })

  // Ids share one namespace: a state can't reuse the workflow's id `flow`, nor an option the state
  // id `done`. The 129 empty options fail on their number before any is looked at.
  it.each([
    [{ ...settings, color: 'red' }, 'Unsupported or missing task fields.'],
    [withState({ id: 'a b' }), 'Task definitions need stable IDs.'],
    [withState({ id: 'flow' }), 'Task definitions need unique IDs.'],
    [withState({ name: '   ' }), 'Task text must contain 1–80 characters.'],
    [
      withState({ category: 'closed' }),
      'Workflow states map to Backlog, To do, In progress, Done or Canceled.',
    ],
    [withState({ retired: false }), 'Invalid state retirement.'],
    [
      { ...settings, workflows: [{ ...flow, states: [{ ...states[1], retired: true }] }] },
      'A workflow needs open, Done and Canceled states.',
    ],
    [
      { ...settings, workflows: [{ ...flow, retired: true }] },
      'Choose an active default workflow.',
    ],
    [withField({ type: 'colour' }), 'Choose a supported field type.'],
    [withField({ type: 'checkbox' }), 'Only select fields have options.'],
    [withField({ options: undefined }), 'Only select fields have options.'],
    [withField({ options: [{ id: 'done', name: 'S' }] }), 'Task definitions need unique IDs.'],
    [
      withField({ options: Array.from({ length: 129 }, () => ({})) }),
      'A task list supports at most 128 entries.',
    ],
  ])('refuses %j', (value, sentence) => {
    expect(() => validateTaskSettings(value)).toThrow(new Error(sentence))
  })

  it('judges field values by their form', () => {
    // Falsy values such as 0 and false are real values, because the check goes by type and not by
    // truthiness.
    for (const value of ['', 0, false, ['a'], { dateTime: '2025-01-01T10:00', timeZone: 'UTC' }]) {
      fieldValue(value)
    }
    // `null` is an object to `typeof`, so it falls through to the date check.
    for (const [value, sentence] of [
      [NaN, 'Number fields must be finite.'],
      ['a'.repeat(4001), 'Task text must contain 0–4000 characters.'],
      [['a b'], 'Task definitions need stable IDs.'],
      [{ date: '2025-01-01' }, 'Date-time fields need a time zone.'],
      [null, 'Choose a valid task date.'],
    ] as const) {
      expect(() => fieldValue(value)).toThrow(new Error(sentence))
    }
  })
})
