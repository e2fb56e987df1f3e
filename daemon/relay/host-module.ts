/** Runs the relay in a thread of its own: neither content nor terminals may hold it up. */

import { join } from 'node:path'
import type { CloudPlace } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { drawRelaySecret, relayPortFile } from './index.ts'

export interface RelayStart {
  secret: string
  /** The cloud's origin; none while it is away. */
  cloud: string | undefined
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
    const { environment, programs } = context.system
    if (environment.ZARVO_CLOUD_URL || environment.ZARVO_RELAY_URL) return {}
    const secret = drawRelaySecret(context)
    let isRunning = false
    const tell = () => {
      if (!isRunning) return
      const start = { secret, cloud: cloud.origin, portFile: relayPortFile(context) }
      // One that fails has noted why, and is told again once it runs anew.
      thread.ask(start).catch(() => undefined)
    }
    // It says that it runs, also after it failed and was started again.
    const thread = startThread(join(programs, 'relay-thread.js'), () => {
      isRunning = true
      tell()
    })
    cloud.listen(tell)
    return thread.module(listeners)
  }
}
