/** Between the template of a task series and the tasks of one occurrence. */

import type {
  TaskResource,
  TaskSeriesResource,
  TaskSeriesSegment,
} from '@zarvo/content-domain/resources'
import type {
  NewTask,
  TaskDependency,
  TaskTemplateNode,
} from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskOccurrenceKey } from '@zarvo/contracts/daemon/content/task-dates'
import { dateAt, offsetTo } from './offsets.ts'
import type { SeriesClock } from './slots.ts'

/** A task as its template gives it for one occurrence. */
export interface TemplateTask extends NewTask {
  id: string
  parentId: string
  dependencies: TaskDependency[]
  occurrence: TaskOccurrenceKey
}

/** The node of the repeating task itself; it is the same in every segment. */
export function mainNodeOf({ segments }: TaskSeriesResource): string | undefined {
  return segments[0]?.nodes[0]?.id
}

/** The tasks of the occurrence at a slot, each after its parent; `idOf` names them by their nodes. */
export function tasksAt(
  series: TaskSeriesResource,
  segment: TaskSeriesSegment,
  slot: string,
  idOf: (templateId: string) => string,
): TemplateTask[] {
  const { recurrence } = series
  return segment.nodes.map(({ id: templateId, parentId, dependencies, ...content }) => ({
    ...content,
    id: idOf(templateId),
    parentId: parentId === null ? (series.parentId ?? series.workId) : idOf(parentId),
    start: content.start && dateAt(slot, content.start, recurrence),
    deadline: content.deadline && dateAt(slot, content.deadline, recurrence),
    dependencies: dependencies.map((link) => ({ ...link, targetId: idOf(link.targetId) })),
    occurrence: { seriesId: series.id, segmentId: segment.id, slot, templateId },
  }))
}

/**
 * A template of a task and its subtasks, the task first. Their dates become offsets from `origin`, a
 * local time of the series; links to other tasks are theirs alone and stay out.
 */
export function templateOf(
  tasks: readonly TaskResource[],
  origin: string,
  clock: SeriesClock,
  startingState: (stateId: string) => string,
): TaskTemplateNode[] {
  const ids = new Set(tasks.map(({ id }) => id))
  return tasks.map((task, index) => ({
    id: task.id,
    parentId: index === 0 ? null : task.parentId,
    title: task.title,
    ...(task.titleMentions && { titleMentions: task.titleMentions }),
    description: task.description,
    priority: task.priority,
    labels: task.labels,
    assigneeId: task.assigneeId,
    fields: task.fields,
    stateId: startingState(task.stateId),
    start: task.start && offsetTo(task.start, origin, clock),
    deadline: task.deadline && offsetTo(task.deadline, origin, clock),
    dependencies: task.dependencies.filter(({ targetId }) => ids.has(targetId)),
  }))
}
