/*
 * Plays two processes that share one folder: `context` listens while `other` raises signals or
 * rings the bell. Looks come asynchronously and may melt together, so the tests wait for a call
 * and take exact numbers from the counters only.
 */
import { rmSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Context } from '../base/context.ts'
import { type TestContext, testContext, withoutRounds } from '../test/context.ts'
import { openSignals } from './index.ts'

let context: TestContext
/** Another process on the same folder. */
let other: Context
beforeEach(() => {
  context = testContext()
  other = new Context(context.system)
})
afterEach(() => {
  vi.restoreAllMocks()
  other.close()
  context.remove()
})

test('a listener hears of a signal without waiting for its next round, and misses none', async () => {
  withoutRounds()
  const signals = context.use(openSignals)
  const look = vi.fn()
  const stop = signals.listen(look)
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  // `listen` looks once by itself. That call is awaited and forgotten here, so that the next one
  // is owed to the signals.
  look.mockClear()
  for (let time = 0; time < 50; time += 1) other.use(openSignals).raise('sync')
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  // Fifty raises may cause fewer looks, but each adds one to the stored counter.
  expect(signals.counts()).toEqual({ sync: 50 })
  stop()
  const calls = look.mock.calls.length
  other.use(openSignals).raise('sync')
  // Leaves time for a late call, which would show that `stop` had left something running.
  await new Promise((later) => setTimeout(later, 50))
  expect(look).toHaveBeenCalledTimes(calls)
})

test('a listener that fails is called again', async () => {
  const look = vi.fn(() => {
    throw new Error('The file is busy.')
  })
  const stop = context.use(openSignals).listen(look)
  other.use(openSignals).ring()
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  const calls = look.mock.calls.length
  other.use(openSignals).ring()
  await vi.waitFor(() => expect(look.mock.calls.length).toBeGreaterThan(calls))
  expect(context.log).toContain('Error: The file is busy.')
  stop()
})

test('without a bell news comes later, and what was saved stays saved', async () => {
  const signals = context.use(openSignals)
  // Gone before `listen`, so no watcher can be set up and only the rounds are left. `raise` counts
  // before it rings, and a ring that fails is merely logged.
  rmSync(context.system.folder.bell, { recursive: true })
  const look = vi.fn()
  const stop = signals.listen(look)
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  look.mockClear()
  other.use(openSignals).raise('sync')
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  expect(signals.counts()).toEqual({ sync: 1 })
  stop()
})
