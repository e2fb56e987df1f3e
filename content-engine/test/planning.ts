/** A Desk to plan in: a personal store at a time of the test's choosing, with short ways to ask it. */

import { randomUUID } from 'node:crypto'
import type { CalendarItem, TaskItem, TaskPage } from '@zarvo/content-domain/answers'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import type { CalendarEvent } from '@zarvo/contracts/daemon/content/calendar'
import type { CalendarQuery } from '@zarvo/contracts/daemon/content/calendar-query'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { NewTask } from '@zarvo/contracts/daemon/content/task-commands'
import type { FixedSchedule } from '@zarvo/contracts/daemon/content/task-dates'
import type { TaskQuery } from '@zarvo/contracts/daemon/content/task-query'
import type { TaskCategory } from '@zarvo/contracts/daemon/content/task-settings'
import { createStore } from '../index.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

const viewer = {}

/** The id of the built-in state of a category, in personal Desks or those of a teamspace. */
export function state(category: TaskCategory, teamspaceId?: string): string {
  const workflow = defaultTaskSettings(taskDefaultsId(teamspaceId)).workflows[0]!
  return workflow.states.find((candidate) => candidate.category === category)?.id ?? ''
}

export function newTask(given: Partial<NewTask> = {}): NewTask {
  return {
    title: 'Task',
    description: contentDocument(),
    priority: 0,
    labels: [],
    assigneeId: null,
    fields: {},
    stateId: state('todo'),
    start: null,
    deadline: null,
    ...given,
  }
}

export function newEvent(given: Partial<CalendarEvent> = {}): CalendarEvent {
  return {
    title: 'Event',
    description: contentDocument(),
    location: '',
    color: null,
    start: { date: '2027-01-04' },
    end: { date: '2027-01-05' },
    tasks: [],
    ...given,
  }
}

export function fixed(dtstart: string, rrule: string): FixedSchedule {
  return { kind: 'fixed', dtstart, rrule, rdates: [], exdates: [] }
}

export function planning(start = '2027-01-04T12:00:00Z') {
  let now = new Date(start)
  const storeId = randomUUID()
  const store = createStore(
    ':memory:',
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory({ clock: () => now }),
  )
  const deskId = randomUUID()
  save(store, [{ type: 'create-work', id: deskId, title: 'Desk' }])

  const made = (command: ContentCommand): string => {
    save(store, [command])
    return command.id
  }
  // A window of dates is one of whole days here, wherever the test runs.
  const moment = (time: string) =>
    new Date(time.length === 10 ? `${time}T00:00` : time).toISOString()
  const window = (from: string, to: string) => ({ from: moment(from), to: moment(to) })
  return {
    store,
    storeId,
    deskId,
    /** Saves commands that a test takes for granted. */
    save: (...commands: ContentCommand[]) => save(store, commands),
    /** What a person is told when commands are refused. */
    refusal(...commands: ContentCommand[]): string {
      const outcome = store.apply(operationFor(store, commands), { viewer })
      return outcome.status === 'refused' ? outcome.error.message : 'saved'
    },
    wait(time: string) {
      now = new Date(time)
    },
    task: (given: Partial<NewTask> = {}, parentId: string = deskId) =>
      made({ type: 'create-task', id: randomUUID(), parentId, task: newTask(given) }),
    event: (given: Partial<CalendarEvent> = {}) =>
      made({
        type: 'create-calendar-event',
        id: randomUUID(),
        parentId: deskId,
        event: newEvent(given),
      }),
    tasks(from: string, to: string, given: Partial<TaskQuery> = {}): TaskPage {
      const query = { storeId, workIds: 'all' as const, window: window(from, to), ...given }
      return store.request({ method: 'tasks', query }, viewer)
    },
    events(from: string, to: string, given: Partial<CalendarQuery> = {}): CalendarItem[] {
      const query = { storeId, workIds: 'all' as const, window: window(from, to), ...given }
      return store.request({ method: 'calendar', query }, viewer).items
    },
  }
}

export type Planning = ReturnType<typeof planning>

/** How a test names a task or event: by its day, or by its time there. */
export function dates(items: readonly (TaskItem | CalendarItem)[]): string[] {
  return items.map((item) => {
    const date = 'deadline' in item ? item.deadline : item.start
    if (!date) return 'none'
    return 'date' in date ? date.date : date.dateTime
  })
}
