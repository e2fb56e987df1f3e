/**
 * The task settings that hold while nobody has saved any. Their ids follow from the key of whoever
 * they belong to, so that every device makes the same workflow and states by itself.
 */

import type { TaskSettings, TaskState } from '@zarvo/contracts/daemon/content/task-settings'
import { derivedId } from './derived-id.ts'

/** The names are stored as they stand here, whatever the language of the interface. */
const STATES: readonly Omit<TaskState, 'id'>[] = [
  { name: 'Backlog', category: 'backlog' },
  { name: 'To do', category: 'todo' },
  { name: 'In progress', category: 'in-progress' },
  { name: 'Done', category: 'done' },
  { name: 'Canceled', category: 'canceled' },
]

/**
 * The built-in settings of one owner: `key` is the id of its task defaults, or of a Desk that has
 * settings of its own.
 */
export function defaultTaskSettings(key: string): TaskSettings {
  const idOf = (part: string) => derivedId('task-default', key, part)
  const id = idOf('workflow')
  const states = STATES.map((state) => ({ id: idOf(state.category), ...state }))
  return { workflows: [{ id, name: 'Default', states }], defaultWorkflowId: id, fields: [] }
}

/**
 * The identity of a teamspace's task defaults; without a teamspace, of the personal ones. No store
 * is part of it: the personal defaults stay the same ones when a device joins another store.
 */
export function taskDefaultsId(teamspaceId = 'personal'): string {
  return derivedId('task-defaults', teamspaceId)
}
