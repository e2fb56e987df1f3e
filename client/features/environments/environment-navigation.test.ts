/*
 * Runs windows against a simulated device and checks how they connect, recover, observe, save and
 * open folders. The device lists each call it is asked for, its "before" hook can delay or fail a
 * call, and "tell" sends an event to windows that watch. Tests change the device's status,
 * instance or revision and then let time pass. Timers are faked, so a minute of waiting takes no
 * real time, but nothing that waits for a timer goes on until a test advances the clock.
 */
import { DaemonUpdateRequired, ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { terminal, testDevice } from './testing.ts'

let device: ReturnType<typeof testDevice>
beforeEach(() => {
  vi.useFakeTimers()
  device = testDevice()
  // Vitest runs a function returned from beforeEach after the test, so real timers come back even
  // if the test fails.
  return () => vi.useRealTimers()
})

/** Keeps the answers of one method until they are let go. */
function hold(method: string) {
  let letGo = () => {}
  // The promise runs its function at once, so letGo is already the real one when hold returns.
  const held = new Promise<void>((resolve) => (letGo = resolve))
  // Takes the place of any earlier hook. Other methods pass, and once let go, later calls of the
  // held method pass too.
  device.before = async (asked) => {
    if (asked === method) await held
  }
  return async () => {
    letGo()
    // Advancing by nothing lets the waiting promise callbacks run before the test goes on.
    await vi.advanceTimersByTimeAsync(0)
  }
}

const stopped = new ExecutionFailure('Stopped.', 'endpoint-stopped')
/**
 * Counts since the list was last emptied, which several tests do halfway.
 */
const asked = (method: string) => device.asked.filter((one) => one === method).length

async function connectedWindow() {
  const window = device.openWindow()
  await window.initialize()
  await window.connect()
  // Forgets the calls of the start, so a test counts only its own.
  device.asked = []
  return window
}

describe('the start', () => {
  it('binds a new desktop window, but no browser and none that was disconnected', async () => {
    const browser = device.openWindow({ desktop: false })
    await browser.initialize()
    expect(browser.environmentStatus.state).toBe('disconnected')

    const first = device.openWindow()
    await first.initialize()
    expect(first.environmentStatus.state).toBe('available')
    expect(asked('any runtime')).toBe(0)
    // Disconnecting is remembered on the device: the next desktop window reads what was saved,
    // asks for nothing more and stays disconnected.
    await first.detach()

    device.asked = []
    const next = device.openWindow()
    await next.initialize()
    expect(next.environmentStatus.state).toBe('disconnected')
    expect(device.asked).toEqual(['local', 'endpoint'])
  })

  it('does not answer its own failures without end', async () => {
    // Each attempt sends an event about the endpoint and then fails. If the window answered every
    // such event with a new attempt, the two would drive each other forever; fewer than 8 attempts
    // in a minute shows that they do not.
    device.before = async (method) => {
      if (method !== 'connect') return
      device.tell({ type: 'endpoint' })
      throw stopped
    }
    const window = device.openWindow()
    await window.initialize()
    window.watch()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(asked('connect')).toBeLessThan(8)
    // Once the device works again, the window must still be able to connect: the limit on attempts
    // may not end in giving up for good.
    device.before = async () => {}
    await vi.advanceTimersByTimeAsync(30_000)
    await window.refresh()
    await vi.advanceTimersByTimeAsync(0)
    expect(window.environmentStatus.state).toBe('available')
  })
})

describe('a connection', () => {
  it('is shared by all who ask for one', async () => {
    const window = device.openWindow({ desktop: false })
    // Three requests at the same time lead to one call and one entry in the diagnostics.
    await Promise.all([window.connect(), window.connect(), window.checkAgain()])
    expect(asked('connect')).toBe(1)
    expect(window.diagnostics).toMatchObject([{ kind: 'connect', outcome: 'connected' }])
    expect(window.environmentReady).toBe(true)
  })

  it('ends after a minute, takes nothing that comes later, and looks before the next one', async () => {
    const window = device.openWindow({ desktop: false })
    const letGo = hold('any runtime')
    // The expectation is attached before the clock moves, so the rejection has a handler when it
    // comes. Awaiting it here would wait forever, as only the lines below let the time pass.
    const failing = expect(window.connect()).rejects.toMatchObject({ executionCause: 'timeout' })
    await vi.advanceTimersByTimeAsync(10_000)
    expect(window).toMatchObject({ slow: true, stage: 'preparing' })
    // 10 and 50 seconds make the full 60, at which the attempt ends.
    await vi.advanceTimersByTimeAsync(50_000)
    await failing
    // The runtime answers after the attempt has ended, and the window must not take it.
    await letGo()
    expect(window.environmentRuntime).toBeUndefined()
    expect(window.notice).toContain('60 seconds')

    device.asked = []
    await window.connect()
    // After a timeout the window reads the state of the device before it tries to connect again.
    expect(device.asked.slice(0, 2)).toEqual(['environment-snapshot', 'connect'])
    expect(window).toMatchObject({ environmentReady: true, notice: '' })
  })

  it.each(['connect', 'any runtime'])('that is cut off at “%s” stays cut off', async (method) => {
    const window = device.openWindow({ desktop: false })
    await window.initialize()
    const letGo = hold(method)
    const connecting = window.connect()
    // Lets the connection get as far as the held method, so that detaching cuts it off there.
    await vi.advanceTimersByTimeAsync(0)
    await window.detach()
    await letGo()
    // A connection that was cut off on purpose ends without an error, and is noted as abandoned,
    // not as failed.
    await connecting
    expect(window.environmentStatus.state).toBe('disconnected')
    expect(window.environmentRuntime).toBeUndefined()
    expect(device.journal.get('execution-endpoint')).toMatchObject({ attached: null })
    expect(window.diagnostics).toMatchObject([{ outcome: 'abandoned' }])
  })

  it('takes the runtime that runs now, also for those who still wait for the old one', async () => {
    const window = await connectedWindow()
    device.status = { state: 'unavailable', reason: 'Stopped.', cause: 'endpoint-stopped' }
    await window.refresh()
    device.instance = 'second'
    device.status = { state: 'available', reason: 'Ready.' }
    await window.refresh()

    const letGo = hold('the runtime of first')
    // Still asks for the runtime of the first instance, which is held, while connect takes the
    // second. Both callers must end up with the second.
    const waiting = window.attachEnvironment()
    await window.connect()
    await letGo()
    expect(await waiting).toMatchObject({ instanceId: 'second' })
    expect(window.environmentRuntime).toMatchObject({ instanceId: 'second' })
  })
})

describe('a lost runtime', () => {
  it('is looked for five times, and then no more', async () => {
    const window = await connectedWindow()
    device.before = () => Promise.reject(stopped)
    await window.refresh()
    expect(window.environmentStatus).toMatchObject({ state: 'connecting' })
    const tries = []
    for (let second = 1; second <= 120; second += 1) {
      device.asked = []
      await vi.advanceTimersByTimeAsync(1000)
      // The list is emptied before every second, so a second is noted only if something was asked
      // in it.
      if (device.asked.length > 0) tries.push(second)
    }
    // The waits are 1, 2, 4, 8 and 8 seconds: they double up to 8. The loop runs to 120 seconds to
    // show that nothing follows the fifth try.
    expect(tries).toEqual([1, 3, 7, 15, 23])
    expect(window.diagnostics.at(-1)).toMatchObject({ kind: 'recovery', outcome: 'failed' })
    expect(window.environmentStatus).toMatchObject({ cause: 'endpoint-stopped' })
  })

  it('comes back by itself, and is never replaced by another', async () => {
    const window = await connectedWindow()
    // Fails a single refresh and then repairs the device, so the loss is noticed but the next try
    // can succeed.
    const lose = async () => {
      device.before = () => Promise.reject(stopped)
      await window.refresh()
      device.before = async () => {}
    }
    await lose()
    await vi.advanceTimersByTimeAsync(1000)
    expect(window.environmentReady).toBe(true)

    await lose()
    device.instance = 'second'
    await vi.advanceTimersByTimeAsync(60_000)
    expect(window.environmentStatus).toMatchObject({ cause: 'identity-mismatch' })
    // One call for each of the two losses: on meeting another instance, the recovery stops instead
    // of using up its five tries.
    expect(asked('the runtime of first')).toBe(2)
    expect(window.diagnostics.at(-1)).toMatchObject({ outcome: 'stopped' })
    // Only this explicit step lets the window take the other instance.
    await window.perform('reconnect')
    expect(window.environmentStatus.state).toBe('available')
  })
})

test('a host that was replaced at once is not taken for the old one', async () => {
  const window = await connectedWindow()
  device.instance = 'second'
  // A loss at an address other than the host's changes nothing; the one at "/agents" starts a
  // recovery, which finds another instance.
  window.hostLost('/elsewhere')
  expect(window.environmentReady).toBe(true)
  window.hostLost('/agents')
  await vi.advanceTimersByTimeAsync(1000)
  expect(window.environmentStatus).toMatchObject({ cause: 'identity-mismatch' })
})

test('a host of the last version is offered for a restart until it is gone', async () => {
  const update = { instanceId: 'old', activity: { terminals: 1, clients: 0, operations: 0 } }
  device.status = { state: 'unavailable', reason: 'Old.', cause: 'incompatible-version' }
  device.before = async (method) => {
    if (method === 'any runtime') throw new DaemonUpdateRequired(update)
  }
  const window = device.openWindow()
  await window.initialize()
  await vi.advanceTimersByTimeAsync(0)
  expect(window.connection.action?.id).toBe('review-restart')
  expect(window.daemonUpdate).toEqual(update)
  await window.refresh()
  // The refresh did not ask for a runtime again: the update is known and waits for the person.
  expect(asked('any runtime')).toBe(1)

  device.status = { state: 'available', reason: 'Ready.' }
  await window.refresh()
  // A review that still waited would show as unavailable whatever the status, so this also proves
  // that the offer is gone.
  expect(window.connection.state).toBe('connected')
})

test('what changes during an observation brings one more, and what is known brings none', async () => {
  const window = await connectedWindow()
  window.watch()
  const letGo = hold('environment-snapshot')
  // Not awaited, because it cannot end before letGo is called below.
  void window.refresh()
  for (let event = 0; event < 5; event += 1) device.tell({ type: 'endpoint' })
  await letGo()
  // Five events during one observation are gathered into a single further one: 1 + 1 = 2.
  expect(asked('environment-snapshot')).toBe(2)

  // An event with the revision the window already has tells it nothing new; one with a higher
  // revision leads to a read.
  device.tell({ type: 'sessions', revision: device.revision })
  expect(asked('environment-snapshot')).toBe(2)
  device.tell({ type: 'sessions', revision: device.revision + 1 })
  expect(asked('environment-snapshot')).toBe(3)
})

describe('what is saved', () => {
  const put = (resource = terminal(3)) => ({ type: 'put' as const, resource })

  it('is sent only where it changes something, each change over the last', async () => {
    const window = await connectedWindow()
    // The copy of terminal 3 is a different object with the same content, so sameness has to be
    // judged by content. The second call is still sent, because it adds terminal 4.
    await Promise.all([
      window.applyEnvironment([put()]),
      window.applyEnvironment([put({ ...terminal(3) }), put(terminal(4))]),
    ])
    await window.applyEnvironment([{ type: 'remove', id: terminal(5).id }])
    // Removing terminal 5, which is not there, sends nothing, so the count stays at 2.
    expect(asked('apply-environment')).toBe(2)
    expect(window.environmentResources).toEqual([terminal(3), terminal(4)])
  })

  it('goes over what another window saved, once it was read anew', async () => {
    const window = await connectedWindow()
    // Stands for a save by another window: the resources and the revision change without this
    // window knowing. Its own save must then add terminal 3 and keep terminal 4.
    device.resources = [terminal(4)]
    device.revision += 1
    await window.applyEnvironment([put()])
    expect(window.environmentResources).toEqual([terminal(4), terminal(3)])

    // Now the revision moves on at every attempt to save, so reading anew cannot help and the save
    // fails with the conflict.
    device.before = async (method) => {
      if (method === 'apply-environment') device.revision += 1
    }
    await expect(window.applyEnvironment([put(terminal(3, 'New'))])).rejects.toThrow('changed')
    expect(window).toMatchObject({ busy: false, error: 'Execution bindings changed. Read again.' })
  })

  it('is not undone by a read that began before', async () => {
    const window = await connectedWindow()
    const letGo = hold('environment-snapshot')
    const reading = window.refresh()
    // The save goes through while the read is held. When that read ends later, it may not take
    // terminal 3 away again.
    await window.applyEnvironment([put()])
    await letGo()
    await reading
    expect(window.environmentResources).toEqual([terminal(3)])
  })
})

describe('a folder', () => {
  it('is the last one that was asked for', async () => {
    const window = await connectedWindow()
    const letGo = hold('the folder /slow')
    const slow = window.openFolder('/slow')
    expect(await window.openFolder('/quick')).toMatchObject({ project: { root: '/quick' } })
    await letGo()
    // The folder that was overtaken answers undefined instead of failing, and does not replace the
    // later one.
    expect(await slow).toBeUndefined()
    expect(window.folder).toBe('/quick')
  })

  it('that is closed while it opens leaves nothing connecting', async () => {
    const window = device.openWindow()
    await window.initialize()
    const letGo = hold('the folder /slow')
    const slow = window.openFolder('/slow')
    // Opening a folder shows as connecting even though the window itself is connected, so closing
    // the folder has to end that too.
    expect(window.environmentStatus.state).toBe('connecting')
    window.closeFolder()
    await letGo()
    await slow
    expect(window.environmentStatus.state).toBe('available')
  })
})
