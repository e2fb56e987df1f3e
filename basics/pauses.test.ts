/*
 * Takes pauses from one instance with short bounds: 500 * 2 ** 3 is 4000, cut to 3000.
 */
import { expect, it } from 'vitest'
import { Pauses } from './pauses.ts'

it('doubles up to the longest, and begins anew after a success', () => {
  const pauses = new Pauses(500, 3000)
  expect([1, 2, 3, 4, 5].map(() => pauses.next())).toEqual([500, 1000, 2000, 3000, 3000])
  pauses.reset()
  expect(pauses.next()).toBe(500)
})
