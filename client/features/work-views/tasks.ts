/** What lists and boards need to know of a task. */
import type { TaskItem } from '@zarvo/content-domain/answers'
import type { TaskOccurrenceKey } from '@zarvo/contracts/daemon/content/task-dates'
import type { TaskCategory } from '@zarvo/contracts/daemon/content/task-settings'
import type { TaskQuery, TaskSort } from '@zarvo/contracts/daemon/content/task-query'
import type { WorkViewTaskSort } from '@zarvo/contracts/daemon/content/work-views'
import { DAY } from '@zarvo/basics/time'
import { formatDay } from '@zarvo/ui/format'
import type { LocaleInput } from '@zarvo/ui/messages'

export const CATEGORY_ICONS: Record<TaskCategory, string> = {
  backlog: 'circle-dashed',
  todo: 'circle',
  'in-progress': 'circle-half',
  done: 'circle-check',
  canceled: 'circle-x',
}

/** The due date as it is written in the task, wherever the reader is. */
export function taskDue(
  { deadline, start }: Pick<TaskItem, 'deadline' | 'start'>,
  locale: LocaleInput,
): string | undefined {
  const due = deadline ?? start
  if (!due) return undefined
  return formatDay(locale, 'date' in due ? due.date : due.dateTime.slice(0, 10))
}

/** The place in its series of a task that nobody has saved yet. */
export function projectedOccurrence({
  revision,
  occurrence,
}: Pick<TaskItem, 'revision' | 'occurrence'>): TaskOccurrenceKey | undefined {
  if (revision !== null || !occurrence) return undefined
  const { seriesId, segmentId, slot, templateId } = occurrence
  return { seriesId, segmentId, slot, templateId }
}

/** Repeating tasks show with the occurrences of the past year and the month to come. */
export function shownWindow(now = Date.now()): TaskQuery['window'] {
  const today = Math.floor(now / DAY) * DAY
  const at = (days: number) => new Date(today + days * DAY).toISOString()
  return { from: at(-365), to: at(30) }
}

/** What changed last comes first; everything else in its natural order. */
export function sortedBy(key: WorkViewTaskSort): TaskSort {
  return { key, direction: key === 'updated' || key === 'created' ? 'desc' : 'asc' }
}
