/** A thread of the host as one of its modules. */

import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import type { Log } from '../base/log.ts'
import type { StartModule } from '../seams.ts'

/** Runs a built program beside the host's own thread, which goes on when that one fails. */
export function threadOf(program: string, log: Log): StartModule {
  return () => {
    const thread = new Worker(program)
    const ended = once(thread, 'exit')
    thread.on('error', (failure) => log.fault(failure))
    return {
      async stop() {
        thread.postMessage('end')
        await ended
      },
    }
  }
}
