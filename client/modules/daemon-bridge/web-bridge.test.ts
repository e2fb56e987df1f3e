/*
 * Runs the real request and event stream code against a stubbed `fetch` and the token in the
 * document's markup. The first group follows a refused request through the token refresh; the
 * second follows the shared stream through drops and retries under fake timers. The modules keep
 * their state from one test to the next, so each test that subscribes or listens has to leave
 * again.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { subscribeBridgeEvents } from './bridge-events.ts'
import { browserBridgeFetch, onPageRefused } from './web-bridge.ts'

/**
 * A refresh takes only a token of 64 lowercase hexadecimal digits, so both of these pass and
 * `short` below does not.
 */
const first = 'a'.repeat(64)
const second = 'b'.repeat(64)
const page = (token: string) => `<html><meta name="zarvo-bridge-token" content="${token}"></html>`
const fetched = vi.fn<typeof fetch>()

beforeEach(() => {
  document.head.innerHTML = page(first)
  vi.stubGlobal('fetch', fetched)
})
afterEach(() => {
  fetched.mockReset()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const refused = (expired: boolean) =>
  new Response('', { status: 403, headers: expired ? { 'X-Zarvo-Auth': 'expired-token' } : {} })
const markup = (token: string) =>
  new Response(page(token), { headers: { 'Content-Type': 'text/html; charset=utf-8' } })
/**
 * The read of `/index.html` is a GET and is left out, so this counts what was sent to the bridge
 * itself.
 */
const posts = () => fetched.mock.calls.filter(([, init]) => init?.method === 'POST')

describe('requests to the web bridge', () => {
  it('refreshes an expired token once for everyone, and asks once more', async () => {
    let token = first
    fetched.mockImplementation(async (address, init) => {
      if (address === '/index.html') return markup((token = second))
      const sent = new Headers(init?.headers).get('X-Zarvo-Token')
      return sent === second ? new Response('{}') : refused(true)
    })
    // Both requests go out with the first token and are refused. The second to ask for a refresh
    // finds the first one's read under way and waits for it.
    const answers = await Promise.all([browserBridgeFetch('content'), browserBridgeFetch('vault')])
    expect(answers.map(({ status }) => status)).toEqual([200, 200])
    expect(fetched.mock.calls.filter(([address]) => address === '/index.html')).toHaveLength(1)
    expect(token).toBe(second)
  })

  it.each([
    ['refused for another reason', false, second],
    ['answered with the same token', true, first],
    ['answered with no token', true, 'short'],
  ])('does not repeat a request %s', async (_, expired, token) => {
    // Without the header no refresh is tried. The same token, or one of the wrong form, leaves the
    // markup as it was, so there is nothing new to send and the 403 stands.
    fetched.mockImplementation(async (address) =>
      address === '/index.html' ? markup(token) : refused(expired),
    )
    const left = vi.fn()
    const stop = onPageRefused(left)
    const asked = browserBridgeFetch('content')
    await expect(asked).rejects.toMatchObject({ executionCause: 'unauthorized' })
    expect(posts()).toHaveLength(1)
    expect(left).toHaveBeenCalledOnce()
    stop()
  })
})

describe('the event stream', () => {
  /** Stores that other tests left behind ask for other things as soon as the page is seen. */
  const attempts = () =>
    fetched.mock.calls.filter(([address]) => /events|proof/.test(String(address))).length

  const stream = () => {
    let push!: ReadableStreamDefaultController<Uint8Array>
    // `start` runs within the constructor, so `push` is set before anything uses it.
    const body = new ReadableStream<Uint8Array>({ start: (controller) => void (push = controller) })
    return {
      response: new Response(body),
      say: (text: string) => push.enqueue(new TextEncoder().encode(text)),
      end: () => push.close(),
    }
  }

  it('serves every channel from one connection and comes back after a drop', async () => {
    vi.useFakeTimers()
    const open = stream()
    // After the drop the bridge must prove itself before it is asked for events. That question
    // fails here, so each retry makes just one call.
    fetched.mockResolvedValueOnce(open.response).mockRejectedValue(new Error('down'))
    const files = vi.fn()
    const dropped = vi.fn()
    const joined = vi.fn()
    const leaveFiles = subscribeBridgeEvents('files', files, { disconnected: dropped })
    // Lets the stream open first; `joined` is called only for a subscriber that finds it open.
    await vi.advanceTimersByTimeAsync(0)
    const leaveExecution = subscribeBridgeEvents('execution', () => undefined, { joined })
    await vi.advanceTimersByTimeAsync(0)
    expect(joined).toHaveBeenCalledOnce()

    // The second event is cut in the middle of a line and must wait for the rest. Lines without
    // `data:` are passed over.
    open.say(': hello\nevent: x\ndata:{"channel":"files","event":1}\ndata:{"channel":"exec')
    open.say('ution","event":2}\n')
    await vi.advanceTimersByTimeAsync(0)
    expect(files.mock.calls).toEqual([[1]])

    open.end()
    await vi.advanceTimersByTimeAsync(0)
    expect(dropped).toHaveBeenCalledOnce()
    const counts: number[] = []
    // The pauses double from 500 up to the limit of 5000. Each count is taken a millisecond before
    // the pause is over, so it shows that no retry came early; the seventh attempt follows the
    // last count.
    for (const wait of [500, 1000, 2000, 4000, 5000, 5000]) {
      await vi.advanceTimersByTimeAsync(wait - 1)
      counts.push(attempts())
      await vi.advanceTimersByTimeAsync(1)
    }
    expect(counts).toEqual([1, 2, 3, 4, 5, 6])

    leaveFiles()
    leaveExecution()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(attempts()).toBe(7)
  })

  it('comes back to a page that nobody sees when somebody does, or after a while', async () => {
    vi.useFakeTimers()
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
    fetched.mockRejectedValue(new Error('down'))
    const leave = subscribeBridgeEvents('files', vi.fn())
    // While the page is hidden the wait is 60,000 milliseconds in place of the first pause of 500.
    await vi.advanceTimersByTimeAsync(59_000)
    expect(attempts()).toBe(1)
    await vi.advanceTimersByTimeAsync(1000)
    expect(attempts()).toBe(2)
    // The event alone is not enough: the page is still hidden, so no attempt follows.
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(0)
    expect(attempts()).toBe(2)

    hidden.mockRestore()
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(0)
    expect(attempts()).toBe(3)
    // Leaving clears the timer but not the watch for the page being seen. That watch still fires
    // below, finds that its attempt is no longer the current one, and does nothing.
    leave()
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(60_000)
    expect(attempts()).toBe(3)
  })
})
