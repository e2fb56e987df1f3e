/*
 * Holds the occurrences that schedules give against answers written out by hand. Most cases build
 * a fixed schedule, ask `slotsIn` for a stretch of time and compare the whole list, so order,
 * duplicates and surplus slots count too. Timed cases run on New York's clock, where the offset in
 * a slot shows which side of a clock change it is on; cases of whole days expect bare dates.
 * `nextSlot` and `checkSchedule` are tried on a few schedules at the end.
 */
import { describe, expect, test } from 'vitest'
import { rruleParts } from '@zarvo/contracts/daemon/content/recurrence-rule'
import { checkSchedule, nextSlot, slotsIn } from './schedule.ts'
import type { SeriesClock } from './slots.ts'

const newYork: SeriesClock = { timing: 'timed', timeZone: 'America/New_York' }
const days: SeriesClock = { timing: 'all-day', timeZone: 'Asia/Tokyo' }

/**
 * Excluded dates come before extra ones here, the reverse of their order in the object, because
 * more cases need the former.
 */
const fixed = (dtstart: string, rrule: string, exdates: string[] = [], rdates: string[] = []) =>
  ({ kind: 'fixed', dtstart, rrule, rdates, exdates }) as const

/** Slots of 9 o'clock in New York from a text like "EDT 1997-09 2,9-11; EST 1997-11 4". */
function atNine(text: string): string[] {
  // The offset comes from the season named in the text, not from a time zone library, so the
  // expected slots do not depend on the code under test. "EDT 1997-09 2,9-11" gives the 2nd, 9th,
  // 10th and 11th of September, each at T09:00:00-04:00.
  return text.split('; ').flatMap((part) => {
    const [season, month, numbers = ''] = part.split(' ')
    return numbers.split(',').flatMap((range) => {
      // A single day is a range of one: "2" has no second number, so `last` takes the value of
      // `first` and the length is 1.
      const [first = 0, last = first] = range.split('-').map(Number)
      return Array.from({ length: last - first + 1 }, (_, index) => {
        const day = String(first + index).padStart(2, '0')
        return `${month}-${day}T09:00:00-0${season === 'EDT' ? 4 : 5}:00`
      })
    })
  })
}

/**
 * The examples that define recurrence rules (RFC 5545, 3.8.5.3), with the answers given there. Where
 * those go on for ever, only as far as the standard writes them out.
 */
