/*
 * Mounts the component with a fixed moment and a chosen "now", so no test depends on the real
 * clock, and compares the short text with the spoken label.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { LOCALE_KEY } from '../messages/index.ts'
import { RelativeTime } from './index.ts'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/**
 * Month 5 is June. Built from local parts, it falls on June 10 in whatever zone the tests run.
 */
const moment = new Date(2026, 5, 10, 12).getTime()

function read(locale: string, elapsed: number, maxDays?: number) {
  const time = mount(RelativeTime, {
    props: { timestamp: moment, now: moment + elapsed, maxDays },
    global: { provide: { [LOCALE_KEY]: ref(locale) } },
  })
  return [time.text(), time.attributes('aria-label')]
}

// Units are rounded down: 59,999 ms is still 59 seconds, and 90 minutes are 1 hour. A negative age
// counts as 0.
test.each([
  ['en-US', 59_999, '59s', 'Created 59 seconds ago'],
  ['en-US', MINUTE, '1m', 'Created 1 minute ago'],
  ['en-US', DAY, '1d', 'Created 1 day ago'],
  ['en-US', -DAY, '0s', 'Created 0 seconds ago'],
  ['pt-BR', 90 * MINUTE, '1h', 'Criado há 1 hora'],
  ['pt-BR', 5 * MINUTE, '5min', 'Criado há 5 minutos'],
])('in %s after %i ms it reads %s', (locale, elapsed, text, description) => {
  expect(read(locale, elapsed)).toEqual([text, description])
})

test('old moments show their date, with the year when it is another one', () => {
  // One millisecond short of seven days is still 6 days, within the limit; the full seventh day
  // exceeds it.
  expect(read('en-US', 7 * DAY - 1, 6)[0]).toBe('6d')
  expect(read('en-US', 7 * DAY, 6)).toEqual(['Jun 10', 'Created: Jun 10'])
  // 300 days later is April 2027, so the year is needed.
  expect(read('en-US', 300 * DAY, 6)[0]).toBe('Jun 10, 2026')
})

test('nothing is shown for no valid moment', () => {
  for (const timestamp of [undefined, 0, 'soon']) {
    expect(
      mount(RelativeTime, { props: { timestamp, now: moment } })
        .find('time')
        .exists(),
    ).toBe(false)
  }
})
