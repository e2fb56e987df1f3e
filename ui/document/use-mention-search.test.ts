/*
 * Drives the search on a fake clock, with answers held back until a test releases them, so that
 * waiting and answering can be put in any order. The helper runs the search in an effect scope of
 * its own and keeps the resolver of each query that was really asked. One test follows a single
 * query up to its notices; the other types on while answers are still due.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { type MentionSearchAnswer, useMentionSearch } from './use-mention-search.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A search whose answers come when the test says so. */
function search() {
  // Keyed by query: its size tells how many different texts were searched for.
  const asked = new Map<string, (answer: MentionSearchAnswer) => void>()
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const found = scope.run(() =>
    useMentionSearch((query) => new Promise((resolve) => asked.set(query, resolve))),
  )
  if (!found) throw new Error('The scope has ended.')
  return {
    ...found,
    asked,
    labels: () => found.options.value.map(({ label }) => label),
    async answer(query: string, labels: string[], notices?: string[]) {
      const options = labels.map((label) => ({ id: label, label, href: `zarvo:${label}` }))
      asked.get(query)?.({ options, notices })
      // Moves no time, but lets the awaiting code store the answer before the test looks.
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}

test('a search begins after two letters and a rest, and is only mentioned when it is slow', async () => {
  const { query, asked, notice, answer, labels, options } = search()
  query('p')
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked.size).toBe(0)
  query('pl')
  await vi.advanceTimersByTimeAsync(199)
  expect(asked.size).toBe(0)
  // The first millisecond completes the 200 of rest and starts the search; 249 more end one short
  // of the 250 after which it is mentioned.
  await vi.advanceTimersByTimeAsync(1 + 249)
  expect(asked.size).toBe(1)
  expect(notice.value).toBe('')
  await vi.advanceTimersByTimeAsync(1)
  expect(notice.value).toBe('Searching for more…')
  await answer('pl', ['Plan', 'Plum'], ['Mail is offline.', 'No more.'])
  expect(labels()).toEqual(['Plan', 'Plum'])
  expect(options.value.every(({ found }) => found)).toBe(true)
  expect(notice.value).toBe('Mail is offline. · No more.')
})

test('the last answer follows the typing until the next one, and late answers are dropped', async () => {
  const { query, answer, labels, reset } = search()
  query('pl')
  await vi.advanceTimersByTimeAsync(200)
  await answer('pl', ['Plan', 'Plum'])
  query('plu')
  expect(labels()).toEqual(['Plum'])
  await vi.advanceTimersByTimeAsync(200)
  query('plum')
  // Typing "plum" made the "plu" search an older one, so "Plural" is dropped and "Plum" still
  // comes from the "pl" answer.
  await answer('plu', ['Plural'])
  expect(labels()).toEqual(['Plum'])
  reset()
  expect(labels()).toEqual([])
})
