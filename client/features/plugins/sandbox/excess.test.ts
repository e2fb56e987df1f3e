/*
 * Checks that `weigh` stops at values that are too heavy, too many or endless, and passes small
 * ones of other types.
 */
import { expect, test } from 'vitest'
import { weigh } from './excess.ts'

const cyclic: unknown[] = []
// It holds itself twice, so walking it opens parts faster than it closes them, until their limit
// ends the walk.
cyclic.push(cyclic, cyclic)

test.each([
  ['a text', 'a'.repeat(70_000), 'exceeds its size limit'],
  ['bytes', [new Uint8Array(70_000)], 'exceeds its size limit'],
  ['names', { ['a'.repeat(70_000)]: 1 }, 'exceeds its size limit'],
  ['a list', Array.from({ length: 2_000_000 }, () => 1), 'too complex'],
  ['a list of nothing', Array(4_000_000_000), 'too complex'],
  ['a map', { a: new Map(Array.from({ length: 20_000 }, (_, at) => [at, at])) }, 'too complex'],
  ['a circle', cyclic, 'too complex'],
])('%s can be too much for the window', (_, value, reason) => {
  expect(weigh(value).excess).toContain(reason)
})

test('what is small passes, whatever it is', () => {
  // Stays under the 10,000 parts that `weigh` allows however small the byte limit.
  const many = Array.from({ length: 9000 }, () => 1)
  expect(
    [many, undefined, new Date(), { a: ['a'.repeat(60_000)] }].map((each) => weigh(each).excess),
  ).toEqual([undefined, undefined, undefined, undefined])
})
