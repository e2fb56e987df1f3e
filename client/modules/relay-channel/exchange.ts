/**
 * What a device asks over its channel. Requests survive a channel that drops: they go again on the next
 * one under their ids, and the environment answers what it has run already. Subscriptions start again.
 */

import { tell } from '@zarvo/basics/listeners'
import type {
  ChannelReply,
  ChannelRequest,
  ClientToEnvironment,
  EnvironmentToClient,
} from '@zarvo/contracts/relay'
import { RelayChannelError } from './error.ts'
import { randomId } from './random-id.ts'
import type { RelayConnection } from './relay-connection.ts'

interface Waiting {
  message: ChannelRequest
  /** Whether a channel carried it, so that the environment may have run it. */
  sent: boolean
  timer: ReturnType<typeof setTimeout>
  resolve(value: unknown): void
  reject(error: unknown): void
}

interface Subscription {
  /** The id of its present start. */
  id?: string
  method: string
  params: unknown
  onEvent(data: unknown): void
  onEnd?(error?: RelayChannelError): void
  onReply?(value: unknown): void
}

export interface Exchange extends Pick<RelayConnection, 'request' | 'subscribe'> {
  /** A channel has opened. `last` is the last request that the environment ran for this device. */
  resume(last: number): void
  hear(message: EnvironmentToClient): void
  /** From now on nothing is asked or answered. */
  end(error: RelayChannelError): void
}

/** `send` says whether a channel took the message, and fails for what no frame can hold. */
export function openExchange(
  send: (message: ClientToEnvironment) => boolean,
  timeoutMs: number,
): Exchange {
  const waiting = new Map<string, Waiting>()
  const subscriptions = new Set<Subscription>()
  /** The last number that a request was given. */
  let counter = 0
  /** Why nothing is answered any more. */
  let ended: RelayChannelError | undefined

  function sendRequest(request: Waiting) {
    try {
      if (send(request.message)) request.sent = true
    } catch (failure) {
      request.reject(failure)
    }
  }

  function start(subscription: Subscription) {
    const { method, params } = subscription
    const id = randomId()
    subscription.id = id
    counter += 1
    const more = params !== undefined && { params }
    try {
      send({ type: 'request', id, counter, method, ...more, subscribe: true })
    } catch (failure) {
      endSubscription(subscription, new RelayChannelError('invalid', String(failure)))
    }
  }

  function endSubscription(subscription: Subscription, error?: RelayChannelError) {
    subscriptions.delete(subscription)
    if (subscription.onEnd) tell(subscription.onEnd, error)
  }

  function find(id: string): Subscription | undefined {
    for (const subscription of subscriptions) if (subscription.id === id) return subscription
    return undefined
  }

  function hearEvent({ id, data, end }: Extract<EnvironmentToClient, { type: 'event' }>) {
    const subscription = find(id)
    if (!subscription) return
    if (data !== undefined) tell(subscription.onEvent, data)
    if (end) endSubscription(subscription)
  }

  function hearReply(reply: ChannelReply) {
    const request = waiting.get(reply.id)
    const subscription = request ? undefined : find(reply.id)
    if (reply.ok) {
      request?.resolve(reply.value)
      if (subscription?.onReply) tell(subscription.onReply, reply.value)
      return
    }
    const { code, message, cause } = reply.error
    const error = new RelayChannelError(code, message, cause, true)
    request?.reject(error)
    if (subscription) endSubscription(subscription, error)
  }

  return {
    request: (method, params, { id = randomId() } = {}) =>
      new Promise((resolve, reject) => {
        if (ended) return reject(ended)
        counter += 1
        const more = params !== undefined && { params }
        const settle =
          <Outcome>(outcome: (value: Outcome) => void) =>
          (value: Outcome) => {
            clearTimeout(own.timer)
            if (waiting.get(id) === own) waiting.delete(id)
            outcome(value)
          }
        const own: Waiting = {
          message: { type: 'request', id, counter, method, ...more },
          sent: false,
          timer: setTimeout(() => own.reject(new RelayChannelError('timeout')), timeoutMs),
          resolve: settle(resolve),
          reject: settle(reject),
        }
        waiting.set(id, own)
        sendRequest(own)
      }),

    subscribe(method, params, onEvent, onEnd, onReply) {
      if (ended) throw ended
      const subscription: Subscription = { method, params, onEvent, onEnd, onReply }
      subscriptions.add(subscription)
      start(subscription)
      return {
        cancel() {
          if (!subscriptions.delete(subscription) || subscription.id === undefined) return
          send({ type: 'cancel', id: subscription.id })
        },
      }
    },

    resume(last) {
      counter = Math.max(counter, last)
      // In the order in which they were asked: what was carried before keeps its number.
      const inOrder = [...waiting.values()].sort(
        (one, other) => one.message.counter - other.message.counter,
      )
      for (const { message, sent } of inOrder) if (!sent) message.counter = counter += 1
      for (const request of inOrder) sendRequest(request)
      for (const subscription of subscriptions) start(subscription)
    },

    hear(message) {
      if (message.type === 'reply') hearReply(message)
      else hearEvent(message)
    },

    end(error) {
      ended = error
      for (const { reject } of waiting.values()) reject(error)
      for (const subscription of subscriptions) endSubscription(subscription, error)
    },
  }
}
