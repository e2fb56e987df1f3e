/** Tasks and subtasks: making, changing, linking, moving and deleting them. */

import type { ContentResource } from '@zarvo/content-domain/resources'
import type { TaskDates } from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskContent } from '@zarvo/contracts/daemon/content/task-settings'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import { checkState } from '../tasks/definitions.ts'
import { categoryOf } from '../tasks/settings.ts'
import { change } from './changes.ts'
import { mapTask, settingsOf, tasksIn } from './desk-tasks.ts'
import { deskFor, putInto, putUnder, removeWhole } from './places.ts'
import { checkContent, checkCycle } from './task-content.ts'
import { deletePlanned, forgetOccurrence, saveOccurrence, taskToEdit } from './task-occurrences.ts'

export const taskCommands: CommandHandlers<
  | 'create-task'
  | 'update-task'
  | 'set-task-dependencies'
  | 'materialize-task'
  | 'delete-task'
  | 'move-task'
> = {
  'create-task'(transaction, { id, parentId, task }) {
    // The parent is either a task or something that leads to a Desk, so its kind is looked up
    // first to choose how to load it.
    const isSubtask = transaction.peek(parentId)?.node.kind === 'task'
    const parent = isSubtask ? transaction.item(parentId, 'task') : deskFor(transaction, parentId)
    transaction.require(parent, 'editor')
    const { workId, policyId } = parent
    // Settings come from the Desk even for a subtask, as its parent task carries the same
    // `workId`.
    const { settings } = settingsOf(transaction, workId)
    checkState(settings, task.stateId)
    checkContent(transaction, settings, task)
    const { title, titleMentions, ...content } = task
    // `dependencies` comes after the spread content, so a new task starts without links; they are
    // set by a command of their own. `completedAt` is written only for a state in the category
    // done, so a task created as canceled gets none.
    transaction.create<'task'>({
      id,
      kind: 'task',
      workId,
      parentId,
      policyId,
      policySource: 'parent',
      ...storedTitle(title, titleMentions),
      ...content,
      dependencies: [],
      ...(categoryOf(settings, task.stateId) === 'done' && { completedAt: transaction.at }),
    })
  },

  'update-task'(transaction, { id, occurrence, changes }) {
    const task = taskToEdit(transaction, id, occurrence)
    // The task is passed along as well, which creation can't do as there is none yet.
    checkContent(transaction, settingsOf(transaction, task.workId).settings, changes, task)
    change<TaskContent & TaskDates>(task, changes)
  },

  'set-task-dependencies'(transaction, { id, occurrence, dependencies }) {
    const task = taskToEdit(transaction, id, occurrence)
    // Has to be read before the list is replaced below, or every target would count as known.
    const known = new Set(task.dependencies.map(({ targetId }) => targetId))
    for (const { targetId } of dependencies) {
      // Links to what is gone by now may stay; new ones need something to wait for.
      if (!known.has(targetId)) transaction.item(targetId, 'task')
    }
    task.dependencies = dependencies
    // The new list is already on the task, so the search follows the links as they would be saved.
    // An id that finds no task has no dependencies and ends its path.
    checkCycle(task.id, (taskId) => {
      const waiting = transaction.find(taskId)
      return waiting?.kind === 'task' ? waiting.dependencies : []
    })
  },

  'materialize-task'(transaction, { id, occurrence }) {
    saveOccurrence(transaction, id, occurrence)
  },

  'delete-task'(transaction, { id, occurrence }) {
    // A planned occurrence that could be deleted as such needs nothing more. Otherwise the task is
    // loaded for editing and removed with what lies below it.
    if (occurrence && deletePlanned(transaction, id, occurrence)) return
    const task = taskToEdit(transaction, id, occurrence)
    removeWhole(transaction, task)
    if (task.occurrence) forgetOccurrence(transaction, task.occurrence)
  },

  'move-task'(transaction, { id, workId }) {
    const task = transaction.edit(id, 'task')
    const work = deskFor(transaction, workId)
    // Subtasks that are already deleted stay out of the move: they are neither unlinked nor
    // mapped.
    const below = transaction.below(id, ({ deletedAt }) => deletedAt === undefined)
    const moved = [task, ...below.map((node) => transaction.resourceOf(node))]
    const repeats = (item: ContentResource) =>
      item.kind === 'task-series' || (item.kind === 'task' && item.occurrence !== undefined)
    // One repeating task anywhere in the branch refuses the whole move, before anything has
    // changed.
    if (moved.some(repeats)) throw invalid('Repeating tasks can’t move to another Desk yet.')
    // The old Desk and its settings are kept before `putInto` gives the task its new place, since
    // unlinking and mapping need both.
    const former = { workId: task.workId, settings: settingsOf(transaction, task.workId).settings }
    unlink(transaction, former.workId, new Set(moved.map((item) => item.id)))
    putInto(transaction, task, work)
    // Access taken from the parent has to follow the new Desk. A task with a policy of its own
    // keeps it.
    if (task.policySource === 'parent') putUnder(transaction, task, work.policyId, 'parent')
    const { settings } = settingsOf(transaction, workId)
    // Each state and field is carried over from the old settings to the new ones, subtasks
    // included.
    for (const item of moved) {
      if (item.kind === 'task') mapTask(transaction, item, former.settings, settings)
    }
  },
}

/** Parts the tasks that leave a Desk from those that stay: neither waits for the other any more. */
function unlink(transaction: Transaction, workId: string, leaving: ReadonlySet<string>): void {
  const tasks = tasksIn(transaction, [workId]).filter((item) => item.kind === 'task')
  const here = new Set(tasks.map(({ id }) => id))
  for (const task of tasks) {
    // A link stays when both ends leave or both stay. If A and B leave while C and D stay, A to B
    // and C to D are kept, and A to C and C to A are dropped. Targets that aren't among this
    // Desk's tasks are left alone.
    const kept = task.dependencies.filter(
      ({ targetId }) => !here.has(targetId) || leaving.has(targetId) === leaving.has(task.id),
    )
    // Tasks that lose no link are passed over, so the move touches only those that really change.
    if (kept.length === task.dependencies.length) continue
    transaction.follow(task)
    task.dependencies = kept
  }
}
