/**
 * The window's hold on this device's execution environment: it observes the endpoint, binds the
 * window to it, attaches its one runtime and brings that back when the connection drops. It never
 * starts a session or a terminal: what runs is only attached.
 */

import type { ExecutionResource } from '@zarvo/contracts/daemon/execution-registry'
import { type ContentJournal, pageJournal } from '@zarvo/modules/content-journal'
import { useMessages } from '@zarvo/ui/messages'
import { storeToRefs } from 'pinia'
import { computed, proxyRefs } from 'vue'
import { connectionPresentation } from './environment-connection.ts'
import { type EndpointBinding, type EnvironmentsStore, isSameEndpoint } from './environments.ts'
import { environmentMessages } from './messages/index.ts'
import { createBinding } from './navigation/binding.ts'
import type { ExecutionEvents, ExecutionRequests, RuntimeBridge } from './navigation/bridges.ts'
import { type Clock, systemClock } from './navigation/clock.ts'
import { createConnection } from './navigation/connection.ts'
import { createFirstBinding } from './navigation/first-binding.ts'
import { createFolder } from './navigation/folder.ts'
import { createObservation } from './navigation/observation.ts'
import { createPendingUpdate } from './navigation/pending-update.ts'
import { createRecovery } from './navigation/recovery.ts'
import { createRegistry } from './navigation/registry.ts'
import { createRuntime } from './navigation/runtime.ts'

/** The longest that a start waits for an open watch to have caught up. */
const FIRST_EVENT_MS = 1000

/** Made once per window, the only writer of the store. */
export function createEnvironmentNavigation(
  store: EnvironmentsStore,
  bridge: ExecutionRequests & ExecutionEvents,
  runtimeBridge: RuntimeBridge,
  /** The window runs in the desktop shell. */
  desktop: boolean,
  journal: Pick<ContentJournal, 'get' | 'put'> = pageJournal,
  clock: Clock = systemClock,
) {
  const messages = useMessages(environmentMessages)
  const texts = () => messages.value.navigation

  const registry = createRegistry(store, bridge)
  const runtime = createRuntime(store, runtimeBridge, texts)
  const folder = createFolder(store, runtimeBridge, runtime)
  const observation = createObservation(store, bridge, registry, {
    lost: loseRuntime,
    ended() {
      void firstBinding.resume()
      pendingUpdate.follow()
    },
  })
  const recovery = createRecovery(store, observation, runtime, clock)
  const binding = createBinding(store, bridge, journal, observation, runtime)
  const connection = createConnection(
    store,
    { observation, binding, runtime, recovery },
    texts,
    clock,
  )
  const pendingUpdate = createPendingUpdate(store, runtimeBridge)
  const firstBinding = createFirstBinding(store, binding, runtime, clock)

  function clearRuntime() {
    runtime.fence()
    folder.fence()
    store.environmentRuntime = undefined
    store.sourceSession = null
    if (!connection.isRunning()) store.runtimeConnecting = false
    store.runtimeError = ''
    store.runtimeCause = undefined
  }

  function loseRuntime() {
    // Only what this window had is brought back.
    if (store.environmentRuntime && !connection.isRunning()) recovery.begin()
    clearRuntime()
  }

  async function start(): Promise<void> {
    try {
      const wasHere = await binding.restore()
      firstBinding.want(!wasHere && desktop)
      store.local = await bridge.request({ method: 'local' })
      store.reachable = true
    } catch (failure) {
      observation.unreachable(failure)
      return
    }
    const caughtUp = observation.firstEvent()
    if (caughtUp) {
      const patience = new Promise<void>((resolve) => clock.setTimeout(resolve, FIRST_EVENT_MS))
      await Promise.race([caughtUp, patience])
    }
    await (firstBinding.resume() ?? observation.refresh())
  }
  let starting: Promise<void> | undefined

  function environmentLabel(resource: EndpointBinding): string {
    const isHere = !store.local || isSameEndpoint(store.local, resource)
    return isHere ? texts().local : texts().otherEndpoint
  }

  return proxyRefs({
    ...storeToRefs(store),
    status: store.status,
    /** The connection as views show it. */
    connection: computed(() =>
      connectionPresentation(
        {
          desktop,
          status: store.environmentStatus,
          attached: store.attached !== null,
          slow: store.slow,
          recovering: store.recovering,
          restartReview: store.daemonUpdate !== null,
        },
        messages.value.connection,
      ),
    ),

    /** The first observation. Never fails. */
    initialize: (): Promise<void> => (starting ??= start()),
    watch: observation.watch,
    refresh: observation.refresh,
    revalidate: observation.revalidate,
    /**
     * The connection to the host that has this folder or environment open ended. Another host may run
     * before anyone looks, so the endpoint's own status does not tell.
     */
    hostLost(project: string): void {
      if (project !== store.environmentRuntime?.project) return
      loseRuntime()
      observation.invalidate()
    },

    attach: binding.attach,
    connect: connection.connect,
    checkAgain: connection.checkAgain,
    /** Runs an action that the connection panel offers. */
    async perform(action: string): Promise<void> {
      if (action === 'check-again') return connection.checkAgain()
      if (['connect', 'start', 'retry', 'reconnect'].includes(action)) return connection.connect()
    },
    /** Disconnects this window, also for its next starts. What runs goes on. */
    async detach(): Promise<void> {
      if (!store.local) return
      connection.abandon()
      recovery.stop('abandoned')
      firstBinding.want(false)
      await binding.release()
      runtime.forgetVerified()
      clearRuntime()
    },
    /** The local service was restarted after a review: nothing of the last runtime is left. */
    async restarted(): Promise<void> {
      store.daemonUpdate = null
      runtime.forgetVerified()
      clearRuntime()
      await observation.refresh()
    },

    attachEnvironment: runtime.attachEnvironment,
    associations: registry.associations,
    readEnvironment: registry.readEnvironment,
    applyEnvironment: registry.applyEnvironment,

    openFolder: folder.openFolder,
    closeFolder: folder.closeFolder,
    markUnavailable: folder.markUnavailable,

    openPanel(): void {
      store.panelOpen = true
      store.notice = ''
    },
    closePanel(): void {
      store.panelOpen = false
    },
    environmentLabel,
    /** Lists show a saved session or terminal unless its endpoint is disconnected. */
    listed: (resource: ExecutionResource): boolean =>
      store.status(resource).state !== 'disconnected',
  })
}

export type EnvironmentNavigation = ReturnType<typeof createEnvironmentNavigation>
