/*
 * Checks how a terminal socket lets requests through, and how it ends. A stub takes the place of
 * the browser's WebSocket and keeps the instance made last, so a test can speak as the bridge.
 * Timers are fake, so ten seconds of patience pass at once. Each ending must answer what waits,
 * tell the owner once and close the socket.
 */
import type { TerminalBridgeFrame } from '@zarvo/contracts/daemon/terminal-socket'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TerminalSocket } from './terminal-socket.ts'

/** The bridge's end of the socket that was opened last. */
class Bridge {
  /**
   * The code under test compares with WebSocket.OPEN, which is this class while the stub is in
   * place.
   */
  static readonly OPEN = 1
  static latest: Bridge
  readonly sent: string[] = []
  readyState = Bridge.OPEN
  bufferedAmount = 0
  onopen?: () => void
  onclose?: () => void
  onmessage?: (message: { data: unknown }) => void
  constructor() {
    Bridge.latest = this
  }
  send(frame: string) {
    this.sent.push(frame)
  }
  close() {
    // The standard value for closed. No close event follows, so a test that wants one calls the
    // handler itself.
    this.readyState = 3
  }
  say(frame: TerminalBridgeFrame) {
    this.onmessage?.({ data: JSON.stringify(frame) })
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', Bridge)
  document.head.innerHTML = '<meta name="zarvo-bridge-token" content="token">'
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function open(letIn = true) {
  const state = { isCurrent: true }
  const closed = vi.fn()
  const owner = { isCurrent: () => state.isCurrent, event: vi.fn(), closed }
  const socket = new TerminalSocket(null, owner)
  // Lets the steps before the connection finish; only then does the newest stub belong to this
  // socket.
  await vi.advanceTimersByTimeAsync(0)
  const bridge = Bridge.latest
  bridge.onopen?.()
  if (letIn) bridge.say({ type: 'ready' })
  return { socket, bridge, closed, state }
}
type Opened = Awaited<ReturnType<typeof open>>

const write = ({ socket }: Opened, argument: unknown = null) =>
  socket.request('terminalWrite', argument)

// One request already waits in each case. With 127 more there are 128, so the last of the 128 new
// ones is refused. The large request has 43,000 characters but 129,000 bytes in UTF-8, and bytes
// are what is measured.
test.each<[string, string, (opened: Opened) => unknown]>([
  [
    'a request is not answered',
    'Terminal request timed out.',
    () => vi.advanceTimersByTimeAsync(10_000),
  ],
  [
    'too many wait',
    'Terminal connection buffer exceeded its limit.',
    (opened) => Array.from({ length: 128 }, () => write(opened)),
  ],
  [
    'a request is too large',
    'Terminal connection buffer exceeded its limit.',
    (opened) => write(opened, 'あ'.repeat(43_000)),
  ],
  [
    'the line is too slow',
    'Terminal connection buffer exceeded its limit.',
    (opened) => {
      // Leaves 26 bytes below the limit, less than even an empty request needs.
      opened.bridge.bufferedAmount = 1_048_550
      return write(opened)
    },
  ],
  [
    'the environment has changed',
    'Workspace changed. Reconnect to its terminals.',
    (opened) => {
      // Noticed at the next request, which is why one follows.
      opened.state.isCurrent = false
      return write(opened)
    },
  ],
  [
    'the bridge says something unknown',
    'Invalid terminal frame.',
    ({ bridge }) => bridge.onmessage?.({ data: '{"type":"ready' }),
  ],
  ['the bridge is gone', 'The terminal socket closed.', ({ bridge }) => bridge.onclose?.()],
  [
    'the token expires under a connection in use',
    'Not known.',
    ({ bridge }) => bridge.say({ type: 'error', error: 'Not known.', expiredToken: true }),
  ],
])('when %s, everything that waits hears it', async (_case, reason, end) => {
  const opened = await open()
  const waiting = write(opened)
  void end(opened)
  expect(await waiting).toEqual({ ok: false, error: reason })
  expect(opened.closed.mock.calls).toEqual([[reason]])
  expect(opened.bridge.readyState).toBe(3)
  const late = 'Terminal disconnected. Reconnect to its runtime.'
  // The socket had been ready, so a late request hears of the disconnection and not the reason for
  // it.
  expect(await write(opened)).toEqual({ ok: false, error: late })
})

test('requests wait for the bridge, but not for ever', async () => {
  const opened = await open(false)
  const waiting = write(opened)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await waiting).toEqual({ ok: false, error: 'Terminal connection timed out.' })
  // Only the frame that connects; the request itself never left.
  expect(opened.bridge.sent).toHaveLength(1)
})
