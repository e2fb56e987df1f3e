/** What the tab that leads does for the others: it asks on the channel what they ask of it. */

import type { RelayConnection, RelaySubscription } from './relay-connection.ts'
import { type TabMessage, wire } from './tab-messages.ts'

/**
 * Runs what other tabs ask on the leader's channel and posts each result back to the tab that
 * asked. Requests and subscriptions are kept by tab and id together. The service ends before its
 * channel closes, so that followers keep what they wait for and bring it to the next leader.
 */
export interface TabService {
  hear(message: TabMessage): void
  /** The channel goes, and whatever was asked is the next leader's to answer. */
  end(): void
}

export function serveTabs(
  channel: RelayConnection,
  tab: string,
  post: (message: TabMessage) => void,
): TabService {
  /** By the tab and what it calls its request. */
  const answering = new Set<string>()
  const subscriptions = new Map<string, RelaySubscription>()
  let isOver = false
  const placeOf = (from: string, id: string) => `${from}:${id}`

  function answer({ from, leader, rid, id, method, params }: TabMessage & { type: 'request' }) {
    const key = placeOf(from, rid)
    // Followers post their open requests again at every announcement of a leader, so one that
    // still runs must not be asked twice.
    if (leader !== tab || answering.has(key)) return
    answering.add(key)
    channel.request(method, params, { id }).then(
      (value) => {
        answering.delete(key)
        post({ type: 'reply', to: from, rid, ok: true, value })
      },
      (failure: unknown) => {
        // Closing the channel fails what is open. Without a reply, the request stays in its tab
        // for the next leader.
        if (isOver) return
        answering.delete(key)
        post({ type: 'reply', to: from, rid, ok: false, error: wire(failure) })
      },
    )
  }

  function subscribe({ from: to, sid, method, params }: TabMessage & { type: 'subscribe' }) {
    const key = placeOf(to, sid)
    // A repeated sid replaces its former subscription, or each event would arrive twice.
    cancel(key)
    const end = (error?: unknown) => {
      subscriptions.delete(key)
      post({ type: 'end', to, sid, ...(error !== undefined && { error: wire(error) }) })
    }
    try {
      const subscription = channel.subscribe(
        method,
        params,
        (data) => post({ type: 'event', to, sid, data }),
        end,
        (value) => post({ type: 'answer', to, sid, value }),
      )
      subscriptions.set(key, subscription)
    } catch (failure) {
      end(failure)
    }
  }

  function cancel(key: string) {
    subscriptions.get(key)?.cancel()
    subscriptions.delete(key)
  }

  return {
    hear(message) {
      if (message.type === 'request') answer(message)
      else if (message.type === 'subscribe') subscribe(message)
      else if (message.type === 'cancel') cancel(placeOf(message.from, message.sid))
      else if (message.type === 'bye') {
        // The colon closes the tab's part: `a1:` matches `a1:s` but not `a12:s`.
        const ofTab = placeOf(message.from, '')
        for (const key of subscriptions.keys()) if (key.startsWith(ofTab)) cancel(key)
      }
    },
    end() {
      isOver = true
      for (const key of subscriptions.keys()) cancel(key)
    },
  }
}
