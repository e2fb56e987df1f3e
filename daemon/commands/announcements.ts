/**
 * Tells a client what was saved or moved by any process of the service: what a window has to read
 * again, never what changed in it.
 */

import type { ExecutionAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import type { Context } from '../base/context.ts'
import { openSignals, type Signal, SIGNALS } from '../signals/index.ts'
import { announcedSaves, openStores } from '../stores/index.ts'

/** What a signal is to a window. Whoever follows hears of the others by listeners of their own. */
const ANNOUNCED = new Map<Signal, ExecutionAnnouncement>([
  ['endpoint', { type: 'endpoint' }],
  ['sessions-elsewhere', { type: 'endpoint' }],
  ['sync', { type: 'sync' }],
  ['account', { type: 'account' }],
  ['notifications', { type: 'notifications' }],
  ['environment', { type: 'environment' }],
  ['browsers', { type: 'browsers' }],
  ['calendar-sync', { type: 'calendar-sync' }],
])

/** What to do at a signal in place of announcing it, told how often it was raised since the last look. */
export type SignalListeners = Partial<Record<Signal, (times: number) => void>>

/** Announces everything from now on, and first of all that the listener should read the endpoint. */
export function followAnnouncements(
  context: Context,
  announce: (announcement: ExecutionAnnouncement) => void,
  listeners: SignalListeners = {},
): () => void {
  const signals = context.use(openSignals)
  const stores = context.use(openStores)
  let heard = signals.counts()
  const told = new Map<string, number>()
  const beginAtPresent = () => {
    for (const { identity, sequence } of stores.existing()) {
      if (!told.has(identity.storeId)) told.set(identity.storeId, sequence)
    }
  }

  function lookAtSignals() {
    const before = heard
    heard = signals.counts()
    // Windows start anew with another account, and read its stores as they stand.
    if (heard.account !== before.account) beginAtPresent()
    for (const signal of SIGNALS) {
      const times = (heard[signal] ?? 0) - (before[signal] ?? 0)
      const announcement = ANNOUNCED.get(signal)
      if (times === 0) continue
      if (listeners[signal]) listeners[signal](times)
      else if (announcement) announce(announcement)
    }
  }

  function lookAtStores() {
    for (const store of stores.existing()) {
      const { storeId } = store.identity
      const { sequence } = store
      const last = told.get(storeId) ?? 0
      // A store that went back was restored from a copy: everything in it may be another.
      const after = sequence < last ? 0 : last
      told.set(storeId, after)
      if (sequence === after) continue
      for (const save of announcedSaves(storeId, after, store.announcements(after))) {
        announce(save)
        told.set(storeId, save.cursor)
      }
    }
  }

  beginAtPresent()
  const stop = signals.listen(() => {
    lookAtSignals()
    lookAtStores()
  })
  // Last, so that whatever the client does upon it is heard at once.
  announce({ type: 'endpoint' })
  return stop
}
