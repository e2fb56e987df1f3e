import { afterEach, expect, it, vi } from 'vitest'
import { fetchLarge, isLarge } from './large-requests.ts'

afterEach(() => vi.unstubAllGlobals())

// The limit is 1,048,576. In the second row the string alone reaches it. In the third, the array
// counts 1 and each of its 300,000 entries 1 for the object and 4 for the letters, 1,500,001 in
// all.
it.each([
  ['a letter', { source: 'a' }, false],
  ['a large file', { file: { source: 'a'.repeat(1024 * 1024) } }, true],
  ['thousands of small changes', Array.from({ length: 300_000 }, () => ({ id: 'abcd' })), true],
])('finds %s large or not', (_, value, expected) => {
  expect(isLarge(value)).toBe(expected)
})

/** A worker that does what the test says with each request. */
function workers(answer: (worker: EventTarget) => void) {
  const ended = vi.fn()
  class TestWorker extends EventTarget {
    postMessage = () => queueMicrotask(() => answer(this))
    terminate = ended
  }
  vi.stubGlobal('Worker', TestWorker)
  return ended
}
const tell = (data: unknown) => (worker: EventTarget) =>
  worker.dispatchEvent(new MessageEvent('message', { data }))

it('gives the answer that a worker has read', async () => {
  const ended = workers(tell({ status: 200, headers: [['X-A', 'b']], value: { ok: true } }))
  const response = await fetchLarge('/save', { method: 'POST' }, { source: 'a' })
  expect([response.ok, response.headers.get('x-a'), await response.json()]).toEqual([
    true,
    'b',
    { ok: true },
  ])
  expect(ended).toHaveBeenCalledOnce()
})

it('fails as the request did, and ends with its signal', async () => {
  workers(tell({ failure: new TypeError('Failed to fetch') }))
  await expect(fetchLarge('/save', {}, '')).rejects.toThrow(TypeError)
  // This worker never answers, so only the signal can settle the request.
  const ended = workers(() => undefined)
  const leaving = new AbortController()
  const asked = fetchLarge('/save', { signal: leaving.signal }, '')
  // The abort must come after the call: with a signal that had already ended, `fetchLarge` would
  // throw before it made a worker, and there would be nothing to terminate.
  leaving.abort(new Error('Too late'))
  await expect(asked).rejects.toThrow('Too late')
  expect(ended).toHaveBeenCalledOnce()
})

it('sends by itself where no worker is to be had', async () => {
  const fetched = vi.fn<typeof fetch>(async () => new Response('{}'))
  vi.stubGlobal('fetch', fetched)
  workers((worker) => worker.dispatchEvent(new Event('error')))
  await fetchLarge('/save', { method: 'POST' }, { source: 'a' })
  expect(fetched).toHaveBeenCalledWith(
    '/save',
    expect.objectContaining({ method: 'POST', body: '{"source":"a"}' }),
  )
})
