/** Which tasks and events are for today, by this device's calendar, and in what order. */
import { DAY } from '@zarvo/basics/time'
import type { CalendarItem, TaskItem } from '@zarvo/content-domain/answers'
import { momentOf } from '@zarvo/content-domain/moments'
import type { TaskDate, TimedDate } from '@zarvo/contracts/daemon/content/task-dates'
import { compareText, formatDate, formatDay } from '@zarvo/ui/format'
import type { LocaleInput } from '@zarvo/ui/messages'
import type { english } from './messages/en-US.ts'

/** What is overdue for longer is looked for where it lies. */
const OVERDUE_DAYS = 365

interface Window {
  from: string
  to: string
}

export interface TodayWindows {
  today: string
  tasks: Window
  events: Window
}

export interface TodayTask {
  item: TaskItem
  /** The day that it is due, or planned. */
  day: string
  overdue: boolean
}

export function localDay(time: number): string {
  const date = new Date(time)
  const part = (value: number, length = 2) => String(value).padStart(length, '0')
  return `${part(date.getFullYear(), 4)}-${part(date.getMonth() + 1)}-${part(date.getDate())}`
}

const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0)

const dayOf = (value: TaskDate) => ('date' in value ? value.date : localDay(momentOf(value)))

/** They stay the same from midnight to midnight, and so do the answers that are kept for them. */
export function todayWindows(now: number): TodayWindows {
  const start = startOfDay(now)
  // A day may have 23 or 25 hours.
  const to = new Date(startOfDay(start + DAY * 1.5)).toISOString()
  return {
    today: localDay(now),
    tasks: { from: new Date(start - OVERDUE_DAYS * DAY).toISOString(), to },
    events: { from: new Date(start).toISOString(), to },
  }
}

/** What is overdue comes first, then by day. */
export function tasksForToday(
  items: readonly TaskItem[],
  today: string,
  locale: LocaleInput,
): TodayTask[] {
  return items
    .flatMap((item): TodayTask[] => {
      const date = item.deadline ?? item.start
      const day = date && dayOf(date)
      return day && day <= today ? [{ item, day, overdue: item.overdue || day < today }] : []
    })
    .toSorted(
      (a, b) =>
        Number(b.overdue) - Number(a.overdue) ||
        a.day.localeCompare(b.day) ||
        compareText(locale, a.item.title, b.item.title),
    )
}

/** What takes the whole day comes first, then by its beginning. */
export function eventsForToday(
  items: readonly CalendarItem[],
  locale: LocaleInput,
): CalendarItem[] {
  const begins = ({ start }: CalendarItem) => ('date' in start ? 0 : momentOf(start))
  return items.toSorted((a, b) => begins(a) - begins(b) || compareText(locale, a.title, b.title))
}

/** By this device's clock. */
const clock = (locale: LocaleInput, time: TimedDate) =>
  formatDate(locale, new Date(momentOf(time)), { hour: 'numeric', minute: '2-digit' })

/** An overdue task says since when, another one its time if it has one. */
export function taskDue(
  { item, day, overdue }: TodayTask,
  now: number,
  locale: LocaleInput,
): string | undefined {
  if (overdue) return formatDay(locale, day, now)
  const date = item.deadline ?? item.start
  return date && 'dateTime' in date ? clock(locale, date) : undefined
}

export function eventTime(
  { start, end }: Pick<CalendarItem, 'start' | 'end'>,
  texts: Pick<typeof english, 'allDay'>,
  locale: LocaleInput,
): string {
  if ('date' in start) return texts.allDay
  return `${clock(locale, start)}–${'dateTime' in end ? clock(locale, end) : ''}`
}
