import type { WebLinkResource } from '@zarvo/content-domain/resources'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createWebLinkPreviews } from './previews.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const PEAS = 'https://example.com/peas'
const BEANS = 'https://example.com/beans'
const preview = (url: string) => ({ url, title: 'A page', readAt: '2027-01-01T00:00:00Z' })

/** One link, and a cloud that answers what the test has it answer. */
function start() {
  const link = { id: 'link', kind: 'web-link', url: PEAS, title: 'example.com' } as WebLinkResource
  const fetch = vi.fn<(url: string) => Promise<unknown>>(async (url) => preview(url))
  const write = vi.fn(async ({ id }: WebLinkResource, read: WebLinkResource['preview']) => {
    expect(id).toBe(link.id)
    link.preview = read
  })
  const previews = createWebLinkPreviews({ read: () => link, fetch, write })
  const ask = async () => {
    previews.request(link.id)
    await vi.advanceTimersByTimeAsync(0)
  }
  return { link, fetch, write, previews, ask }
}

test('a page is read once for each address, and a late answer for an older one is dropped', async () => {
  const { link, fetch, write, ask } = start()
  let answer = (_value: unknown) => {}
  fetch.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  await ask()
  await ask()
  link.url = BEANS
  answer(preview(PEAS))
  await vi.advanceTimersByTimeAsync(0)
  expect(write).not.toHaveBeenCalled()
  await ask()
  await ask()
  expect(link.preview?.url).toBe(BEANS)
  link.url = PEAS
  await ask()
  expect([fetch.mock.calls, write.mock.calls.length]).toEqual([[[PEAS], [BEANS], [PEAS]], 2])
})

test('a page that has nothing to tell is not asked again', async () => {
  const { fetch, write, ask } = start()
  fetch.mockResolvedValue(undefined)
  await ask()
  await ask()
  expect([fetch.mock.calls.length, write.mock.calls.length]).toEqual([1, 0])
})

test('what can’t be read now is asked for four times more, ever later', async () => {
  const { fetch, ask, previews } = start()
  fetch.mockRejectedValue(new Error('Offline'))
  await ask()
  const began = Date.now()
  const reads: number[] = []
  fetch.mockImplementation(async () => {
    reads.push((Date.now() - began) / 1000)
    throw new Error('Offline')
  })
  await ask()
  await vi.advanceTimersByTimeAsync(24 * 3600 * 1000)
  expect(reads).toEqual([30, 150, 750, 2550])
  await ask()
  expect(vi.getTimerCount()).toBe(0)
  expect(reads).toHaveLength(5)
  previews.close()
  await ask()
  expect(reads).toHaveLength(5)
})

test('nothing is asked once the window is done with it', async () => {
  const { fetch, ask, previews } = start()
  fetch.mockRejectedValue(new Error('Offline'))
  await ask()
  previews.close()
  expect(vi.getTimerCount()).toBe(0)
})
