/*
 * Checks with small modules made up here that a context opens each at its first use, hands out the
 * same one afterwards and closes them in reverse.
 */
import { expect, test } from 'vitest'
import { testContext } from '../test/context.ts'
import type { Context } from './context.ts'

test('modules are opened once, and closed in the opposite order', () => {
  const context = testContext()
  const happened: string[] = []
  const openBase = () => {
    happened.push('base opened')
    return { close: () => happened.push('base closed') }
  }
  const openUpper = (given: Context) => {
    given.use(openBase)
    return { close: () => happened.push('upper closed') }
  }
  const openPlain = () => ({ answer: 42 })
  // `openUpper` uses this module again, yet `base opened` is noted only once.
  context.use(openBase)
  context.use(openUpper)
  expect(context.use(openPlain)).toBe(context.use(openPlain))

  // @ts-expect-error: nobody would call it
  context.use(() => ({ answer: 42, stop: () => undefined }))
  context.remove()
  expect(happened).toEqual(['base opened', 'upper closed', 'base closed'])
})
