/*
 * Runs calendar commands against a new planning desk for each test and checks what a listing of
 * the calendar then shows. Most tests let one event repeat weekly and change, delete, reschedule
 * or stop it, telling saved occurrences from merely planned ones by their id, revision and key.
 * The rest cover ends in other time zones and events that belong to a provider's calendar.
 * Refusals are compared as messages, with the word saved standing for success.
 */
import { randomUUID } from 'node:crypto'
import type { CalendarItem } from '@zarvo/content-domain/answers'
import type { CalendarSpan } from '@zarvo/contracts/daemon/content/calendar'
import type { CalendarExternalLink } from '@zarvo/contracts/daemon/content/calendar-external'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { beforeEach, describe, expect, test } from 'vitest'
import { dates, fixed, newEvent, planning, type Planning } from '../test/planning.ts'
import { save } from '../testing.ts'

let desk: Planning
beforeEach(() => {
  desk = planning()
})

const timeZone = 'America/New_York'
/**
 * Both ends are local times in New York unless a test builds its own span.
 */
const from = (start: string, end: string): CalendarSpan => ({
  start: { dateTime: start, timeZone },
  end: { dateTime: end, timeZone },
})

/** Makes a lesson of three quarters of an hour repeat, and answers the ids of both. */
function repeat(dtstart: string, rrule: string) {
  // The end is made by swapping the last two digits, 09:00 becoming 09:45, so dtstart has to end
  // in 00.
  const sourceId = desk.event({ title: 'Lesson', ...from(dtstart, dtstart.replace(/00$/, '45')) })
  const id = randomUUID()
  const recurrence = { timing: 'timed', timeZone } as const
  const schedule = fixed(dtstart, rrule)
  desk.save({ type: 'create-calendar-series', id, sourceId, recurrence, schedule })
  return { id, sourceId }
}

/**
 * A weekly rule from 4 January yields four events in this range: the 4th, 11th, 18th and 25th.
 */
const month = () => desk.events('2027-01-01', '2027-02-01')

function keyOf({ occurrence }: CalendarItem) {
  if (!occurrence) throw new Error('This event repeats.')
  return occurrence
}

test('an event ends when it really does, whatever the clocks on both ends show', () => {
  // Starts at 10:00 in Tokyo, which is 01:00 UTC on 4 January. An end at 09:00 in New York is
  // 14:00 UTC, thirteen hours later, though its clock shows less. An end at 19:00 on the 3rd is
  // 00:00 UTC, an hour too early.
  const flight = (end: string) => ({
    start: { dateTime: '2027-01-04T10:00', timeZone: 'Asia/Tokyo' },
    end: { dateTime: end, timeZone },
  })
  const create = (span: CalendarSpan): ContentCommand => ({
    type: 'create-calendar-event',
    id: randomUUID(),
    parentId: desk.deskId,
    event: newEvent(span),
  })
  expect(desk.refusal(create(flight('2027-01-04T09:00')))).toBe('saved')
  expect(desk.refusal(create(flight('2027-01-03T19:00')))).toBe(
    'An event must end after it starts.',
  )
})

