/*
 * Pins the checks of dates, offsets, occurrence keys and schedules, including the syntax of
 * recurrence rules. Schedule cases spread a valid `fixed` or `completion` object and replace one
 * part, so the sentence that comes back belongs to that part. Rules run through `repeat`, which
 * supplies a start date fitting the timing. Validators that accept a value are expected to return
 * the same object.
 */
import { describe, expect, it } from 'vitest'
import {
  offset,
  parseTaskDate,
  parseTaskOccurrenceKey,
  type SeriesTiming,
  validateTaskRecurrence,
  validateTaskSchedule,
  validTaskDate,
} from './task-dates.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * The dates are all alike because only the length matters: 129 is one more than a schedule's list
 * may hold, and the length is checked before the entries.
 */
const dates = (count: number) => Array.from({ length: count }, () => '2025-01-01')

describe('task dates', () => {
  it('knows the days of the calendar and the times of a day', () => {
    // The years 0001 and 0099 matter because JavaScript's Date constructor moves numeric years
    // from 0 to 99 into the 1900s; the check must take them as written.
    const valid = ['2024-02-29', '0001-01-01', '0099-12-31', '2024-05-01T12:00:59']
    // 1900 divides by 100 but not by 400, so it has no 29 February. Month 13 falls outside the
    // table of month lengths and gets 0 days. A trailing Z is refused because the zone has its own
    // field.
    const invalid = [
      '2023-02-29',
      '1900-02-29',
      '2024-13-01',
      '2024-04-31',
      '0000-01-01',
      '2024-05-01T24:00',
      '2024-05-01T12:00:60',
      '2024-05-01T12:00Z',
    ]
    expect(valid.filter(validTaskDate)).toEqual(valid)
    expect(invalid.filter(validTaskDate)).toEqual([])
  })

  // The presence of `date` selects the all-day form, so a `timeZone` beside it is an unsupported
  // field. The zone `+01:00` must fail on every platform, even where Intl would take it.
  it.each([
    [null, 'Choose a valid task date.'],
    [{ date: '2025-1-1' }, 'Choose a valid all-day date.'],
    [{ date: '2025-01-01', timeZone: 'UTC' }, 'Unsupported or missing task fields.'],
    [{ dateTime: '2025-01-01T10:00' }, 'Unsupported or missing task fields.'],
    [
      { dateTime: '2025-01-01T10:00', timeZone: 'Mars/Base' },
      'Choose a valid date, time and time zone.',
    ],
    [
      { dateTime: '2025-01-01T10:00', timeZone: '+01:00' },
      'Choose a valid date, time and time zone.',
    ],
  ])('refuses %j', (date, sentence) => {
    expect(() => parseTaskDate(date)).toThrow(new Error(sentence))
  })

  it('lets only signed offsets stay or go back', () => {
    expect(offset({ amount: 0, unit: 'days' })).toEqual({ amount: 0, unit: 'days' })
    // The first entry is the one accepted above: zero passes while signed, but without a sign the
    // lowest amount is 1. The second lies one above the upper bound of 1,000,000.
    for (const refused of [
      { amount: 0, unit: 'days' },
      { amount: 1_000_001, unit: 'minutes' },
      { amount: 1.5, unit: 'days' },
      { amount: 1, unit: 'decades' },
    ]) {
      expect(() => offset(refused, false)).toThrow(new Error('Choose a valid task offset.'))
    }
  })

  it('names one occurrence', () => {
    const key = { seriesId: id, segmentId: 's', slot: '2025-01-01', templateId: 't' }
    expect(parseTaskOccurrenceKey(key)).toBe(key)
    // A slot holds at most 40 characters, so 41 is the shortest that is too long.
    expect(() => parseTaskOccurrenceKey({ ...key, slot: 'a'.repeat(41) })).toThrow(
      new Error('Task text must contain 1–40 characters.'),
    )
  })
})

