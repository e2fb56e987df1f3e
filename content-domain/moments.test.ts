/*
 * Compares momentOf with the recurrence library's function of the same name, so no expected moment
 * is written out. The cases include skipped and repeated times, Lord Howe's half-hour shift and a
 * day that Apia skipped.
 */
import { momentOf as byLibrary } from '@zarvo/content-engine/recurrence/slots'
import { expect, test } from 'vitest'
import { momentOf } from './moments.ts'

test.each([
  ['America/New_York', '2027-03-14T01:30'],
  ['America/New_York', '2027-03-14T02:30'],
  ['America/New_York', '2027-11-07T01:30'],
  ['Asia/Kathmandu', '2027-01-01T00:15:30'],
  ['Australia/Lord_Howe', '2027-04-04T01:45'],
  ['Australia/Lord_Howe', '2027-10-03T02:15'],
  ['Pacific/Apia', '2011-12-30T12:00'],
  ['UTC', '2027-12-31T23:59:59'],
])('the clocks of %s at %s', (timeZone, dateTime) => {
  const date = { dateTime, timeZone }
  expect(new Date(momentOf(date)).toISOString()).toBe(new Date(byLibrary(date)).toISOString())
})
