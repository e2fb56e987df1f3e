/**
 * Answers the page's requests to the plugin storage, and tells the other pages of every write. Windows in
 * browsers write there too: whatever was changed more often than from here, they have changed.
 */
import { type Listeners, tell } from '@zarvo/basics/listeners'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { serviceValue } from '@zarvo/contracts/daemon/execution-cause'
import type { PluginStorageEvent } from '@zarvo/contracts/daemon/plugin-storage'
import { parsePluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage-request'
import { assertRequestSize } from '@zarvo/service-client/request-size'
import { AcknowledgementTimeout } from '@zarvo/service-client/process-answer'
import type { ServiceCommands } from '@zarvo/service-client/service-commands'

export class PluginStorageService {
  readonly #commands: ServiceCommands
  /** Each listener with the page that it speaks for, if any. */
  readonly #listeners = new Map<(event: PluginStorageEvent) => void, unknown>()
  /** Writes from here whose announcement is still to come. */
  #written = 0

  constructor(commands: ServiceCommands, changes: Pick<Listeners<number>, 'add'>) {
    this.#commands = commands
    changes.add((times) => {
      const isForeign = times > this.#written
      this.#written = times === 0 ? 0 : Math.max(0, this.#written - times)
      if (isForeign) this.#tellOthers(undefined)
    })
  }

  /** The sender is the page that asks: it does not hear of its own write. */
  async request(value: unknown, sender?: unknown): Promise<unknown> {
    const request = parsePluginStorageRequest(value)
    const text = JSON.stringify(request)
    assertRequestSize('client-plugins', Buffer.byteLength(text))
    const isWrite = request.method !== 'list' && request.method !== 'get'
    // Counted first, since the announcement can overtake the answer.
    if (isWrite) this.#written += 1
    try {
      const stored = serviceValue((await this.#run(text)) as ServiceResult)
      if (isWrite) this.#tellOthers(sender)
      return stored
    } catch (failure) {
      if (isWrite) this.#written = Math.max(0, this.#written - 1)
      throw failure
    }
  }

  #run(text: string): Promise<unknown> {
    return this.#commands.run('client-plugins', text).catch((failure: Error) => {
      throw new Error(
        `Plugin storage is unavailable: ${reasonOf(failure)}. Plugins need the local Zarvo service to read or save their state.`,
      )
    })
  }

  #tellOthers(sender: unknown): void {
    for (const [listener, page] of this.#listeners) {
      if (!page || page !== sender) tell(listener, { type: 'changed' })
    }
  }

  subscribe(listener: (event: PluginStorageEvent) => void, sender?: unknown): () => void {
    this.#listeners.set(listener, sender)
    return () => void this.#listeners.delete(listener)
  }
}

function reasonOf(failure: Error): string {
  return failure instanceof AcknowledgementTimeout
    ? 'the local Zarvo service did not answer'
    : failure.message
}
