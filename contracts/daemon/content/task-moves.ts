/**
 * What becomes of a task that comes under other settings: which state it takes, and which values of
 * its custom fields it keeps. The store carries tasks over by this mapping, and clients show it to
 * the person beforehand.
 */

import { matchField, matchOption, matchOptions, sameName } from './definition-matching.ts'
import {
  type FieldDefinition,
  type FieldValue,
  isActive,
  taskClosed,
  type TaskSettings,
  type TaskState,
} from './task-settings.ts'

/** What of a task depends on its settings. */
export interface MappableTask {
  stateId: string
  /** The state that the task reopens into. */
  reopenStateId?: string
  fields: Record<string, FieldValue>
}

export interface TaskMove extends MappableTask {
  /** The names of the fields that lost their value, or a part of it. */
  dropped: string[]
}

export interface TaskMappingPreview {
  /** Each status that becomes another one, with the one it becomes. */
  becomes: [from: string, to: string][]
  /** The fields that lose values in any of the tasks. */
  lost: string[]
}

function statesOf(settings: TaskSettings): TaskState[] {
  return settings.workflows.flatMap(({ states }) => states)
}

function mapState(source: TaskSettings, target: TaskSettings, stateId: string): string {
  if (statesOf(target).some(({ id }) => id === stateId)) return stateId

  const isDefault = ({ id }: { id: string }) => id === target.defaultWorkflowId
  const workflows = target.workflows.filter(isActive)
  const preferred = workflows.filter(isDefault).flatMap(({ states }) => states.filter(isActive))
  const others = workflows
    .filter((workflow) => !isDefault(workflow))
    .flatMap(({ states }) => states.filter(isActive))

  const state = statesOf(source).find(({ id }) => id === stateId)
  const category = state?.category ?? 'todo'
  const match =
    (state &&
      [...preferred, ...others].find(
        (candidate) => candidate.category === category && sameName(candidate.name, state.name),
      )) ??
    preferred.find((candidate) => candidate.category === category) ??
    preferred.find((candidate) => !taskClosed(candidate.category))
  // Settings that passed their check always have an active default workflow with an open state.
  if (!match) throw new Error('Choose an active default workflow.')
  return match.id
}

/** The value as the target field can hold it; nothing when it finds no place there. */
function mapValue(
  value: FieldValue,
  source: FieldDefinition,
  target: FieldDefinition,
): FieldValue | undefined {
  if (Array.isArray(value)) return matchOptions(value, source, target)
  if (typeof value === 'string' && target.type === 'select') {
    return matchOption(value, source, target)
  }
  return value
}

function listLength(value: FieldValue | undefined): number {
  return Array.isArray(value) ? value.length : 0
}

function mapFields(
  source: TaskSettings,
  target: TaskSettings,
  fields: MappableTask['fields'],
): Pick<TaskMove, 'fields' | 'dropped'> {
  const dropped: string[] = []
  /** By target field: the value it takes, and the name of the field it comes from. */
  const placed = new Map<string, { value: FieldValue; name: string }>()
  for (const [fieldId, held] of Object.entries(fields)) {
    const from = source.fields.find(({ id }) => id === fieldId)
    const to = from && matchField(from, target.fields, target.fields)
    const name = from?.name ?? fieldId
    const value = to && mapValue(held, from, to)
    const isEmpty = value === undefined || (Array.isArray(value) && value.length === 0)
    if (isEmpty || listLength(value) < listLength(held)) dropped.push(name)
    if (!to || isEmpty) continue
    // Two fields can land on one. The later value stands, and the person hears of the earlier.
    const replaced = placed.get(to.id)
    if (replaced) dropped.push(replaced.name)
    placed.set(to.id, { value, name })
  }
  return {
    fields: Object.fromEntries([...placed].map(([id, { value }]) => [id, value])),
    dropped,
  }
}

export function mapTaskMove(
  source: TaskSettings,
  target: TaskSettings,
  task: MappableTask,
): TaskMove {
  return {
    stateId: mapState(source, target, task.stateId),
    ...(task.reopenStateId !== undefined && {
      reopenStateId: mapState(source, target, task.reopenStateId),
    }),
    ...mapFields(source, target, task.fields),
  }
}

/** What a change of settings does to these tasks, to be shown before it is made. */
export function previewTaskMapping(
  source: TaskSettings,
  target: TaskSettings,
  tasks: readonly Pick<MappableTask, 'stateId' | 'fields'>[],
): TaskMappingPreview {
  const nameIn = (settings: TaskSettings) => {
    const names = new Map(statesOf(settings).map(({ id, name }) => [id, name]))
    return (id: string) => names.get(id) ?? id
  }
  const before = nameIn(source)
  const after = nameIn(target)
  const becomes = new Map<string, string>()
  const lost = new Set<string>()
  for (const { stateId, fields } of tasks) {
    const move = mapTaskMove(source, target, { stateId, fields })
    const [from, to] = [before(stateId), after(move.stateId)]
    if (move.stateId !== stateId && from !== to) becomes.set(from, to)
    for (const name of move.dropped) lost.add(name)
  }
  return { becomes: [...becomes], lost: [...lost] }
}
