/*
 * Checks the shared formatter cache through counted and failing makers, then the formatting
 * helpers with fixed dates and languages. The cache outlives a single test, so the tests keep to
 * keys of their own.
 */
import { expect, test, vi } from 'vitest'
import { cachedFormatter, compareText, formatDate, formatDay, formatList } from './index.ts'

test('a formatter is built once for its language and options, and the cache is bounded', () => {
  const create = vi.fn(() => ({}))
  const ask = (digits: number) => cachedFormatter('number', 'en', { digits }, create)
  // The cache is emptied when a new key finds 257 entries. That happens at 257, so 257 to 299
  // remain: 299 is still held and 0 is built again.
  for (let digits = 0; digits < 300; digits++) ask(digits)
  expect(create).toHaveBeenCalledTimes(300)
  ask(299)
  expect(create, 'the newest is still held').toHaveBeenCalledTimes(300)
  ask(0)
  expect(create, 'the oldest went when the cache was full').toHaveBeenCalledTimes(301)
})

test('a formatter that cannot be built leaves nothing behind', () => {
  const fail = () => {
    throw new RangeError('bad option')
  }
  expect(() => cachedFormatter('list', 'en', { bad: true }, fail)).toThrow('bad option')
  // Same key as the failed call, so anything stored by it would come back instead of "good".
  expect(cachedFormatter('list', 'en', { bad: true }, () => 'good')).toBe('good')
})

test('dates, lists and order follow the language', () => {
  const text = '2026-03-04T12:00:00Z'
  const options = { day: 'numeric', month: 'long', timeZone: 'UTC' } as const
  expect(formatDate('pt', text, options)).toBe('4 de março')
  expect(formatDate('pt', new Date(text), options)).toBe('4 de março')
  const now = Date.parse(text)
  expect(formatDay('en', '2026-01-01', now)).toBe('Jan 1')
  expect(formatDay('en', '2025-12-31', now)).toBe('Dec 31, 2025')
  expect(formatList('pt', ['a', 'b', 'c'])).toBe('a, b e c')
  expect(compareText('en', 'a', 'Á')).toBe(0)
  expect(compareText('en', 'file 2', 'file 10')).toBeLessThan(0)
})