const STANDARD: [dtstart: string, rule: string, slots: string, excluded?: string][] = [
  ['1997-09-02', 'FREQ=DAILY;COUNT=10', 'EDT 1997-09 2-11'],
  [
    '1997-09-02',
    'FREQ=DAILY;UNTIL=19971224T000000Z',
    'EDT 1997-09 2-30; EDT 1997-10 1-25; EST 1997-10 26-31; EST 1997-11 1-30; EST 1997-12 1-23',
  ],
  ['1997-09-02', 'FREQ=DAILY;INTERVAL=10;COUNT=5', 'EDT 1997-09 2,12,22; EDT 1997-10 2,12'],
  [
    '1998-01-01',
    'FREQ=YEARLY;UNTIL=20000131T140000Z;BYMONTH=1;BYDAY=SU,MO,TU,WE,TH,FR,SA',
    'EST 1998-01 1-31; EST 1999-01 1-31; EST 2000-01 1-31',
  ],
  [
    '1998-01-01',
    'FREQ=DAILY;UNTIL=20000131T140000Z;BYMONTH=1',
    'EST 1998-01 1-31; EST 1999-01 1-31; EST 2000-01 1-31',
  ],
  [
    '1997-09-02',
    'FREQ=WEEKLY;COUNT=10',
    'EDT 1997-09 2,9,16,23,30; EDT 1997-10 7,14,21; EST 1997-10 28; EST 1997-11 4',
  ],
  [
    '1997-09-02',
    'FREQ=WEEKLY;INTERVAL=2;WKST=SU',
    'EDT 1997-09 2,16,30; EDT 1997-10 14; EST 1997-10 28; EST 1997-11 11,25; EST 1997-12 9,23; EST 1998-01 6,20; EST 1998-02 3,17',
  ],
  [
    '1997-09-02',
    'FREQ=WEEKLY;UNTIL=19971007T000000Z;WKST=SU;BYDAY=TU,TH',
    'EDT 1997-09 2,4,9,11,16,18,23,25,30; EDT 1997-10 2',
  ],
  [
    '1997-09-01',
    'FREQ=WEEKLY;INTERVAL=2;UNTIL=19971224T000000Z;WKST=SU;BYDAY=MO,WE,FR',
    'EDT 1997-09 1,3,5,15,17,19,29; EDT 1997-10 1,3,13,15,17; EST 1997-10 27,29,31; EST 1997-11 10,12,14,24,26,28; EST 1997-12 8,10,12,22',
  ],
  [
    '1997-09-02',
    'FREQ=WEEKLY;INTERVAL=2;COUNT=8;WKST=SU;BYDAY=TU,TH',
    'EDT 1997-09 2,4,16,18,30; EDT 1997-10 2,14,16',
  ],
  [
    '1997-09-05',
    'FREQ=MONTHLY;COUNT=10;BYDAY=1FR',
    'EDT 1997-09 5; EDT 1997-10 3; EST 1997-11 7; EST 1997-12 5; EST 1998-01 2; EST 1998-02 6; EST 1998-03 6; EST 1998-04 3; EDT 1998-05 1; EDT 1998-06 5',
  ],
  [
    '1997-09-07',
    'FREQ=MONTHLY;INTERVAL=2;COUNT=10;BYDAY=1SU,-1SU',
    'EDT 1997-09 7,28; EST 1997-11 2,30; EST 1998-01 4,25; EST 1998-03 1,29; EDT 1998-05 3,31',
  ],
  [
    '1997-09-22',
    'FREQ=MONTHLY;COUNT=6;BYDAY=-2MO',
    'EDT 1997-09 22; EDT 1997-10 20; EST 1997-11 17; EST 1997-12 22; EST 1998-01 19; EST 1998-02 16',
  ],
  [
    '1997-09-28',
    'FREQ=MONTHLY;BYMONTHDAY=-3',
    'EDT 1997-09 28; EST 1997-10 29; EST 1997-11 28; EST 1997-12 29; EST 1998-01 29; EST 1998-02 26',
  ],
  [
    '1997-09-30',
    'FREQ=MONTHLY;COUNT=10;BYMONTHDAY=1,-1',
    'EDT 1997-09 30; EDT 1997-10 1; EST 1997-10 31; EST 1997-11 1,30; EST 1997-12 1,31; EST 1998-01 1,31; EST 1998-02 1',
  ],
  [
    '1997-09-10',
    'FREQ=MONTHLY;INTERVAL=18;COUNT=10;BYMONTHDAY=10,11,12,13,14,15',
    'EDT 1997-09 10-15; EST 1999-03 10-13',
  ],
  [
    '1997-09-02',
    'FREQ=MONTHLY;INTERVAL=2;BYDAY=TU',
    'EDT 1997-09 2,9,16,23,30; EST 1997-11 4,11,18,25; EST 1998-01 6,13,20,27; EST 1998-03 3,10,17,24,31',
  ],
  [
    '1997-06-10',
    'FREQ=YEARLY;COUNT=10;BYMONTH=6,7',
    'EDT 1997-06 10; EDT 1997-07 10; EDT 1998-06 10; EDT 1998-07 10; EDT 1999-06 10; EDT 1999-07 10; EDT 2000-06 10; EDT 2000-07 10; EDT 2001-06 10; EDT 2001-07 10',
  ],
  [
    '1997-03-10',
    'FREQ=YEARLY;INTERVAL=2;COUNT=10;BYMONTH=1,2,3',
    'EST 1997-03 10; EST 1999-01 10; EST 1999-02 10; EST 1999-03 10; EST 2001-01 10; EST 2001-02 10; EST 2001-03 10; EST 2003-01 10; EST 2003-02 10; EST 2003-03 10',
  ],
  [
    '1997-01-01',
    'FREQ=YEARLY;INTERVAL=3;COUNT=10;BYYEARDAY=1,100,200',
    'EST 1997-01 1; EDT 1997-04 10; EDT 1997-07 19; EST 2000-01 1; EDT 2000-04 9; EDT 2000-07 18; EST 2003-01 1; EDT 2003-04 10; EDT 2003-07 19; EST 2006-01 1',
  ],
  ['1997-05-19', 'FREQ=YEARLY;BYDAY=20MO', 'EDT 1997-05 19; EDT 1998-05 18; EDT 1999-05 17'],
  [
    '1997-05-12',
    'FREQ=YEARLY;BYWEEKNO=20;BYDAY=MO',
    'EDT 1997-05 12; EDT 1998-05 11; EDT 1999-05 17',
  ],
  [
    '1997-03-13',
    'FREQ=YEARLY;BYMONTH=3;BYDAY=TH',
    'EST 1997-03 13,20,27; EST 1998-03 5,12,19,26; EST 1999-03 4,11,18,25',
  ],
  [
    '1997-06-05',
    'FREQ=YEARLY;BYDAY=TH;BYMONTH=6,7,8',
    'EDT 1997-06 5,12,19,26; EDT 1997-07 3,10,17,24,31; EDT 1997-08 7,14,21,28; EDT 1998-06 4,11,18,25',
  ],
  [
    '1997-09-02',
    'FREQ=MONTHLY;BYDAY=FR;BYMONTHDAY=13',
    'EST 1998-02 13; EST 1998-03 13; EST 1998-11 13; EDT 1999-08 13; EDT 2000-10 13',
    '1997-09-02T09:00',
  ],
  [
    '1997-09-13',
    'FREQ=MONTHLY;BYDAY=SA;BYMONTHDAY=7,8,9,10,11,12,13',
    'EDT 1997-09 13; EDT 1997-10 11; EST 1997-11 8; EST 1997-12 13; EST 1998-01 10; EST 1998-02 7; EST 1998-03 7; EDT 1998-04 11; EDT 1998-05 9; EDT 1998-06 13',
  ],
  [
    '1996-11-05',
    'FREQ=YEARLY;INTERVAL=4;BYMONTH=11;BYDAY=TU;BYMONTHDAY=2,3,4,5,6,7,8',
    'EST 1996-11 5; EST 2000-11 7; EST 2004-11 2',
  ],
  [
    '1997-09-04',
    'FREQ=MONTHLY;COUNT=3;BYDAY=TU,WE,TH;BYSETPOS=3',
    'EDT 1997-09 4; EDT 1997-10 7; EST 1997-11 6',
  ],
  [
    '1997-09-29',
    'FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-2',
    'EDT 1997-09 29; EST 1997-10 30; EST 1997-11 27; EST 1997-12 30; EST 1998-01 29; EST 1998-02 26; EST 1998-03 30',
  ],
  ['1997-08-05', 'FREQ=WEEKLY;INTERVAL=2;COUNT=4;BYDAY=TU,SU;WKST=MO', 'EDT 1997-08 5,10,19,24'],
  ['1997-08-05', 'FREQ=WEEKLY;INTERVAL=2;COUNT=4;BYDAY=TU,SU;WKST=SU', 'EDT 1997-08 5,17,19,31'],
  [
    '2007-01-15',
    'FREQ=MONTHLY;BYMONTHDAY=15,30;COUNT=5',
    'EST 2007-01 15,30; EST 2007-02 15; EDT 2007-03 15,30',
  ],
]

