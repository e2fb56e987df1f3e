/** Terminals over the host: what a view sends to one arrives in the order in which it was sent. */

import { Queues } from '@zarvo/basics/queue'
import { jsonObject } from '@zarvo/basics/json'
import type { TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import type { TerminalEvent, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { HostConnection, HostContext, TerminalListener } from './host-connection.ts'

/** A context and the connection that has it attached. */
export interface FoundContext {
  connection: HostConnection
  context: HostContext
}

/**
 * Finds the context for a session, then sends the terminal's requests over the connection that
 * holds it. The view's listener is kept in that connection's `listeners`, through which the
 * connection hands on events, so a subscription ends with its connection.
 */
export class HostTerminals {
  readonly #find: (session: unknown) => Promise<FoundContext>
  readonly #current: () => HostConnection | undefined
  /**
   * One queue for each subscription id, so a slow command holds up only its own terminal.
   */
  readonly #queues = new Queues()
  /** Subscriptions whose folder is being found. Their view may leave before that. */
  readonly #awaited = new Set<TerminalSubscription>()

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
    const { connection, context } = await this.#findFor(request, session)
    const { listeners } = connection
    const { subscriptionId } = request
    // Checked after the folder was found, with no wait between this and the `set` below, so two
    // calls with the same id cannot both pass.
    if (listeners.has(subscriptionId)) throw new Error('Duplicate terminal subscription.')
    const listener = { context, request, receive }
    // The first events may come before the answer.
    listeners.set(subscriptionId, listener)
    try {
      await connection.request('terminalSubscribe', request, context)
    } catch (failure) {
      // While the request ran, the view may have left and the id may have been taken again; only
      // this call's own listener may be removed.
      if (listeners.get(subscriptionId) === listener) listeners.delete(subscriptionId)
      throw failure
    }
    // Whoever left meanwhile told the host so, which may have heard that before it subscribed.
    if (!listeners.has(subscriptionId)) await endSubscription(connection, listener)
  }

  /**
   * Registers the request while its folder is being found. `detach` withdraws it by taking it out
   * of the set, and the search then ends in an error although the folder was found.
   */
  async #findFor(request: TerminalSubscription, session: unknown): Promise<FoundContext> {
    this.#awaited.add(request)
    try {
      const found = await this.#find(session)
      if (this.#awaited.has(request)) return found
      throw new Error('The terminal was closed before it was connected.')
    } finally {
      this.#awaited.delete(request)
    }
  }

  /**
   * Commands of one subscription run one after another, and the search for the context is part of
   * the queued step: a later command cannot overtake an earlier one whose folder took longer to
   * find. An argument without a subscription id is sent at once.
   */
  command(method: TerminalCommand, argument: unknown, session: unknown): Promise<unknown> {
    const send = async () => {
      const { connection, context } = await this.#find(session)
      const answer = await connection.request(method, argument, context)
      // The listener goes only after the host has answered, so events still reach the view until
      // then, and a failed detach leaves it in place.
      if (method === 'terminalDetach' && isSubscription(argument)) {
        connection.listeners.delete(argument.subscriptionId)
      }
      return answer
    }
    return isSubscription(argument) ? this.#queues.run(argument.subscriptionId, send) : send()
  }

  async detach({ subscriptionId }: TerminalSubscription): Promise<void> {
    for (const request of this.#awaited) {
      if (request.subscriptionId === subscriptionId) this.#awaited.delete(request)
    }
    const connection = this.#current()
    const listener = connection?.listeners.get(subscriptionId)
    if (!connection || !listener) return
    // Removed before the host is asked, so the view hears nothing more from here on. A `subscribe`
    // still waiting for its answer sees the gap and detaches once more.
    connection.listeners.delete(subscriptionId)
    await endSubscription(connection, listener)
  }

  async detachAll(): Promise<void> {
    this.#awaited.clear()
    // Copied first, because each `detach` deletes from the map.
    const listeners = [...(this.#current()?.listeners.values() ?? [])]
    await Promise.all(listeners.map(({ request }) => this.detach(request)))
  }
}

/** A host that is gone has let go of it already. */
async function endSubscription(
  connection: HostConnection,
  { request, context }: TerminalListener,
): Promise<void> {
  // `request` also rejects when the connection has ended or the context was dropped, so that ends
  // here quietly too.
  await connection.request('terminalDetach', request, context).catch(() => undefined)
}

function isSubscription(value: unknown): value is TerminalSubscription {
  return jsonObject(value) && typeof value.subscriptionId === 'string'
}
