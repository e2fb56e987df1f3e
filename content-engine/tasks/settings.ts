/**
 * Which settings the tasks of a Desk follow: its own, else the defaults of its teamspace or of the
 * person, else the ones that are built in.
 */

import type { TaskSettingsResource, WorkResource } from '@zarvo/content-domain/resources'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import {
  isActive,
  taskClosed,
  type TaskCategory,
  type TaskSettings,
  type TaskState,
} from '@zarvo/contracts/daemon/content/task-settings'

export interface SettingsInForce {
  /** The id of the saved settings, or of the defaults that nobody has saved. */
  id: string
  source: 'desk' | 'teamspace' | 'personal'
  teamspace?: string
  settings: TaskSettings
  /** Absent while nobody has saved them. */
  revision?: number
}

/** How to find saved settings. */
export interface SavedSettings {
  ofDesk(workId: string): TaskSettingsResource | undefined
  defaults(id: string): TaskSettingsResource | undefined
}

export function settingsInForce(
  { id: workId, teamspaceId }: Pick<WorkResource, 'id' | 'teamspaceId'>,
  saved: SavedSettings,
): SettingsInForce {
  const own = saved.ofDesk(workId)
  if (own) return { id: own.id, source: 'desk', settings: own.settings, revision: own.revision }
  const id = taskDefaultsId(teamspaceId)
  const defaults = saved.defaults(id)
  return {
    id,
    ...(teamspaceId === undefined
      ? { source: 'personal' }
      : { source: 'teamspace', teamspace: teamspaceId }),
    settings: defaults?.settings ?? defaultTaskSettings(id),
    ...(defaults && { revision: defaults.revision }),
  }
}

export function stateOf({ workflows }: TaskSettings, stateId: string): TaskState | undefined {
  return workflows.flatMap(({ states }) => states).find(({ id }) => id === stateId)
}

/** A state that the settings no longer know counts as one to do. */
export function categoryOf(settings: TaskSettings, stateId: string): TaskCategory {
  return stateOf(settings, stateId)?.category ?? 'todo'
}

export function isClosed(settings: TaskSettings, stateId: string): boolean {
  return taskClosed(categoryOf(settings, stateId))
}

/** The first state of some category that a task can take without leaving its workflow. */
export function stateNear(
  settings: TaskSettings,
  stateId: string,
  ...categories: TaskCategory[]
): string {
  const holds = ({ states }: { states: TaskState[] }) => states.some(({ id }) => id === stateId)
  const workflows = [
    ...settings.workflows.filter((workflow) => isActive(workflow) && holds(workflow)),
    ...settings.workflows.filter(({ id }) => id === settings.defaultWorkflowId),
  ]
  const states = workflows.flatMap((workflow) => workflow.states).filter(isActive)
  for (const category of categories) {
    const found = states.find((state) => state.category === category)
    if (found) return found.id
  }
  return stateId
}

/** The state in which the next occurrence of a task begins. */
export function startingState(settings: TaskSettings, stateId: string): string {
  const category = categoryOf(settings, stateId)
  if (category === 'backlog' || category === 'todo') return stateId
  return stateNear(settings, stateId, 'todo', 'backlog', 'in-progress')
}
