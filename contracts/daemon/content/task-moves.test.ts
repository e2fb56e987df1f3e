/*
 * Checks what becomes of a task's state and field values when its settings are replaced by others,
 * and what the preview reports of it. `settings` builds validated settings of two workflows, the
 * `-a` one being the default, around the few states and fields that a case needs. The cases then
 * map single tasks with `mapTaskMove`, or a group with `previewTaskMapping`.
 */
import { describe, expect, it } from 'vitest'
import { mapTaskMove, previewTaskMapping } from './task-moves.ts'
import {
  type FieldDefinition,
  type TaskCategory,
  type TaskSettings,
  type TaskState,
  validateTaskSettings,
} from './task-settings.ts'

const state = (id: string, name: string, category: TaskCategory, retired?: true): TaskState => ({
  id,
  name,
  category,
  ...(retired && { retired }),
})
/**
 * An active workflow must have Done and Canceled states, and ids must be unique across both
 * workflows, so each pair carries its workflow's prefix.
 */
const closed = (prefix: string) => [
  state(`${prefix}-done`, 'Done', 'done'),
  state(`${prefix}-off`, 'Canceled', 'canceled'),
]
/**
 * `more` puts states into the second workflow, outside the default one. Source and target use
 * different prefixes, so the built-in states never match by id.
 */
const settings = (
  prefix: string,
  states: TaskState[],
  fields: FieldDefinition[] = [],
  more: TaskState[] = [],
): TaskSettings =>
  validateTaskSettings({
    workflows: [
      { id: `${prefix}-a`, name: 'Main', states: [...states, ...closed(`${prefix}-a`)] },
      {
        id: `${prefix}-b`,
        name: 'Second',
        states: [state(`${prefix}-x`, 'New', 'todo'), ...more, ...closed(`${prefix}-b`)],
      },
    ],
    defaultWorkflowId: `${prefix}-a`,
    fields,
  })
const moved = (source: TaskSettings, target: TaskSettings, stateId: string) =>
  mapTaskMove(source, target, { stateId, fields: {} }).stateId

describe('task moves', () => {
  const source = settings('s', [
    state('doing', 'Doing', 'in-progress'),
    state('later', 'Later', 'backlog'),
    state('kept', 'Kept', 'todo'),
  ])

  it('keeps a state by id, then by name, then by category', () => {
    const target = settings(
      't',
      [state('open', 'Open', 'todo'), state('working', 'Working', 'in-progress')],
      [],
      [state('named', ' doing', 'in-progress'), state('kept', 'Other', 'todo', true)],
    )
    // The same id wins even though that state is retired, renamed and outside the default
    // workflow.
    expect(moved(source, target, 'kept')).toBe('kept')
    // `working` has the right category in the default workflow, but a name match in any active
    // workflow goes first. Case and outer spaces don't count.
    expect(moved(source, target, 'doing')).toBe('named')
    // The default workflow has no backlog state, so its first state that isn't closed is taken.
    expect(moved(source, target, 'later')).toBe('open')
    expect(moved(source, target, 'unknown')).toBe('open')
    const task = { stateId: 'kept', reopenStateId: 'doing', fields: {} }
    expect(mapTaskMove(source, target, task).reopenStateId).toBe('named')
  })

  const option = (id: string, name: string, retired?: true) => ({
    id,
    name,
    ...(retired && { retired }),
  })

  it('carries values into the fields that match, and tells what is lost', () => {
    const from = settings(
      's',
      [state('open', 'Open', 'todo')],
      [
        { id: 'size', name: 'Size', type: 'select', options: [option('s', 'Small')] },
        { id: 'place', name: 'Place ', type: 'select', options: [option('h', 'Home')] },
        {
          id: 'tags',
          name: 'Tags',
          type: 'multi-select',
          options: [option('one', 'One'), option('two', 'Two')],
        },
        { id: 'note', name: 'Note', type: 'text' },
        { id: 'old', name: 'Note', type: 'text', retired: true },
        { id: 'hours', name: 'Hours', type: 'number' },
      ],
    )
    const to = settings(
      't',
      [state('open', 'Open', 'todo')],
      [
        // Kept by id, though it is retired and its option was renamed.
        {
          id: 'size',
          name: 'Format',
          type: 'select',
          options: [option('s', 'Little')],
          retired: true,
        },
        { id: 'where', name: 'place', type: 'select', options: [option('w', 'Work')] },
        { id: 'labels', name: 'tags', type: 'multi-select', options: [option('l1', 'one')] },
        { id: 'text', name: 'note', type: 'text' },
        { id: 'hours', name: 'Hours', type: 'text' },
      ],
    )
    // Order matters here: `old` comes before `note` and both match `text`, so 'second' replaces
    // 'first'.
    const move = mapTaskMove(from, to, {
      stateId: 'open',
      fields: {
        size: 's',
        place: 'h',
        tags: ['one', 'two'],
        old: 'first',
        note: 'second',
        hours: 3,
        gone: true,
      },
    })
    // `place` finds its field but no option like Home, `tags` keeps one of two options, and
    // `hours` meets a field of another type.
    expect(move.fields).toEqual({ size: 's', labels: ['l1'], text: 'second' })
    // Both notes land on one field: the earlier one is lost, and said to be.
    expect(move.dropped).toEqual(['Place ', 'Tags', 'Note', 'Hours', 'gone'])
  })

  it('previews which statuses become others, and which fields lose values', () => {
    const target = settings('t', [
      state('now', 'Doing', 'in-progress'),
      state('soon', 'LATER', 'backlog'),
      state('todo', 'To do', 'todo'),
    ])
    // `doing` becomes `now`, but both are called Doing, so no change is listed. 'Later' and
    // 'LATER' match, yet are listed because the shown names differ. An undefined state appears
    // under its id, and `gone`, lost twice, is named once.
    const preview = previewTaskMapping(source, target, [
      { stateId: 'doing', fields: { gone: 1 } },
      { stateId: 'later', fields: { gone: 2 } },
      { stateId: 'unknown', fields: {} },
    ])
    expect(preview).toEqual({
      becomes: [
        ['Later', 'LATER'],
        ['unknown', 'To do'],
      ],
      lost: ['gone'],
    })
  })
})
