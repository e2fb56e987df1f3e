/*
 * Drives the Home store through a mocked cloud search and checks its state together with the ids
 * it lists. The first test walks one store through the outcomes of reading, each step building on
 * the list that the step before left behind. The second holds the answers back to settle two
 * readings in reverse order.
 */
import type { StoreSearchHit } from '@zarvo/contracts/cloud/search'
import { cloud } from '@zarvo/modules/cloud'
import { createPinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useHomeStore } from './recent.ts'

const hit = (id: string, updatedAt?: string): StoreSearchHit => ({
  id,
  kind: 'page',
  title: id,
  workId: 'desk',
  owner: 'Desk',
  excerpt: '',
  ...(updatedAt && { updatedAt }),
})

const search = vi.fn<(storeId: string) => Promise<{ hits: StoreSearchHit[] }>>()
let home: ReturnType<typeof useHomeStore>
// A new Pinia gives each test an empty store, and the reset clears the call count that the first
// test relies on.
beforeEach(() => {
  search.mockReset()
  cloud.useSearch(search)
  home = useHomeStore(createPinia())
})
const shown = () => [home.state, ...home.recent.map(({ id }) => id)]

test('the latest of all stores show, and a store that is away is left out', async () => {
  search.mockImplementation(async (storeId) => {
    if (storeId === 'away') throw new Error('Away')
    return storeId === 'a'
      ? { hits: [hit('old', '2027-01-01'), hit('never')] }
      : { hits: Array.from({ length: 8 }, (_, n) => hit(`b${n}`, `2027-02-0${n + 1}`)) }
  })
  // Doubles are dropped and the ids sorted, so both calls ask for 'a,b' and share one reading: two
  // searches, not five.
  await Promise.all([home.loadRecent(['b', 'a', 'a']), home.loadRecent(['a', 'b'])])
  expect(search).toHaveBeenCalledTimes(2)
  // Eight items fit, so b7 to b0 push out the older 'old'; 'never' is dropped for having no time
  // of change.
  expect(shown()).toEqual(['ready', 'b7', 'b6', 'b5', 'b4', 'b3', 'b2', 'b1', 'b0'])
  await home.loadRecent(['a', 'away'])
  expect(shown()).toEqual(['partial', 'old'])

  home.invalidate()
  search.mockRejectedValue(new Error('Away'))
  await home.loadRecent(['a', 'away'])
  // The stores are the same as before, so their last list stays although no store answered. For
  // ['b'] below it is emptied, as it would show items of other stores.
  expect(shown()).toEqual(['offline', 'old'])
  await home.loadRecent(['b'])
  expect(shown()).toEqual(['offline'])
  await home.loadRecent([])
  expect(shown()).toEqual(['ready'])
})

test('what was read before a change never replaces what was read after it', async () => {
  const answers: ((hits: StoreSearchHit[]) => void)[] = []
  search.mockImplementation(
    () => new Promise((resolve) => answers.push((hits) => resolve({ hits }))),
  )
  const first = home.loadRecent(['a'])
  // The search is called only after a dynamic import, so the test waits until the question has
  // really been asked before it invalidates.
  await vi.waitFor(() => expect(answers.length).toBe(1))
  home.invalidate()
  const second = home.loadRecent(['a'])
  await vi.waitFor(() => expect(answers.length).toBe(2))
  answers[1]!([hit('new', '2027-01-02')])
  await second
  // This reading began at revision 0 and the store is now at 1, so its answer is thrown away.
  answers[0]!([hit('stale', '2027-01-01')])
  await first
  expect(shown()).toEqual(['ready', 'new'])
})
