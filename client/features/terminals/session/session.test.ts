/*
 * Drives a session against a fake host and a screen that is just a string, on fake time. A test
 * opens the session, which subscribes through the fake bridge; the test then speaks as the host
 * through print, snapshot and say, lets time run with pass, and checks the session's state and the
 * calls that the bridge received. The host, session and screen variables are shared and replaced
 * at each open, so a test must open before it uses them.
 */
import type {
  TerminalDelivery,
  TerminalEvent,
  TerminalRecord,
  TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import type { TerminalBridge } from './bridge.ts'
import { createSession, type Session } from './session.ts'

const terminal: TerminalRecord = {
  id: 'terminal',
  title: '',
  directory: '/srv',
  shell: 'zsh',
  cols: 80,
  rows: 24,
  running: true,
}
const fine = { ok: true as const, value: null }
const refused = (error: string) => ({ ok: false as const, error })

/** A host whose terminal a test drives by hand. */
function createHost() {
  // Nothing is taken out when a session unsubscribes, so the length counts the attachments made so
  // far, and an old one can still be made to speak.
  const subscriptions: { target: TerminalSubscription; hear: (event: TerminalEvent) => void }[] = []
  const lease = { id: 'lease', expiresAt: 0 }
  const bridge = {
    list: vi.fn(async () => ({ ok: true as const, value: [terminal] })),
    create: vi.fn(async () => ({ ok: true as const, value: terminal })),
    acquire: vi.fn<TerminalBridge['acquire']>(async () => ({ ok: true, value: lease })),
    renew: vi.fn<TerminalBridge['renew']>(async () => ({ ok: true, value: lease })),
    release: vi.fn<TerminalBridge['release']>(async () => fine),
    write: vi.fn<TerminalBridge['write']>(async () => fine),
    resize: vi.fn<TerminalBridge['resize']>(async () => fine),
    acknowledge: vi.fn<TerminalBridge['acknowledge']>(async () => fine),
    terminate: vi.fn<TerminalBridge['terminate']>(async () => fine),
    subscribe: (target: TerminalSubscription, hear: (event: TerminalEvent) => void) => {
      subscriptions.push({ target, hear })
      return () => undefined
    },
  }
  // The position counts from 1 and means the latest attachment unless given. The event carries
  // that attachment's target, so the session can tell whose it is.
  function say(event: Omit<TerminalEvent, keyof TerminalSubscription>, at = subscriptions.length) {
    const { target, hear } = subscriptions[at - 1]!
    hear({ ...target, ...event } as TerminalEvent)
  }
  // Each print or snapshot takes the next number, even when a test repeats a sequence.
  let delivery = 0
  return {
    bridge,
    subscriptions,
    say,
    print: (sequence: number, data: string) =>
      say({ type: 'data', sequence, delivery: ++delivery, data } as TerminalDelivery),
    snapshot: (record: Partial<TerminalRecord> = {}, complete = true) =>
      say({
        type: 'snapshot',
        reset: true,
        complete,
        sequence: 0,
        delivery: ++delivery,
        data: '',
        terminal: { ...terminal, ...record },
      } as TerminalDelivery),
  }
}

let host: ReturnType<typeof createHost>
let session: Session
let screen: string
const beforeStart = vi.fn<(id: string) => Promise<void>>()
const chosen = vi.fn<(id: string) => void>()

function open(runtimeId?: string) {
  host = createHost()
  screen = ''
  const nothing = () => undefined
  session = createSession(
    {
      bridge: () => host.bridge as unknown as TerminalBridge,
      readOnly: () => false,
      screen: {
        reset: () => void (screen = ''),
        resize: nothing,
        write(data, parsed) {
          screen += data
          parsed()
        },
      },
      fit: nothing,
      focus: nothing,
      startedOver: nothing,
      complete: nothing,
      sending: nothing,
      measured: nothing,
      beforeStart,
      chosen,
      creation: () => ({
        colors: { foreground: '', background: '', cursor: '', ansi: [] },
        cols: 80,
        rows: 24,
      }),
    },
    runtimeId,
  )
  return session.initialize()
}

beforeEach(() => {
  vi.useFakeTimers()
  beforeStart.mockReset().mockResolvedValue()
  chosen.mockReset()
})
afterEach(() => {
  // Disposed of while the timers are still fake, before real time returns.
  session.dispose()
  vi.useRealTimers()
})
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

async function inControl() {
  await open('terminal')
  host.snapshot()
  await pass()
  expect(session.state.lease).toBeDefined()
}

it('draws in order, and acknowledges the last of what it drew at once', async () => {
  await inControl()
  host.print(1, 'a')
  host.print(1, 'a')
  host.print(2, 'b')
  await pass(8)
  // The snapshot took delivery 1 and the prints 2, 3 and 4. The repeated sequence 1 is not drawn
  // again, yet its delivery is covered by the single acknowledgement of 4.
  expect([screen, host.bridge.acknowledge.mock.lastCall?.[1]]).toEqual(['ab', 4])
  expect(host.bridge.acknowledge).toHaveBeenCalledTimes(1)
})

it('attaches again after a gap, soon without a word and then with its reason', async () => {
  await inControl()
  host.print(2, 'b')
  expect(session.state).toMatchObject({ status: 'Reconnecting…', connected: false })
  // Here wait is the index and count the milliseconds: the delay doubles from 500 to 4000 and then
  // stays at 5000. In the first round 499 ms leave one subscription, and one more makes two.
  for (const [wait, count] of [500, 1000, 2000, 4000, 5000, 5000].entries()) {
    await pass(count - 1)
    expect(host.subscriptions).toHaveLength(wait + 1)
    await pass(1)
    expect(host.subscriptions).toHaveLength(wait + 2)
    host.say({ type: 'error', error: 'Away.' } as object as TerminalEvent)
  }
  expect(session.state).toMatchObject({ reconnecting: true, reconnectError: 'Away.' })
  // What an earlier attachment still says means nothing.
  host.say({ type: 'unavailable' } as object as TerminalEvent, 1)
  expect(session.state.unavailable).toBe(false)
  session.reconnect()
  host.snapshot()
  expect(session.state).toMatchObject({ reconnecting: false, status: 'zsh', connected: true })
})

it('types only while it is in control', async () => {
  await open('terminal')
  // A call can succeed and still grant no lease; the key typed then is dropped, not kept for
  // later.
  host.bridge.acquire.mockResolvedValueOnce({ ok: true, value: null })
  host.snapshot()
  await pass()
  session.push('a')
  expect(host.bridge.write).not.toHaveBeenCalled()

  host.say({ type: 'control', lease: { id: 'own', expiresAt: 0 } } as object as TerminalEvent)
  session.push('b')
  expect(host.bridge.write.mock.lastCall?.slice(1)).toEqual(['own', 'b'])
  // A screen that comes anew, because too much was printed, holds up no key.
  host.snapshot({}, false)
  session.push('c')
  expect(host.bridge.write.mock.lastCall?.[2]).toBe('c')
})

it('takes control back when it was lost, but not what the person let go', async () => {
  await inControl()
  // The refused renewal clears the lease while control is still wanted, so a second acquire
  // follows at once. Its success empties the error again.
  host.bridge.renew.mockResolvedValueOnce(refused('Too late.'))
  await pass(10_000)
  expect([host.bridge.acquire.mock.calls.length, session.state.error]).toEqual([2, ''])

  // Releasing ends the wish for control, so the control event without a lease asks for nothing and
  // the count stays at 2.
  await session.releaseControl()
  host.say({ type: 'control' } as object as TerminalEvent)
  await pass(30_000)
  expect([host.bridge.acquire.mock.calls.length, session.state.lease]).toEqual([2, undefined])
})

it('asks for control at each attachment, also when an earlier question was never answered', async () => {
  await open('terminal')
  // This question stays open for the first subscription. The second attachment has another one, so
  // it is not mistaken for a request already under way.
  host.bridge.acquire.mockReturnValueOnce(new Promise(() => {}))
  host.snapshot()
  session.reconnect()
  host.snapshot()
  await pass()
  expect(session.state.lease).toBeDefined()
})

it('creates nothing that could not be found again', async () => {
  // The failure comes before an id is chosen or create is called, so no terminal can exist under
  // an id that was not saved.
  beforeStart.mockRejectedValueOnce(new Error('Not saved.'))
  await open()
  expect(session.state).toMatchObject({ error: 'Not saved.', status: 'Not started' })
  expect([host.bridge.create.mock.calls, chosen.mock.calls]).toEqual([[], []])

  await session.start()
  const [id] = chosen.mock.lastCall!
  expect(beforeStart).toHaveBeenLastCalledWith(id)
  expect(host.subscriptions.map(({ target }) => target.id)).toEqual([id])
})

it('starts anew only what has ended, unless it is to restart', async () => {
  await inControl()
  // The list still shows the terminal as running, so a plain start just attaches again.
  await session.start()
  expect([host.subscriptions.length, host.bridge.create.mock.calls]).toEqual([2, []])
  await session.start(true)
  expect(host.bridge.terminate).toHaveBeenCalledWith('terminal')
  // The fake create answers with the id 'terminal', but the session attaches to the id it chose
  // itself.
  expect(host.subscriptions.at(-1)?.target.id).toBe(chosen.mock.lastCall?.[0])
})

test.each([
  [{ running: false }, 'Exited (0)'],
  [{ running: false, exitCode: 1, signal: 'SIGTERM' }, 'Exited (1, signal SIGTERM)'],
])('a terminal that is %o shows as %s and is never asked for', async (record, status) => {
  await open('terminal')
  host.snapshot(record)
  expect([session.state.status, host.bridge.acquire.mock.calls]).toEqual([status, []])
})

it('leaves a terminal that is gone alone, and one that cannot be ended as it is', async () => {
  await inControl()
  // The refusal is caught before the attachment is stopped, so the terminal goes on as running.
  host.bridge.terminate.mockResolvedValueOnce(refused('Not now.'))
  expect(await session.terminate()).toBe(false)
  expect(session.state).toMatchObject({ running: true, error: 'Not now.' })

  host.say({ type: 'unavailable' } as object as TerminalEvent)
  await pass(60_000)
  expect([host.subscriptions.length, session.state.status]).toEqual([1, 'Unavailable'])
  // A terminal missing from the list counts as gone: the answer is true without a call to the
  // bridge's terminate.
  host.bridge.list.mockResolvedValueOnce({ ok: true, value: [] })
  expect(await session.terminate()).toBe(true)
})