describe('schedules', () => {
  const fixed = {
    kind: 'fixed',
    dtstart: '2025-01-01',
    rrule: 'FREQ=DAILY',
    rdates: [],
    exdates: [],
  }
  // Repeats by hours, which makes it valid for a timed series and refused for an all-day one.
  const completion = {
    kind: 'completion',
    every: { amount: 12, unit: 'hours' },
    until: '2025-12-31',
    count: 5,
    invalidDate: 'previous',
  }

  it('accepts fixed and completion-relative ones', () => {
    expect(validateTaskSchedule(fixed, 'all-day')).toBe(fixed)
    expect(validateTaskSchedule(completion, 'timed')).toBe(completion)
    const recurrence = { timing: 'timed', timeZone: 'Europe/Lisbon', anchor: 'deadline' }
    expect(validateTaskRecurrence(recurrence)).toBe(recurrence)
  })

  // `until` takes a plain date even when the series is timed, so adding a time to it is refused,
  // while a timed `dtstart` without a time fails.
  it.each<[SeriesTiming, unknown, string]>([
    ['all-day', 'daily', 'Choose a schedule.'],
    ['all-day', {}, 'Choose fixed or completion-relative repetition.'],
    ['all-day', completion, 'All-day series repeat by days, weeks, months or years.'],
    ['timed', fixed, 'Choose a valid local date and time.'],
    ['all-day', { ...fixed, exdates: dates(129) }, 'A task list supports at most 128 entries.'],
    ['timed', { ...completion, until: '2025-12-31T10:00' }, 'Choose a valid date.'],
    ['timed', { ...completion, count: 0 }, 'Choose a positive occurrence count.'],
    [
      'timed',
      { ...completion, invalidDate: 'skip' },
      'Choose the previous or next valid date for missing days.',
    ],
  ])('refuses, %s, %j', (timing, schedule, sentence) => {
    expect(() => validateTaskSchedule(schedule, timing)).toThrow(new Error(sentence))
  })

  // The start date follows the timing; otherwise it would be refused before the rule was looked
  // at.
  const repeat = (rrule: string, timing: SeriesTiming) =>
    validateTaskSchedule(
      { ...fixed, rrule, dtstart: timing === 'timed' ? '2025-01-01T10:00' : '2025-01-01' },
      timing,
    )

  // These pass by not throwing. Weekday `ZZ` and month 13 in `UNTIL` have the right form but no
  // meaning, and judging meaning is not the validator's part.
  it('leaves what a rule selects to the recurrence engine', () => {
    repeat('FREQ=MONTHLY;BYMONTHDAY=31;BYDAY=ZZ', 'all-day')
    repeat('FREQ=YEARLY;RSCALE=HEBREW;SKIP=FORWARD;UNTIL=20251399', 'all-day')
    repeat('FREQ=HOURLY;INTERVAL=999999;UNTIL=20251231T000000Z', 'timed')
  })

  // A trailing semicolon leaves an empty last part, which is reported as such. Of two `FREQ` parts
  // the second is named. The form of `UNTIL` follows the timing, so each form is tried against the
  // opposite one.
  it.each<[string, SeriesTiming, string]>([
    ['', 'timed', 'Task text must contain 1–1000 characters.'],
    ['FREQ=DAILY;', 'timed', 'Unsupported recurrence rule part: (empty).'],
    ['RRULE:FREQ=DAILY', 'timed', 'Unsupported recurrence rule part: RRULE:FREQ=DAILY.'],
    ['FREQ=DAILY;FREQ=WEEKLY', 'timed', 'Unsupported recurrence rule part: FREQ=WEEKLY.'],
    ['FREQ=DAILY=', 'timed', 'Unsupported recurrence rule part: FREQ=DAILY=.'],
    ['INTERVAL=2', 'timed', 'A recurrence rule needs a supported FREQ.'],
    ['FREQ=DAILY;COUNT=1;UNTIL=20250101', 'all-day', 'Use COUNT or UNTIL, not both.'],
    ['FREQ=YEARLY;SKIP=OMIT', 'timed', 'SKIP requires RSCALE.'],
    [
      'FREQ=YEARLY;RSCALE=ISLAMIC-CIVIL',
      'timed',
      'Choose a supported calendar: Gregorian, Chinese, Hebrew or Indian.',
    ],
    ['FREQ=YEARLY;RSCALE=HEBREW;SKIP=NEVER', 'timed', 'SKIP must be OMIT, BACKWARD or FORWARD.'],
    ['FREQ=DAILY;INTERVAL=01', 'timed', 'INTERVAL must be a positive integer.'],
    ['FREQ=DAILY;COUNT=1000000', 'timed', 'COUNT must be a positive integer.'],
    ['FREQ=DAILY;UNTIL=20250101', 'timed', 'A timed UNTIL is a UTC date-time (YYYYMMDDTHHMMSSZ).'],
    ['FREQ=DAILY;UNTIL=20250101T000000Z', 'all-day', 'An all-day UNTIL is a date (YYYYMMDD).'],
    ['FREQ=HOURLY', 'all-day', 'All-day series repeat by day or longer, without times.'],
    ['FREQ=DAILY;BYHOUR=9', 'all-day', 'All-day series repeat by day or longer, without times.'],
  ])('refuses the rule "%s" of a series that is %s', (rule, timing, sentence) => {
    expect(() => repeat(rule, timing)).toThrow(new Error(sentence))
  })
})
