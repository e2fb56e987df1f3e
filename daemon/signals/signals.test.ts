import { rmSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Ground } from '../base/ground.ts'
import { type TestGround, testGround, withoutRounds } from '../test/ground.ts'
import { openSignals } from './index.ts'

let ground: TestGround
/** Another process on the same folder. */
let other: Ground
beforeEach(() => {
  ground = testGround()
  other = new Ground(ground.surroundings)
})
afterEach(() => {
  vi.restoreAllMocks()
  other.close()
  ground.remove()
})

test('a listener hears of a signal without waiting for its next round, and misses none', async () => {
  withoutRounds()
  const signals = ground.use(openSignals)
  const look = vi.fn()
  const stop = signals.listen(look)
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  look.mockClear()
  for (let time = 0; time < 50; time += 1) other.use(openSignals).raise('sync')
  await vi.waitFor(() => expect(look).toHaveBeenCalled(), 5000)
  expect(signals.counts()).toEqual({ sync: 50 })
  stop()
  const calls = look.mock.calls.length
  other.use(openSignals).raise('sync')
  await new Promise((later) => setTimeout(later, 50))
  expect(look).toHaveBeenCalledTimes(calls)
})

test('a listener that fails is called again', async () => {
  const look = vi.fn(() => {
    throw new Error('The file is busy.')
  })
  const stop = ground.use(openSignals).listen(look)
  other.use(openSignals).ring()
  await vi.waitFor(() => expect(look).toHaveBeenCalled(), 5000)
  const calls = look.mock.calls.length
  other.use(openSignals).ring()
  await vi.waitFor(() => expect(look.mock.calls.length).toBeGreaterThan(calls), 5000)
  expect(ground.log).toContain('Error: The file is busy.')
  stop()
})

test('without a bell news comes later, and what was saved stays saved', async () => {
  const signals = ground.use(openSignals)
  rmSync(ground.surroundings.folder.bell, { recursive: true })
  const look = vi.fn()
  const stop = signals.listen(look)
  await vi.waitFor(() => expect(look).toHaveBeenCalled())
  look.mockClear()
  other.use(openSignals).raise('sync')
  await vi.waitFor(() => expect(look).toHaveBeenCalled(), 10_000)
  expect(signals.counts()).toEqual({ sync: 1 })
  stop()
})