describe('a repeating event', () => {
  test('is changed or deleted once, and keeps the id it was listed with', () => {
    repeat('2027-01-04T09:00', 'FREQ=WEEKLY')
    const before = month()
    expect(dates(before)).toEqual(
      [4, 11, 18, 25].map((day) => `2027-01-${`0${day}`.slice(-2)}T09:00`),
    )
    const [second, third] = [before[1]!, before[2]!]
    // The second event was merely planned until now. This saves it under the id it was listed
    // with, on the 12th instead of the 11th.
    desk.save({
      type: 'update-calendar-event',
      id: second.id,
      occurrence: keyOf(second),
      changes: from('2027-01-12T10:00', '2027-01-12T11:00'),
    })
    // Nothing is saved for the third event, so deleting it just marks its slot as removed in the
    // series.
    desk.save({ type: 'delete-calendar-event', id: third.id, occurrence: keyOf(third) })
    const after = month()
    expect(dates(after)).toEqual(['2027-01-04T09:00', '2027-01-12T10:00', '2027-01-25T09:00'])
    expect(after[1]).toMatchObject({ id: second.id, revision: 1 })
    // The saved event is found by its id in a range that holds its new day.
    expect(desk.events('2027-01-10', '2027-01-14', { ids: [second.id] })).toHaveLength(1)
    const [last] = desk.events('2027-01-20', '2027-02-01', { ids: [after[2]!.id] })
    // A revision of null shows that the last event is still planned and was not saved by the
    // changes to its neighbours.
    expect(last).toMatchObject({ id: after[2]!.id, revision: null, title: 'Lesson' })
  })

  test('begins and ends at its hours, also on the nights when the clocks change', () => {
    // In New York the clocks go forward on 14 March 2027. The first night therefore lasts seven
    // hours and the second eight, yet both have to end at 06:00.
    const night = (day: number) => from(`2027-03-${day}T22:00`, `2027-03-${day + 1}T06:00`)
    const sourceId = desk.event(night(13))
    const recurrence = { timing: 'timed', timeZone } as const
    const schedule = fixed('2027-03-13T22:00', 'FREQ=DAILY;COUNT=2')
    const id = randomUUID()
    desk.save({ type: 'create-calendar-series', id, sourceId, recurrence, schedule })
    expect(desk.events('2027-03-01', '2027-04-01')).toMatchObject([night(13), night(14)])
  })

  test('takes other times without leaving any of the old ones', () => {
    const { id, sourceId } = repeat('2027-01-04T09:00', 'FREQ=WEEKLY')
    const schedule = fixed('2027-01-05T08:00', 'FREQ=WEEKLY')
    // The length drops from 45 to 30 minutes, so the events have to end at 08:30 and not at 08:45.
    const changes = { title: 'Early lesson', duration: { amount: 30, unit: 'minutes' } } as const
    desk.save({ type: 'edit-calendar-series', id, scope: 'all', schedule, changes })
    const [first, ...others] = month()
    // The source event is saved under its own id. It still had the times of the plan, so it moves
    // along to the new first slot and takes the new title.
    expect(first).toMatchObject({
      id: sourceId,
      title: 'Early lesson',
      ...from('2027-01-05T08:00', '2027-01-05T08:30'),
    })
    expect(dates(others)).toEqual(['2027-01-12T08:00', '2027-01-19T08:00', '2027-01-26T08:00'])
  })

  test('ends from one on, or as a whole, but for what somebody made of single ones', () => {
    const { id } = repeat('2027-01-04T09:00', 'FREQ=WEEKLY')
    const events = month()
    const [second, third, fourth] = [events[1]!, events[2]!, events[3]!]
    const changes = { location: 'Library' }
    const change = { type: 'update-calendar-event', changes } as const
    // A place of its own sets the second and the fourth event apart from the template.
    desk.save({ ...change, id: second.id, occurrence: keyOf(second) })
    desk.save({ ...change, id: fourth.id, occurrence: keyOf(fourth) })
    desk.save({ type: 'stop-calendar-series', id, from: keyOf(third).slot })
    // Stopping at the 18th takes the third event away, while the fourth stays although it lies
    // later, because of its place. The first and second come before the stop.
    expect(dates(month())).toEqual(['2027-01-04T09:00', '2027-01-11T09:00', '2027-01-25T09:00'])
    desk.save({ type: 'delete-calendar-series', id })
    // The first event is saved too, but says nothing beyond the template, so it goes with the
    // series. The two with a place remain as single events without a key.
    expect(month().map((event) => [event.id, event.occurrence])).toEqual([
      [second.id, undefined],
      [fourth.id, undefined],
    ])
  })
})

test('only the sync writer changes what belongs to a calendar that the person may only view', () => {
  const id = desk.event()
  const copy: CalendarExternalLink = {
    provider: 'google',
    account: 'ana',
    calendarId: 'holidays',
    remoteId: '1',
    uid: '1',
    access: 'view',
  }
  const sync = { viewer: {}, sync: true }
  // The link is written with the sync flag, after which the person has no more than view access to
  // the copy.
  save(desk.store, [{ type: 'set-calendar-external', id, external: [copy] }], sync)
  const rename: ContentCommand = {
    type: 'update-calendar-event',
    id,
    changes: { title: 'Holiday' },
  }
  // Both ways to change the title are tried, since they are separate commands, and so is deletion.
  for (const command of [
    rename,
    { type: 'rename', id, title: 'Holiday' } as const,
    { type: 'delete-calendar-event', id } as const,
  ]) {
    expect(desk.refusal(command)).not.toBe('saved')
  }
  // A colour may still be set by the person, and it survives the title that the sync writer saves
  // next.
  desk.save({ type: 'update-calendar-event', id, changes: { color: 'teal' } })
  save(desk.store, [rename], sync)
  expect(month()).toMatchObject([{ title: 'Holiday', color: 'teal', external: [copy] }])
})
