/**
 * Keeps what the window knows of the endpoint current. One observation runs at a time, shared by all
 * who ask; what is reported to have changed meanwhile brings one more after it.
 */

import type {
  EndpointIdentity,
  ExecutionAnnouncement,
  ExecutionStatus,
} from '@zarvo/contracts/daemon/execution-registry'
import { executionCause } from '@zarvo/contracts/daemon/execution-cause'
import { errorMessage } from '@zarvo/modules/errors'
import type { EnvironmentsStore } from '../environments.ts'
import type { ExecutionEvents, ExecutionRequests } from './bridges.ts'
import type { Registry } from './registry.ts'

interface Hooks {
  /** The endpoint that held the runtime or the opened folder cannot be used any more. */
  lost(): void
  /** An observation has ended, whatever it found. */
  ended(): void
}

export function createObservation(
  store: EnvironmentsStore,
  bridge: ExecutionRequests & ExecutionEvents,
  registry: Registry,
  hooks: Hooks,
) {
  let observing: Promise<void> | undefined
  let isOutdated = false
  /** By the wall clock, in milliseconds. */
  let observedAt: number | undefined
  /** Resolved by the first event of the latest watch. */
  let firstEvent: { came: Promise<void>; release(): void } | undefined

  async function read(): Promise<{ local: EndpointIdentity; status: ExecutionStatus }> {
    if (!store.attached) return bridge.request({ method: 'endpoint' })
    const snapshot = await bridge.request({ method: 'environment-snapshot' })
    registry.accept(snapshot)
    return { local: snapshot.local, status: snapshot.endpointStatus }
  }

  function unreachable(failure: unknown): void {
    store.reachable = false
    store.endpointError = errorMessage(failure)
    store.endpointCause = executionCause(failure)
  }

  async function observe(): Promise<void> {
    try {
      const { local, status } = await read()
      store.local = local
      store.reachable = true
      store.observedEndpointStatus = status
      store.endpointError = ''
      store.endpointCause = undefined
      observedAt = Date.now()
    } catch (failure) {
      unreachable(failure)
    }
    const holds = store.environmentRuntime !== undefined || store.sourceSession !== null
    if (holds && !store.canOpenRuntime) hooks.lost()
  }

  function refresh(): Promise<void> {
    observing ??= observe().finally(() => {
      observing = undefined
      hooks.ended()
      if (!isOutdated) return
      isOutdated = false
      void refresh()
    })
    return observing
  }

  function invalidate(): void {
    if (observing) isOutdated = true
    else void refresh()
  }

  function hear(event: ExecutionAnnouncement): void {
    if (event.type === 'sessions') registry.follow(event.revision)
    if (event.type === 'endpoint') {
      registry.expire()
      invalidate()
    }
  }

  return {
    refresh,
    invalidate,
    unreachable,
    firstEvent: () => firstEvent?.came,

    /** An observation that begins now: one that is under way may tell of before. */
    async refreshAnew(): Promise<void> {
      await observing
      await refresh()
    },

    /** Covers changes that no event tells of. */
    revalidate(maxAge: number): void {
      const isRecent = observedAt !== undefined && Date.now() - observedAt < maxAge
      if (!observing && !isRecent) void refresh()
    },

    /** Follows the endpoint and the registry until the answer is called. */
    watch(): () => void {
      let resolve = () => {}
      const came = new Promise<void>((resolved) => (resolve = resolved))
      const own = { came, release }
      firstEvent = own
      function release() {
        if (firstEvent !== own) return
        firstEvent = undefined
        resolve()
      }
      const stop = bridge.subscribe?.((event) => {
        // Content has a follower of its own.
        if (event.type === 'content') return
        hear(event)
        release()
      })
      if (!stop) release()
      return () => {
        release()
        stop?.()
      }
    },
  }
}

export type Observation = ReturnType<typeof createObservation>
