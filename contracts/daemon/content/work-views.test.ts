/*
 * Exercises the rules for saved view settings and for the commands that carry them. The defaults
 * of each source go through the validators first and then serve as the valid base for later cases,
 * which mostly change one field of it. Refusals are compared with whole sentences, so the order of
 * the checks counts wherever an input could fail more than one.
 */
import { describe, expect, it } from 'vitest'
import {
  defaultWorkView,
  parseWorkViewCommand,
  validateWorkView,
  validateWorkViewSource,
} from './work-views.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const tasks = defaultWorkView('tasks')
const records = defaultWorkView('records')

describe('saved views', () => {
  it('starts each source with settings that it accepts', () => {
    for (const source of ['tasks', 'records', 'plugin:a.b/note'] as const) {
      expect(validateWorkViewSource(source)).toBe(source)
      // Equal rather than identical, because validateWorkView builds a new object from the fields
      // it checked.
      expect(validateWorkView(source, defaultWorkView(source))).toEqual(defaultWorkView(source))
    }
    expect(() => validateWorkViewSource('notes')).toThrow(
      new Error('A view lists tasks, records or a plugin’s records.'),
    )
  })

  // Several rows use values that are valid elsewhere: 'board' passes the general layout check and
  // 'deadline' is a task sort, yet records refuse both. The extra `text` key is caught by the
  // field check on the nested `tasks` object.
  it.each([
    ['tasks', { ...tasks, tasks: undefined }, 'A view of tasks says which tasks it lists.'],
    ['tasks', { ...tasks, layout: 'grid' }, 'Choose a supported view layout.'],
    ['tasks', { ...tasks, sort: 'due' }, 'Choose how the view sorts its tasks.'],
    [
      'tasks',
      { ...tasks, tasks: { status: 'late', assignee: 'any' } },
      'Choose open, done or all tasks.',
    ],
    [
      'tasks',
      { ...tasks, tasks: { status: 'all', assignee: 'me' } },
      'Choose anyone’s, your own or unassigned tasks.',
    ],
    [
      'tasks',
      { ...tasks, tasks: { ...tasks.tasks, text: '' } },
      'Unsupported or missing view fields.',
    ],
    ['records', { ...records, layout: 'board' }, 'Only a view of tasks shows as a board.'],
    ['records', { ...records, tasks: tasks.tasks }, 'Only a view of tasks chooses tasks.'],
    [
      'records',
      { ...records, sort: 'deadline' },
      'Choose how the view sorts: created, updated or title.',
    ],
  ] as const)('refuses a view of %s with %j', (source, view, sentence) => {
    expect(() => validateWorkView(source, view)).toThrow(new Error(sentence))
  })

  const create = {
    type: 'create-work-view',
    id,
    parentId: id,
    title: 'Mine',
    source: 'tasks',
    view: tasks,
  }

  it('accepts its commands as sent', () => {
    for (const command of [
      create,
      { type: 'set-work-view', id, view: tasks },
      { type: 'set-work-view', id, view: records },
    ]) {
      // Identity matters here: the parser checks the command and returns the same object, not a
      // copy.
      expect(parseWorkViewCommand(command)).toBe(command)
    }
  })

  // A single space is within 240 characters but still refused as a name. `parentId` passes the
  // first key check, which allows the fields of both commands, and is refused by the one for
  // 'set-work-view'.
  it.each([
    [{ ...create, title: ' ' }, 'A view name needs 1–240 characters.'],
    [{ ...create, id: 'a' }, 'Content identities must be opaque UUIDs.'],
    [{ ...create, source: 'records' }, 'Only a view of tasks chooses tasks.'],
    [
      { type: 'set-work-view', id, parentId: id, view: tasks },
      'Unsupported or missing view fields.',
    ],
    [{ type: 'set-work-view', id, view: null }, 'Unsupported or missing view fields.'],
    [{ type: 'delete-work-view', id, view: tasks }, 'Unsupported view command.'],
  ])('refuses %j', (command, sentence) => {
    expect(() => parseWorkViewCommand(command)).toThrow(new Error(sentence))
  })
})
