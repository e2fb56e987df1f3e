/*
 * Checks which tasks and events count as today's, their order and the time shown beside them, all
 * against a fixed noon. Tasks and events go through the choosing function first and its rows then
 * through the formatting one, as one chain. The last test covers the window in which events are
 * looked for, over a year of days.
 */
import type { CalendarItem, TaskItem } from '@zarvo/content-domain/answers'
import { DAY } from '@zarvo/basics/time'
import { describe, expect, test } from 'vitest'
import { english } from './messages/en-US.ts'
import {
  eventsForToday,
  eventTime,
  localDay,
  taskDue,
  tasksForToday,
  todayWindows,
} from './today.ts'

/**
 * The device's own zone is used, so a written 15:00 reads as 3:00 PM wherever the tests run.
 */
const timeZone = Intl.DateTimeFormat().resolvedOptions().timeZone
const at = (dateTime: string) => ({ dateTime, timeZone })
/**
 * A date and time without an offset is read as local time, so this is noon on the device.
 */
const now = new Date('2027-03-10T12:00').getTime()

describe('tasks for today', () => {
  const task = (title: string, given: Partial<TaskItem>) =>
    ({ title, overdue: false, ...given }) as TaskItem
  // Joins the title and the due text, so one list of strings proves the choice, the order and the
  // wording together.
  const shown = (...items: TaskItem[]) =>
    tasksForToday(items, localDay(now), 'en-US').map((row) => {
      const due = taskDue(row, now, 'en-US')
      return due ? `${row.item.title} ${due}` : row.item.title
    })

  test('are those due or planned by now, overdue ones first', () => {
    // The deadline outranks the start, so 'tomorrow' is left out although it was planned for the
    // 9th. 'passed' is due today but flagged as overdue, so it stands with the overdue ones, after
    // those of earlier days. 'afternoon' and 'whole day' share a day and are sorted by title.
    expect(
      shown(
        task('tomorrow', { deadline: { date: '2027-03-11' }, start: { date: '2027-03-09' } }),
        task('some time', {}),
        task('whole day', { deadline: { date: '2027-03-10' } }),
        task('afternoon', { start: at('2027-03-10T15:00') }),
        task('passed', { deadline: at('2027-03-10T08:00'), overdue: true }),
        task('b', { deadline: { date: '2027-03-08' } }),
        task('a', { deadline: { date: '2027-03-08' } }),
        task('old', { deadline: { date: '2026-12-31' } }),
      ),
    ).toEqual([
      'old Dec 31, 2026',
      'a Mar 8',
      'b Mar 8',
      'passed Mar 10',
      'afternoon 3:00 PM',
      'whole day',
    ])
  })
})

test('events of the whole day come first, then by their beginning', () => {
  const event = (title: string, start: CalendarItem['start'], end = start) =>
    ({ title, start, end }) as CalendarItem
  // The input is deliberately out of order. 'fair' has only a date, which sorts as 0 and so
  // precedes any clock time.
  const events = [
    event('late', at('2027-03-10T09:00'), at('2027-03-10T10:30')),
    event('early', at('2027-03-10T08:30'), at('2027-03-10T09:00')),
    event('fair', { date: '2027-03-10' }),
  ]
  expect(eventsForToday(events, 'en-US').map((item) => eventTime(item, english, 'en-US'))).toEqual([
    'All day',
    '8:30 AM–9:00 AM',
    '9:00 AM–10:30 AM',
  ])
})

test('a day reaches from midnight to midnight, however long it is', () => {
  for (let day = 0; day < 365; day++) {
    const { events } = todayWindows(now + day * DAY)
    const [from, to] = [new Date(events.from), new Date(events.to)]
    expect([from.getHours(), to.getHours()]).toEqual([0, 0])
    // The day on which clocks go back has 25 hours, hence the extra hour of 3,600,000
    // milliseconds.
    expect(to.getTime() - from.getTime()).toBeLessThanOrEqual(DAY + 3_600_000)
  }
})
