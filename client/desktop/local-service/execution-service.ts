/** Answers the page's execution requests, and tells every page what moved in the local service. */
import { Listeners, tell } from '@zarvo/basics/listeners'
import {
  ExecutionFailure,
  serviceValue,
  type ServiceResult,
} from '@zarvo/contracts/daemon/execution-cause'
import type { ExecutionAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { parseExecutionRequest } from '@zarvo/contracts/daemon/execution-request'
import { assertRequestSize } from '@zarvo/service-client/request-size'
import type { ServiceProgram } from '@zarvo/service-client/service-program'
import { ExecutionWatch } from './execution-watch.ts'
import { AcknowledgementTimeout } from '@zarvo/service-client/process-answer'
import type { ServiceCommands } from '@zarvo/service-client/service-commands'

/**
 * All listeners share one watch, which runs from the first subscription until the last listener
 * has left.
 */
export class ExecutionService {
  readonly #commands: ServiceCommands
  readonly #listeners = new Listeners<ExecutionAnnouncement>()
  /** Tells how often the plugin storage was changed, by whichever program; 0 when the count begins. */
  readonly pluginChanges = new Listeners<number>()
  readonly #watch: ExecutionWatch

  constructor(commands: ServiceCommands, program: ServiceProgram) {
    this.#commands = commands
    this.#watch = new ExecutionWatch(program, this.#listeners.tell, this.pluginChanges.tell)
  }

  async request(value: unknown): Promise<unknown> {
    const request = parseExecutionRequest(value)
    const text = JSON.stringify(request)
    assertRequestSize('execution', Buffer.byteLength(text))
    // Only a missing answer is given the cause `timeout`; other failures pass through unchanged.
    const answer = await this.#commands.run('execution', text).catch((failure: unknown) => {
      if (!(failure instanceof AcknowledgementTimeout)) throw failure
      throw new ExecutionFailure(failure.message, 'timeout')
    })
    // Throws for a refused request, so the announcement below is made only for a change that was
    // accepted.
    const result = serviceValue(answer as ServiceResult)
    if (request.method === 'apply-environment') {
      const { revision } = result as { revision: number }
      this.#listeners.tell({ type: 'sessions', revision })
    }
    return result
  }

  /** The listener hears `endpoint` first: whatever it knew before may be old. */
  subscribe(listener: (event: ExecutionAnnouncement) => void): () => void {
    // Keeps a listener that leaves in the same turn from still being told `endpoint` by the queued
    // microtask.
    let left = false
    const leave = this.#listeners.add(listener)
    // Does nothing while the watch runs or waits to restart, so each subscription may call it.
    this.#watch.start()
    // Put off so that the subscriber holds its leave function before the first event reaches it.
    queueMicrotask(() => {
      if (!left) tell(listener, { type: 'endpoint' })
    })
    return () => {
      left = true
      leave()
      // Closing also cancels a pending restart; a later subscription starts the watch anew.
      if (this.#listeners.size === 0) this.#watch.close()
    }
  }
}