test.each(STANDARD)('from %s, %s', (date, rule, text, excluded) => {
  const expected = atNine(text)
  // This is midnight in UTC, some hours before nine in New York on the same date, so the first
  // slot lies inside the stretch.
  const from = Date.parse(date)
  // A rule with an end is asked long after it, for what it may not have.
  const hasEnd = rruleParts(rule).has('COUNT') || rruleParts(rule).has('UNTIL')
  const last = Date.parse(expected.at(-1) ?? date)
  // The end of a stretch is exclusive. One millisecond past the last expected slot takes that slot
  // in and leaves the next one of an endless rule out; ten more years would reveal a COUNT or
  // UNTIL that is not kept.
  const to = hasEnd ? last + 10 * 365 * 86_400_000 : last + 1
  // The first date counts as an occurrence even where the rule does not give it. The rule for
  // Friday the 13th starts on Tuesday, 2 September 1997, so that date has to be excluded or it
  // would head the list.
  const schedule = fixed(`${date}T09:00`, rule, excluded ? [excluded] : [])
  expect(slotsIn(schedule, newYork, { from, to })).toEqual(expected)
})

// The stretch runs from midnight to midnight in New York, and the slice keeps hour and minute:
// "1997-09-02T09:00:00-04:00" becomes "09:00".
test('times of one day', () => {
  const times = (rule: string) =>
    slotsIn(fixed('1997-09-02T09:00', rule), newYork, {
      from: Date.parse('1997-09-02T00:00-04:00'),
      to: Date.parse('1997-09-03T00:00-04:00'),
    }).map((slot) => slot.slice(11, 16))
  // The standard's UNTIL was corrected later: 17:00 in New York is 21:00 in UTC.
  expect(times('FREQ=HOURLY;INTERVAL=3;UNTIL=19970902T210000Z')).toEqual([
    '09:00',
    '12:00',
    '15:00',
  ])
  const quarters = ['09:00', '09:15', '09:30', '09:45', '10:00', '10:15']
  expect(times('FREQ=MINUTELY;INTERVAL=15;COUNT=6')).toEqual(quarters)
  // Ninety minutes do not divide the hour, so the steps have to carry over: 9:00, 10:30, 12:00,
  // 13:30.
  expect(times('FREQ=MINUTELY;INTERVAL=90;COUNT=4')).toEqual(['09:00', '10:30', '12:00', '13:30'])
  // Eight hours with three minutes each make 24 times, the last at 16:40.
  const daily = times('FREQ=DAILY;BYHOUR=9,10,11,12,13,14,15,16;BYMINUTE=0,20,40')
  expect([daily.length, ...daily.slice(0, 4), daily.at(-1)]).toEqual([
    24,
    '09:00',
    '09:20',
    '09:40',
    '10:00',
    '16:40',
  ])
  // The same 24 times reached the other way: a step of twenty minutes, limited to certain hours
  // instead of a day opened up into times.
  expect(times('FREQ=MINUTELY;INTERVAL=20;BYHOUR=9,10,11,12,13,14,15,16')).toEqual(daily)
})

