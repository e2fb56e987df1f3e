/*
 * Pins what the command parser accepts and what it refuses. The constants below are valid pieces,
 * and the small helpers wrap a varied part in an otherwise valid command, so a refused row stays
 * close to an accepted one. Accepted commands must come back as the very object that went in.
 * Refused ones must give an exact sentence, which also fixes the order of checks where a row has
 * more than one fault.
 */
import { describe, expect, it } from 'vitest'
import { contentDocument } from './rich-document.ts'
import { parseTaskCommand } from './task-commands.ts'

/**
 * Two well-formed UUIDs that differ in their last digit, so that links to both count as two
 * targets.
 */
const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const other = '1b4e28ba-2fa1-4bd2-883f-0016d3cca428'
/**
 * The labels `a` and `A` pass together, so the rule against repeated labels tells case apart.
 */
const content = {
  title: 'Write',
  description: contentDocument('How'),
  priority: 0,
  labels: ['a', 'A'],
  assigneeId: null,
  fields: { size: 's' },
}
/**
 * Both date keys are present because a new task must carry them; null stands for no date.
 */
const task = {
  ...content,
  stateId: 'open',
  start: null,
  deadline: { dateTime: '2025-01-01T10:00', timeZone: 'Europe/Lisbon' },
}
/**
 * Unlike a task, a node has offsets for dates and short definition IDs for itself and its link
 * targets. The amount of -2 shows that a node may start before the occurrence's own date.
 */
const node = {
  ...content,
  id: 'node',
  parentId: null,
  stateId: 'open',
  start: { amount: -2, unit: 'days' },
  deadline: null,
  dependencies: [{ id: 'link', targetId: 'other', mode: 'enforced' }],
}
const occurrence = { seriesId: id, segmentId: 's', slot: '2025-01-01', templateId: 'node' }
const states = [
  { id: 'open', name: 'Open', category: 'todo' },
  { id: 'done', name: 'Done', category: 'done' },
  { id: 'off', name: 'Canceled', category: 'canceled' },
]
const settings = {
  workflows: [{ id: 'flow', name: 'Flow', states }],
  defaultWorkflowId: 'flow',
  fields: [],
}
/**
 * The all-day timing and the plain date in `dtstart` belong together: the schedule is checked
 * against the timing in `recurrence`.
 */
const series = {
  type: 'create-task-series',
  id,
  sourceId: other,
  recurrence: { timing: 'all-day', timeZone: 'UTC', anchor: 'start' },
  schedule: { kind: 'fixed', dtstart: '2025-01-01', rrule: 'FREQ=DAILY', rdates: [], exdates: [] },
}
const link = (linkId: string, targetId: string) => ({ id: linkId, targetId, mode: 'informational' })
const links = (...dependencies: object[]) => ({ type: 'set-task-dependencies', id, dependencies })
const update = (changes: object) => ({ type: 'update-task', id, changes })
/**
 * `fields` is spread last, so a row can replace the default scope of `all`.
 */
const edit = (fields: object) => ({ type: 'edit-task-series', id, scope: 'all', ...fields })
const teamspace = { id: `teamspace__${'0'.repeat(26)}`, policyId: id }

describe('task commands', () => {
  it.each([
    { type: 'create-task', id, parentId: other, task },
    update({ deadline: null }),
    { type: 'set-task-state', id, stateId: 'done', occurrence, cascade: true },
    { type: 'skip-task', id },
    { type: 'undo-task-completion', id },
    links(link('a', id), link('b', other)),
    { type: 'materialize-task', id, occurrence },
    { type: 'delete-task', id, occurrence },
    { type: 'set-task-settings', id, workId: other, settings },
    { type: 'set-task-defaults', id, settings, teamspace },
    { type: 'use-task-defaults', id, workId: other },
    { type: 'move-task', id, workId: other },
    series,
    edit({ nodes: [], add: [node], remove: ['old'], schedule: {} }),
    edit({ scope: 'future', from: '2025-01-01', nodes: [{ templateId: 'node', changes: {} }] }),
    { type: 'stop-task-series', id },
    { type: 'resume-task-series', id, next: '2025-01-01' },
    { type: 'delete-task-series', id },
  ])('accepts $type as sent', (command) => {
    expect(parseTaskCommand(command)).toBe(command)
  })

  // The row with the type `unknown` and the ID `a` gets the sentence about identities, since the
  // ID is checked before the type. The type `constructor` must be refused although every plain
  // object inherits a property of that name.
  it.each<[unknown, string]>([
    [null, 'Invalid task command.'],
    [{ type: 'unknown', id: 'a' }, 'Content identities must be opaque UUIDs.'],
    [{ type: 'constructor', id }, 'Unknown task command.'],
    [
      {
        type: 'create-task',
        id,
        parentId: other,
        task: { ...task, start: undefined, deadline: 1 },
      },
      'Choose a valid task date.',
    ],
    [
      { type: 'create-task', id, parentId: other, task: content },
      'Unsupported or missing task fields.',
    ],
    [update({}), 'Choose a task change.'],
    [update({ stateId: 'done' }), 'Unsupported or missing task fields.'],
    [update({ titleMentions: [] }), 'Send a title’s mentions with the title.'],
    [update({ priority: 2.5 }), 'Choose a task priority.'],
    [update({ labels: ['a', 'a'] }), 'Use each label once.'],
    [
      update({ assigneeId: 'someone' }),
      'Assign a task to a person’s account or leave it unassigned.',
    ],
    [update({ fields: [] }), 'Too many task field values.'],
    [update({ fields: { 'a b': 1 } }), 'Task definitions need stable IDs.'],
    [{ type: 'skip-task', id, cascade: 'true' }, 'Invalid task cascade.'],
    [links(link('a', id), link('b', id)), 'Link each blocking task once.'],
    [links(link('a', id), link('a', other)), 'Link each blocking task once.'],
    [links(link('a', 'node')), 'Content identities must be opaque UUIDs.'],
    [
      links({ ...link('a', id), mode: 'strict' }),
      'Choose an informational or enforced dependency.',
    ],
    [
      { type: 'set-task-defaults', id, settings, teamspace: { ...teamspace, id } },
      'A teamspace is named by its teamspace__ ID.',
    ],
    [
      { ...series, recurrence: { ...series.recurrence, anchor: 'end' }, schedule: null },
      'Repeat from the start date or the deadline.',
    ],
    [edit({ scope: 'this' }), 'Edit this and future occurrences, or the whole series.'],
    [edit({ from: '2025-01-01' }), 'A this-and-future edit starts at an occurrence.'],
    [edit({ scope: 'future' }), 'A this-and-future edit starts at an occurrence.'],
    [edit({ schedule: 'daily' }), 'Choose a schedule.'],
    [edit({}), 'Choose a series change.'],
    [
      edit({ nodes: [{ templateId: 'node', changes: { start: null } }] }),
      'Unsupported or missing task fields.',
    ],
    [{ type: 'resume-task-series', id, next: ' ' }, 'Task text must contain 1–40 characters.'],
  ])('refuses %j', (command, sentence) => {
    // An Error makes vitest compare the whole message, where a plain string would also match a
    // part of it.
    expect(() => parseTaskCommand(command)).toThrow(new Error(sentence))
  })
})
