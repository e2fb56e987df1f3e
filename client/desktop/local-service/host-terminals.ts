/** Terminals over the host: what a view sends to one arrives in the order in which it was sent. */

import type { TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import { jsonObject } from '@zarvo/contracts/daemon/content/identity'
import type { TerminalEvent, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { Chains } from './chains.ts'
import type { HostConnection, HostContext } from './host-connection.ts'

/** A context and the connection that has it attached. */
export interface FoundContext {
  connection: HostConnection
  context: HostContext
}

/**
 * The listeners are kept on the connection, by subscription id, and not here. Subscribing and
 * commands look up the session's connection first, while detaching uses only the one that is
 * current.
 */
export class HostTerminals {
  readonly #find: (session: unknown) => Promise<FoundContext>
  readonly #current: () => HostConnection | undefined
  readonly #chains = new Chains()

  constructor(
    find: (session: unknown) => Promise<FoundContext>,
    current: () => HostConnection | undefined,
  ) {
    this.#find = find
    this.#current = current
  }

  async profiles(session: unknown): Promise<unknown> {
    const { connection, context } = await this.#find(session)
    return connection.request('terminalProfiles', undefined, context)
  }

  async subscribe(
    request: unknown,
    receive: (event: TerminalEvent) => void,
    session: unknown,
  ): Promise<void> {
    if (!isSubscription(request)) throw new Error('Invalid terminal subscription.')
    const { connection, context } = await this.#find(session)
    const { listeners } = connection
    // No await stands between this check and the entry below, so two requests with the same id
    // cannot both pass.
    if (listeners.has(request.subscriptionId)) throw new Error('Duplicate terminal subscription.')
    // The first events may come before the answer.
    listeners.set(request.subscriptionId, { context, request, receive })
    try {
      await connection.request('terminalSubscribe', request, context)
    } catch (failure) {
      // Frees the id, or another try with it would be refused as a duplicate.
      listeners.delete(request.subscriptionId)
      throw failure
    }
  }

  command(method: TerminalCommand, argument: unknown, session: unknown): Promise<unknown> {
    const send = async () => {
      // The lookup belongs to the chained step: done before it, a later command could finish its
      // lookup first and overtake an earlier one.
      const { connection, context } = await this.#find(session)
      const answer = await connection.request(method, argument, context)
      // Removed only after the answer, so events still reach the view until then; if the request
      // fails, the listener stays.
      if (method === 'terminalDetach' && isSubscription(argument)) {
        connection.listeners.delete(argument.subscriptionId)
      }
      return answer
    }
    // An argument without a subscription id has no order to keep and is sent at once.
    return isSubscription(argument) ? this.#chains.run(argument.subscriptionId, send) : send()
  }

  async detach({ subscriptionId }: TerminalSubscription): Promise<void> {
    const connection = this.#current()
    const listener = connection?.listeners.get(subscriptionId)
    if (!connection || !listener) return
    // Removed before the request, so no more events are delivered and a second call finds nothing
    // to do.
    connection.listeners.delete(subscriptionId)
    const { request, context } = listener
    // A host that is gone has let go of it already.
    await connection.request('terminalDetach', request, context).catch(() => undefined)
  }

  async detachAll(): Promise<void> {
    // Copied first, since each detach deletes from the same map.
    const listeners = [...(this.#current()?.listeners.values() ?? [])]
    await Promise.all(listeners.map(({ request }) => this.detach(request)))
  }
}

/**
 * Looks at the id alone, the key of both the listeners and the chains.
 */
function isSubscription(value: unknown): value is TerminalSubscription {
  return jsonObject(value) && typeof value.subscriptionId === 'string'
}
