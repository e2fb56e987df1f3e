/** A thread of the host as one of its modules. */

import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import type { Log } from '../base/log.ts'
import { Pauses } from '../base/pauses.ts'
import type { StartModule } from '../seams.ts'

/**
 * Runs a built program beside the host's own thread, and starts it anew when it fails. `hear` gets
 * what it tells.
 */
export function threadOf(program: string, log: Log, hear: (message: unknown) => void): StartModule {
  return () => {
    const stopping = new AbortController()
    let thread: Worker | undefined

    async function keepRunning() {
      const pauses = new Pauses()
      while (!stopping.signal.aborted) {
        thread = new Worker(program).on('message', hear)
        await once(thread, 'exit').catch((failure: unknown) => log.fault(failure))
        await pauses.take(stopping.signal)
      }
    }

    const running = keepRunning()
    return {
      async stop() {
        stopping.abort()
        thread?.postMessage('end')
        await running
      },
    }
  }
}