/** The examples of RFC 7529, 4.3, and the days of the Indian new year. */
test.each([
  ['RSCALE=CHINESE;FREQ=YEARLY', '2013-02-10 2014-01-31 2015-02-19 2016-02-08 2017-01-28'],
  [
    'RSCALE=HEBREW;FREQ=YEARLY;BYMONTH=5L;BYMONTHDAY=8;SKIP=FORWARD',
    '2014-02-08 2015-02-27 2016-02-17 2017-03-06 2018-02-23',
  ],
  [
    'RSCALE=GREGORIAN;FREQ=YEARLY;SKIP=FORWARD',
    '2012-02-29 2013-03-01 2014-03-01 2015-03-01 2016-02-29 2017-03-01',
  ],
  ['FREQ=YEARLY', '2012-02-29 2016-02-29 2020-02-29'],
  ['RSCALE=INDIAN;FREQ=YEARLY', '2023-03-22 2024-03-21 2025-03-22 2026-03-22'],
])('%s', (rule, text) => {
  // The first expected date is also where the schedule starts. The rules from 29 February 2012
  // differ in years without that day: with SKIP=FORWARD it moves to 1 March, without it the year
  // is left out.
  const expected = text.split(' ')
  const [from = ''] = expected
  const to = expected.at(-1) ?? ''
  // The extra millisecond takes in the last date, since the end is exclusive.
  const stretch = { from: Date.parse(from), to: Date.parse(to) + 1 }
  expect(slotsIn(fixed(from, rule), days, stretch)).toEqual(expected)
})

