/**
 * The connection that the person asks for: one at a time, in stages, under one deadline. What an
 * attempt that was given up still brings changes nothing.
 */

import { ExecutionFailure, type ExecutionCause } from '@zarvo/contracts/daemon/execution-cause'
import type { ConnectionDiagnostic, EnvironmentsStore } from '../environments.ts'
import type { EnvironmentTexts } from '../messages/index.ts'
import { attemptReference } from './attempt-reference.ts'
import type { Binding } from './binding.ts'
import type { Clock } from './clock.ts'
import type { Observation } from './observation.ts'
import { isUnrecoverable, type Recovery } from './recovery.ts'
import type { Runtime } from './runtime.ts'

const SLOW_CONNECTION_MS = 10_000
/**
 * The texts in both languages speak of 60 seconds and of a minute, so they must change with this
 * value.
 */
const CONNECT_DEADLINE_MS = 60_000

interface Attempt {
  ended: Promise<void>
  abandon(): void
}

export function createConnection(
  store: EnvironmentsStore,
  parts: { observation: Observation; binding: Binding; runtime: Runtime; recovery: Recovery },
  texts: () => EnvironmentTexts['navigation'],
  clock: Clock,
) {
  const { observation, binding, runtime, recovery } = parts
  let current: Attempt | undefined
  /** The last attempt ran out of time, and what it started may be there by now. */
  let mustObserve = false

  // A request under way can't be called back, so each await is followed by a check before the
  // store is touched again. An attempt that ends during the refresh leaves mustObserve set for the
  // next one.
  async function steps(isCurrent: () => boolean): Promise<void> {
    if (mustObserve) {
      await observation.refresh()
      if (!isCurrent()) return
      mustObserve = false
    }
    store.stage = 'connecting'
    await binding.attach()
    if (!isCurrent()) return
    store.stage = 'preparing'
    await runtime.attachEnvironment(null)
  }

  function begin(): Attempt {
    const reference = attemptReference()
    const startedAt = clock.now()
    let isOver = false

    // Reads the stage and the start before the store is reset, since the diagnostic needs them.
    // Clearing both timers keeps a finished attempt from being marked slow or timed out later.
    function settle(outcome: ConnectionDiagnostic['outcome'], cause?: ExecutionCause) {
      isOver = true
      current = undefined
      clock.clearTimeout(slow)
      clock.clearTimeout(deadline)
      const elapsed = clock.now() - startedAt
      const { stage } = store
      store.diagnose({ attempt: reference, kind: 'connect', stage, cause, elapsed, outcome })
      store.runtimeConnecting = false
      store.stage = undefined
      store.slow = false
      store.attemptStartedAt = undefined
    }

    // Runs before the reset in settle, because the stage decides the cause: a failure in
    // 'preparing' falls back to 'work-attachment'. The notice is only set while the panel is
    // closed.
    function failed(failure: unknown, outcome: 'failed' | 'timed-out') {
      runtime.fail(failure, store.stage === 'preparing' ? 'work-attachment' : 'unknown')
      if (!store.panelOpen) store.notice = store.runtimeError
      settle(outcome, store.runtimeCause)
    }

    let finish = () => {}
    let reject: (failure: unknown) => void = () => {}
    const ended = new Promise<void>((resolved, rejected) => {
      finish = resolved
      reject = rejected
    })

    const slow = clock.setTimeout(() => (store.slow = true), SLOW_CONNECTION_MS)
    // Both fences go up before the failure is reported. Whatever steps still brings then finds
    // isOver set and can't settle the attempt twice.
    const deadline = clock.setTimeout(() => {
      mustObserve = true
      binding.fence()
      runtime.fence()
      const failure = new ExecutionFailure(texts().deadline, 'timeout')
      failed(failure, 'timed-out')
      reject(failure)
    }, CONNECT_DEADLINE_MS)

    store.runtimeConnecting = true
    store.runtimeError = ''
    store.runtimeCause = undefined
    store.notice = ''
    store.stage = 'checking'
    store.slow = false
    store.attemptStartedAt = startedAt
    steps(() => !isOver).then(
      () => {
        if (!isOver) settle('connected')
        finish()
      },
      (failure: unknown) => {
        if (isOver) return
        failed(failure, 'failed')
        reject(failure)
      },
    )

    return {
      ended,
      // Resolves the promise instead of rejecting it, so those who wait for the attempt see no
      // error when it is given up.
      abandon() {
        binding.fence()
        settle('abandoned')
        finish()
      },
    }
  }

  /** Whoever asks during an attempt shares it. */
  function connect(): Promise<void> {
    // A second caller gets the same promise, and so the same failure.
    if (current) return current.ended
    recovery.stop('abandoned')
    current = begin()
    return current.ended
  }

  /** Observes again without starting anything. */
  async function checkAgain(): Promise<void> {
    if (current) return current.ended
    // An unrecoverable cause stays on show, since observing again doesn't remove it.
    if (store.runtimeCause && !isUnrecoverable(store.runtimeCause)) {
      store.runtimeError = ''
      store.runtimeCause = undefined
    }
    // The refresh below does what the next attempt would otherwise have to do first.
    mustObserve = false
    await observation.refresh()
  }

  return {
    connect,
    checkAgain,
    isRunning: () => current !== undefined,
    abandon: () => current?.abandon(),
  }
}
