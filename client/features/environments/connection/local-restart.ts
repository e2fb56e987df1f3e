/** Restarts the local service after the person has seen what that stops. */

import type { SourceBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import { shallowReactive } from 'vue'
import type { EnvironmentNavigation } from '../environment-navigation.ts'
import { useEnvironmentsStore } from '../environments.ts'

/**
 * Must be called where the store can be reached, since it takes the store at once and keeps it for
 * every later run.
 */
export function createLocalRestart(
  environments: EnvironmentNavigation,
  bridge: Pick<SourceBridge, 'restartWorkspace'>,
) {
  const store = useEnvironmentsStore()

  async function restart(instanceId: string): Promise<void> {
    const result = await bridge.restartWorkspace(instanceId)
    if (!result.ok) {
      // Another instance runs by now: the person reviews that one first.
      if (result.daemonUpdate) store.daemonUpdate = result.daemonUpdate
      // Ends in the catch of run, which shows the message as the state's error.
      throw new Error(result.error)
    }
    // The navigation hears of the restart before the new session is stored and a connection is
    // tried.
    await environments.restarted()
    if (result.value) {
      store.observedSource()
      store.sourceSession = result.value
    }
    // The restart itself has succeeded by now, so a failed connection does not count as its
    // failure.
    await environments.connect().catch(() => undefined)
  }

  const state = shallowReactive({
    running: false,
    error: '',
    async run(instanceId: string): Promise<void> {
      // A second call during a restart does nothing.
      if (state.running) return
      state.running = true
      state.error = ''
      try {
        await restart(instanceId)
      } catch (failure) {
        state.error = errorMessage(failure)
      } finally {
        state.running = false
      }
    },
  })
  return state
}
