/**
 * Brings back, for half a minute, exactly the runtime that this window had when the connection
 * dropped. It starts nothing and accepts no other.
 */

import { Pauses } from '@zarvo/basics/pauses'
import { executionCause, type ExecutionCause } from '@zarvo/contracts/daemon/execution-cause'
import type { ConnectionDiagnostic, EnvironmentsStore } from '../environments.ts'
import { attemptReference } from './attempt-reference.ts'
import type { Clock } from './clock.ts'
import type { Observation } from './observation.ts'
import type { Runtime } from './runtime.ts'

const FIRST_DELAY = 1000
const LONGEST_DELAY = 8000
/**
 * Counts from the start of the recovery and includes the pause still to come: a failure after 24 s
 * with a pause of 8 s is the last one, since 32 s is over.
 */
const WINDOW = 30_000

/** These ask for a decision of the person. */
const UNRECOVERABLE: readonly ExecutionCause[] = [
  'unauthorized',
  'identity-mismatch',
  'incompatible-version',
]
export const isUnrecoverable = (cause: ExecutionCause) => UNRECOVERABLE.includes(cause)

interface Running {
  attempt: string
  startedAt: number
  timer?: ReturnType<typeof setTimeout>
}

export function createRecovery(
  store: EnvironmentsStore,
  observation: Observation,
  runtime: Runtime,
  clock: Clock,
) {
  // The recovery under way. Each step compares this very object with its own, so a stopped
  // recovery neither reports nor schedules anything, even once another has begun.
  let running: Running | undefined

  // Does nothing when no recovery runs. `running` is emptied first, which makes an attempt that
  // still awaits its answer end silently; clearing the timer alone would only hold back one that
  // has not started.
  function stop(outcome: ConnectionDiagnostic['outcome'], cause?: ExecutionCause): void {
    if (!running) return
    const { attempt, startedAt, timer } = running
    running = undefined
    clock.clearTimeout(timer)
    store.recovering = false
    const elapsed = clock.now() - startedAt
    store.diagnose({ attempt, kind: 'recovery', outcome, cause, elapsed })
  }

  return {
    stop,

    /** Called when the runtime was lost, which needs a runtime that this window knows again. */
    begin(): void {
      const target = runtime.verified
      if (running || !target || !store.attached) return
      const own: Running = { attempt: attemptReference(), startedAt: clock.now() }
      const pauses = new Pauses(FIRST_DELAY, LONGEST_DELAY)

      async function attach() {
        await observation.refresh()
        // Stopped during the read: returning is enough, as `attempt` compares again before it
        // reports a connection.
        if (running !== own) return
        // Throws while the endpoint cannot be used. Without a known cause it counts as `unknown`,
        // which is recoverable, so another pause may follow.
        runtime.requireEndpoint('unknown')
        await runtime.attachEnvironment(target)
      }

      async function attempt() {
        try {
          await attach()
          if (running === own) stop('connected')
        } catch (failure) {
          if (running === own) failed(failure)
        }
      }

      function failed(failure: unknown) {
        const cause = executionCause(failure)
        const delay = pauses.next()
        const isLast = clock.now() - own.startedAt + delay > WINDOW
        if (!isLast && !isUnrecoverable(cause)) return schedule(delay)
        runtime.fail(failure)
        stop(isUnrecoverable(cause) ? 'stopped' : 'failed', cause)
      }

      function schedule(delay: number) {
        own.timer = clock.setTimeout(() => void attempt(), delay)
      }

      running = own
      store.recovering = true
      // Even the first attempt waits a pause.
      schedule(pauses.next())
    },
  }
}

export type Recovery = ReturnType<typeof createRecovery>
