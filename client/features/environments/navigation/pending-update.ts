/**
 * After an update of the application the last version's host goes on while anything runs in it. What a
 * restart would stop is told by the refusal to attach it, so the window asks for that once it sees such
 * a host, and shows it for review until the host is another.
 */

import type { EnvironmentsStore } from '../environments.ts'
import type { RuntimeBridge } from './bridges.ts'

export function createPendingUpdate(store: EnvironmentsStore, bridge: RuntimeBridge) {
  let isAsking = false

  async function ask(): Promise<void> {
    isAsking = true
    try {
      const result = await bridge.openExecutionEnvironment()
      if (!result.ok && result.daemonUpdate) store.daemonUpdate = result.daemonUpdate
    } catch {
      // The next observation asks again.
    } finally {
      isAsking = false
    }
  }

  return {
    /** Called after each observation. */
    follow(): void {
      const { state, cause } = store.transportStatus
      if (state === 'available') store.daemonUpdate = null
      else if (cause === 'incompatible-version' && !store.daemonUpdate && !isAsking) void ask()
    },
  }
}
