/** Taking tasks through their states: blockers, subtasks, and what follows a repeating one. */

import type { TaskResource } from '@zarvo/content-domain/resources'
import {
  isActive,
  taskClosed,
  type TaskSettings,
  type TaskState,
} from '@zarvo/contracts/daemon/content/task-settings'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import type { ItemNode } from '../store/items.ts'
import { isClosed, stateNear, stateOf } from '../tasks/settings.ts'
import { settingsOf } from './desk-tasks.ts'
import { taskToEdit } from './task-occurrences.ts'
import { continueSeries, removeSuccessor, successorOf } from './task-successors.ts'

/**
 * Moves tasks between states and keeps what a way back needs. Setting a state or skipping can take
 * the open subtasks along, and each changed task passes through `enter`, which writes `stateId`
 * together with the completion marks. After a task is done or skipped, `continueSeries` carries
 * its series on, and undoing removes that successor again. `checkOpenSubtasks` stands apart: it
 * judges the outcome of a whole operation, so it has to run after the last change.
 */
export const taskStateCommands: CommandHandlers<
  'set-task-state' | 'skip-task' | 'undo-task-completion'
> = {
  'set-task-state'(transaction, { id, occurrence, stateId, cascade }) {
    const task = taskToEdit(transaction, id, occurrence)
    const { settings } = settingsOf(transaction, task.workId)
    const state = stateOf(settings, stateId)
    // A state that is no longer active can't be newly chosen, but a task that is in it already may
    // be sent the same state again.
    if (!state || (!isActive(state) && stateId !== task.stateId)) {
      throw invalid('This Desk’s tasks don’t have this status any more.')
    }
    const isReopened = isClosed(settings, task.stateId) && !taskClosed(state.category)
    // A plain change of state would leave the successor in place beside the reopened task.
    // `undo-task-completion` removes it first.
    if (isReopened && (task.skippedAt !== undefined || successorOf(transaction, task))) {
      throw invalid('Undo its completion to reopen this task.')
    }
    const changed = cascade ? withOpenSubtasks(transaction, settings, task) : [task]
    // The group is checked as a whole and before the first change, so tasks that close together
    // don't block one another.
    checkBlockers(transaction, changed, state)
    for (const each of changed) enter(transaction, settings, each, stateId)
    // Goes by the category, so canceling a task here brings no next occurrence, while `skip-task`
    // does.
    if (state.category === 'done') continueSeries(transaction, task)
  },

  'skip-task'(transaction, { id, occurrence, cascade }) {
    const task = taskToEdit(transaction, id, occurrence)
    if (!task.occurrence) throw invalid('Only repeating tasks can be skipped.')
    const { settings } = settingsOf(transaction, task.workId)
    if (isClosed(settings, task.stateId)) throw invalid('This task is closed already.')
    const skipped = cascade ? withOpenSubtasks(transaction, settings, task) : [task]
    for (const each of skipped) {
      enter(transaction, settings, each, stateNear(settings, each.stateId, 'canceled'))
      // Set after `enter`, which clears this mark. The whole group gets the same time, by which an
      // undo recognises the subtasks that were skipped along.
      each.skippedAt = transaction.at
    }
    continueSeries(transaction, task)
  },

  'undo-task-completion'(transaction, { id }) {
    const task = transaction.edit(id, 'task')
    const { settings } = settingsOf(transaction, task.workId)
    if (!isClosed(settings, task.stateId)) throw invalid('This task is open already.')
    removeSuccessor(transaction, task)
    // Worked out before the loop, as `enter` deletes the task's `skippedAt`. After a completion
    // that mark is undefined, so no subtasks match and those completed along with the task stay
    // closed.
    const skippedAlong = subtasksOf(transaction, task).filter(
      ({ skippedAt }) => skippedAt !== undefined && skippedAt === task.skippedAt,
    )
    for (const each of [task, ...skippedAlong]) {
      // The fallback for a task without `reopenStateId`, such as one that was never moved from an
      // open state to a closed one here.
      const open = stateNear(settings, each.stateId, 'todo', 'backlog', 'in-progress')
      enter(transaction, settings, each, each.reopenStateId ?? open)
    }
  },
}

