/** Which lane of a board a task may enter, and what becomes of it there. */
import type { TaskItem } from '@zarvo/content-domain/answers'
import { taskClosed } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { TaskCategory, TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import { projectedOccurrence } from './tasks.ts'

export const hasOpenSubtasks = ({ subtasks }: TaskItem) =>
  subtasks !== undefined && subtasks.done < subtasks.total

/** An occurrence that brought the next one about, or was skipped, opens again only as it was. */
function reopensByUndo(task: TaskItem, category: TaskCategory): boolean {
  const isReopening = taskClosed(task.category) && !taskClosed(category)
  return isReopening && Boolean(task.occurrence?.successorId ?? task.skippedAt)
}

/** The state that a task takes in a lane: the first of its own workflow. */
function stateIn(
  { workflows, defaultWorkflowId }: TaskSettings,
  { stateId }: TaskItem,
  category: TaskCategory,
): string | undefined {
  const workflow =
    workflows.find(({ states }) => states.some(({ id }) => id === stateId)) ??
    workflows.find(({ id }) => id === defaultWorkflowId)
  return workflow?.states.find((state) => state.category === category && !state.retired)?.id
}

export function mayEnter(
  task: TaskItem,
  category: TaskCategory,
  settings: TaskSettings | undefined,
): boolean {
  if (task.category === category || reopensByUndo(task, category)) return true
  if (!settings || !stateIn(settings, task, category)) return false
  const isBlocked = task.blockers.some(({ mode, satisfied }) => mode === 'enforced' && !satisfied)
  if (isBlocked && (category === 'in-progress' || category === 'done')) return false
  return category !== 'done' || !hasOpenSubtasks(task)
}

/** The command that moves a task to a lane, with the state that it has there. */
export function laneMove(
  task: TaskItem,
  category: TaskCategory,
  settings: TaskSettings | undefined,
  cascade: boolean,
): { command: ContentCommand; stateId?: string } | undefined {
  const { id } = task
  if (reopensByUndo(task, category)) return { command: { type: 'undo-task-completion', id } }
  const stateId = settings && stateIn(settings, task, category)
  if (!stateId) return undefined
  const occurrence = projectedOccurrence(task)
  return {
    stateId,
    command: {
      type: 'set-task-state',
      id,
      ...(occurrence && { occurrence }),
      stateId,
      ...(cascade && { cascade }),
    },
  }
}
