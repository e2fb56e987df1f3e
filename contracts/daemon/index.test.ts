/*
 * Pins the number of runtime exports; types leave no trace in it.
 */
import { expect, it } from 'vitest'
import * as contracts from './index.ts'

it('offers the window so many names and no more', () => {
  expect(Object.keys(contracts)).toHaveLength(110)
})
