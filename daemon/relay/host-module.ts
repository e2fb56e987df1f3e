/** Runs the relay in a thread of its own: neither content nor terminals may hold it up. */

import { join } from 'node:path'
import type { CloudPlace } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { drawRelaySecret, relayPortFile } from './index.ts'

export interface RelayStart {
  secret: string
  cloud: string
  portFile: string
}

interface RelayThread {
  module: StartModule
  ask(start: RelayStart): Promise<unknown>
}

/** `hear` is called when the thread runs. */
type StartThread = (program: string, hear: () => void) => RelayThread

export function relayModule(
  context: Context,
  cloud: CloudPlace,
  startThread: StartThread,
): StartModule {
  return async (listeners) => {
    const { environment, log, programs } = context.system
    if (environment.ZARVO_CLOUD_URL || environment.ZARVO_RELAY_URL) return {}
    const secret = drawRelaySecret(context)
    const thread = startThread(join(programs, 'relay-thread.js'), () => {
      // It says that it runs, also after it failed and was started again.
      cloud
        .whenFound()
        .then((origin) => thread.ask({ secret, cloud: origin, portFile: relayPortFile(context) }))
        .catch(log.fault)
    })
    return thread.module(listeners)
  }
}
