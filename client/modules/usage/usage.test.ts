/*
 * Checks which events an observer of the usage store hears, depending on when it joins and whether
 * `settle` ran before.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { type UsageEvent, useUsageStore } from './index.ts'

let usage: ReturnType<typeof useUsageStore>
// The start is given away once per store, so each test needs a store of its own.
beforeEach(() => {
  setActivePinia(createPinia())
  usage = useUsageStore()
})

/** Observes, and gives what has come so far. */
function follow() {
  const events: UsageEvent[] = []
  const stop = usage.observe((event) => events.push(event))
  return { events, stop }
}

test('the first observer hears the last of the start, and nothing that was missed later', () => {
  // Of the files 0 to 149 the last 100 are held, so the first one heard is 50. The refused -1
  // takes no place; otherwise it would be 51.
  for (let files = 0; files < 150; files++) usage.record('file_added', { files })
  usage.record('file_added', { files: -1 })
  const first = follow()
  expect(first.events).toHaveLength(100)
  expect(first.events[0]).toEqual({
    name: 'file_added',
    properties: { files: 50 },
    time: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
  })
  const second = follow()
  usage.record('signed_in', {}, 'zarvo.tasks')
  first.stop()
  second.stop()
  // Nobody observes now and the start is already gone, so the last `follow` hears nothing.
  usage.record('signed_out')
  expect(second.events).toMatchObject([{ name: 'signed_in', source: 'zarvo.tasks' }])
  expect(follow().events).toEqual([])
})

test.each([
  [true, 1],
  [false, 0],
])('the start is held only for an observer that will come: %s', (observing, heard) => {
  usage.record('app_opened')
  usage.settle(observing)
  expect(follow().events).toHaveLength(heard)
})