describe('when the clock changes', () => {
  const slots = (rule: string, first: string, from: string, to: string) =>
    slotsIn(fixed(first, rule), newYork, { from: Date.parse(from), to: Date.parse(to) })

  // On 9 March 2025 the clock goes from 2:00 to 3:00, so 2:30 does not exist and that day's slot
  // is 3:30. The next day is back at 2:30, because days are counted on the local clock and not
  // from the slot before.
  test('every day has its occurrence once, at its hour', () => {
    expect(
      slots('FREQ=DAILY', '2025-03-01T02:30', '2025-03-08T12:00Z', '2025-03-11T12:00Z'),
    ).toEqual([
      '2025-03-09T03:30:00-04:00',
      '2025-03-10T02:30:00-04:00',
      '2025-03-11T02:30:00-04:00',
    ])
    // On 2 November 1:30 comes twice. A daily schedule takes the first, still at -04:00, and
    // leaves the second alone.
    expect(
      slots('FREQ=DAILY', '2025-10-01T01:30', '2025-11-01T12:00Z', '2025-11-03T12:00Z'),
    ).toEqual(['2025-11-02T01:30:00-04:00', '2025-11-03T01:30:00-05:00'])
  })

  // Hours are counted as they pass, unlike days, so both showings of 1:30 are occurrences, sixty
  // minutes apart. The stretch from 5:00 to 8:00 in UTC holds three slots, at 5:30, 6:30 and 7:30.
  test('an hour that comes twice has two', () => {
    const hourly = fixed('2025-11-01T01:30', 'FREQ=HOURLY')
    const second = '2025-11-02T01:30:00-05:00'
    // The search includes the moment it starts from, so asking from a slot answers that slot. It
    // must also keep its offset and not fall back to the first 1:30.
    expect(nextSlot(hourly, newYork, Date.parse(second))).toBe(second)
    expect(
      slots('FREQ=HOURLY', '2025-11-01T01:30', '2025-11-02T05:00Z', '2025-11-02T08:00Z'),
    ).toEqual([
      '2025-11-02T01:30:00-04:00',
      '2025-11-02T01:30:00-05:00',
      '2025-11-02T02:30:00-05:00',
    ])
  })
})

test('extra dates come in, excluded ones go, and the first date counts whatever the rule says', () => {
  // 6 January 2027 is a Wednesday, yet it uses up one of the four, followed by the Mondays 11, 18
  // and 25. The 18th is excluded but still counts, so no Monday in February takes its place. The
  // extra 13th comes on top of the count, and the extra 11th, which the rule gives as well,
  // appears once.
  const schedule = fixed(
    '2027-01-06',
    'FREQ=WEEKLY;BYDAY=MO;COUNT=4',
    ['2027-01-18'],
    ['2027-01-13', '2027-01-11'],
  )
  const year = { from: Date.parse('2027-01-01'), to: Date.parse('2028-01-01') }
  expect(slotsIn(schedule, days, year)).toEqual([
    '2027-01-06',
    '2027-01-11',
    '2027-01-13',
    '2027-01-25',
  ])
  // The 18th would be next after the 14th, but it is excluded, so the search goes on to the 25th.
  expect(nextSlot(schedule, days, Date.parse('2027-01-14'))).toBe('2027-01-25')
  // The count is used up on the 25th, and a schedule that is over answers with nothing.
  expect(nextSlot(schedule, days, Date.parse('2027-01-26'))).toBeUndefined()
})

test.each([
  'FREQ=MONTHLY;BYDAY=ZZ',
  'FREQ=MONTHLY;BYMONTHDAY=15,32',
  'FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=30',
  'FREQ=DAILY;UNTIL=20251399',
  'FREQ=DAILY;UNTIL=20200101',
])('%s is refused', (rule) => {
  // No message is compared, so a refusal at any stage of the check will do. The rule for 30
  // February is refused although the schedule has a first date, since the check looks at the rule
  // without counting that date in.
  expect(() => checkSchedule(fixed('2027-01-31', rule), days)).toThrow()
  // 31 and -1 name the same day in January but are two values with a meaning of their own. The
  // check compares how many values the library kept, so this pair must not look like one that was
  // dropped.
  expect(() =>
    checkSchedule(fixed('2027-01-31', 'FREQ=MONTHLY;BYMONTHDAY=31,-1'), days),
  ).not.toThrow()
})