/** Moves a task into a state, and notes what a way back needs. */
function enter(
  transaction: Transaction,
  settings: TaskSettings,
  task: TaskResource,
  stateId: string,
): void {
  transaction.edit(task.id)
  const wasClosed = isClosed(settings, task.stateId)
  const isDone = stateOf(settings, stateId)?.category === 'done'
  // Only the step from open to closed notes where to go back to. From in progress to done and on
  // to canceled, `reopenStateId` still names the state in progress, since the second step finds
  // the task closed already.
  if (!isClosed(settings, stateId)) delete task.reopenStateId
  else if (!wasClosed) task.reopenStateId = task.stateId
  task.stateId = stateId
  delete task.skippedAt
  // Going from one done state to another keeps the first completion time; a state of any other
  // category clears it.
  if (!isDone) delete task.completedAt
  else task.completedAt ??= transaction.at
}

export function subtasksOf(transaction: Transaction, task: TaskResource): TaskResource[] {
  return transaction
    .below(task.id, ({ kind, deletedAt }) => kind === 'task' && deletedAt === undefined)
    .map((node) => transaction.resourceOf(node))
    .filter((item) => item.kind === 'task')
}

function withOpenSubtasks(
  transaction: Transaction,
  settings: TaskSettings,
  task: TaskResource,
): TaskResource[] {
  // Subtasks closed earlier are left out, so their completion times and their way back stay
  // untouched.
  const open = subtasksOf(transaction, task).filter(({ stateId }) => !isClosed(settings, stateId))
  return [task, ...open]
}

/** Nothing begins or ends before what it waits for, unless that is closed along with it. */
function checkBlockers(transaction: Transaction, tasks: TaskResource[], state: TaskState): void {
  // Moving back to a waiting state or canceling is possible whatever the blockers.
  if (state.category !== 'in-progress' && state.category !== 'done') return
  const changed = new Set(tasks.map(({ id }) => id))
  const targets = tasks
    .flatMap(({ dependencies }) => dependencies)
    .filter(({ mode, targetId }) => mode === 'enforced' && !changed.has(targetId))
  for (const { targetId } of targets) {
    const blocker = transaction.find(targetId)
    // A blocker that is deleted, or isn't a task, holds nothing up.
    if (blocker?.kind !== 'task' || !transaction.isLive(blocker)) continue
    // The blocker may lie in another Desk, so its state is read with the settings of its own Desk.
    if (isClosed(settingsOf(transaction, blocker.workId).settings, blocker.stateId)) continue
    // Someone who may not view the blocker learns that there is one, but not its title.
    const isHidden = !transaction.access.allows(blocker, 'viewer')
    throw invalid(
      isHidden
        ? 'Another task has to be finished first.'
        : `“${blocker.title}” has to be finished first.`,
    )
  }
}

/** Once an operation is through, nothing open may lie below a closed task. */
export function checkOpenSubtasks(transaction: Transaction): void {
  const touched = transaction.touched('task')
  const settings = new Map<string, TaskSettings>()
  const isOpen = ({ workId, stateId }: TaskResource) => {
    // Kept for each Desk, so that many tasks of one Desk resolve its settings once.
    const known = settings.get(workId) ?? settingsOf(transaction, workId).settings
    settings.set(workId, known)
    return !isClosed(known, stateId)
  }
  // Only touched tasks can have become closed in this operation. Their subtasks have to be looked
  // up, though, since an open one may not have been touched itself.
  const closed = new Map(touched.filter((task) => !isOpen(task)).map((task) => [task.id, task]))
  const parentOf = ({ parentId }: ItemNode) => closed.get(parentId ?? '')
  // The plus has SQLite look among the subtasks of these, and not among all tasks.
  const subtasks = transaction
    .select(
      `+kind = 'task' AND parentId IN (SELECT value FROM json_each(?)) AND deletedAt IS NULL`,
      [JSON.stringify([...closed.keys()])],
      (node) =>
        node.kind === 'task' && node.deletedAt === undefined && parentOf(node) !== undefined,
    )
    .map((node) => transaction.resourceOf(node))
  // Covers a parent that was closed over an open subtask.
  for (const subtask of subtasks) {
    if (subtask.kind !== 'task' || !isOpen(subtask)) continue
    throw invalid(`Finish the subtasks of “${parentOf(subtask)?.title}” first.`)
  }
  // Covers the other direction: a subtask that was reopened, added or moved below a closed parent
  // which the operation didn't touch, so the search above misses it.
  for (const task of touched.filter(isOpen)) {
    const parent = task.parentId === null ? undefined : transaction.find(task.parentId)
    if (parent?.kind !== 'task' || isOpen(parent)) continue
    throw invalid(`Reopen “${parent.title}” first.`)
  }
}
