/** The folder that the window has open. The latest wish wins; what an earlier one answers is dropped. */

import type { SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import type { EnvironmentsStore } from '../environments.ts'
import type { RuntimeBridge } from './bridges.ts'
import type { Runtime } from './runtime.ts'

export function createFolder(store: EnvironmentsStore, bridge: RuntimeBridge, runtime: Runtime) {
  let version = 0
  /** With nothing else to show, opening a folder stands for the connection itself. */
  let isReported = false

  function endReport(): void {
    // A connection that the person asked for meanwhile goes on showing.
    if (isReported && !store.stage) store.runtimeConnecting = false
    isReported = false
  }

  function fence(): void {
    version += 1
    endReport()
  }

  return {
    fence,

    /** Answers the folder's session for the caller to adopt; nothing when another wish came since. */
    async openFolder(directory: string): Promise<SourceSession | undefined> {
      const own = ++version
      store.folder = directory
      if (!store.environmentReady && !store.sourceReady) {
        isReported = true
        store.runtimeConnecting = true
        store.runtimeError = ''
        store.runtimeCause = undefined
      }
      try {
        runtime.requireEndpoint()
        const session = runtime.opened(await bridge.openProject(directory))
        if (version !== own) return undefined
        store.folder = session.project.root
        return session
      } catch (failure) {
        if (version === own) {
          store.sourceSession = null
          if (!store.environmentReady) runtime.fail(failure, 'work-attachment')
        }
        throw failure
      } finally {
        if (version === own) endReport()
      }
    },

    closeFolder(): void {
      fence()
      store.folder = undefined
      store.sourceSession = null
    },

    /** The folder went away. */
    markUnavailable(directory: string, reason: string): void {
      if (directory !== store.folder) return
      store.sourceSession = null
      if (store.environmentReady) return
      store.runtimeError = reason
      store.runtimeCause = 'work-attachment'
    },
  }
}
