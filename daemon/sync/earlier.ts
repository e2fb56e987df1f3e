/**
 * What was written on this computer before the person had an account at the cloud in use: without any
 * account, or with one that this computer keeps by itself. They say whether it joins the account's
 * content; a copy of it stays among the backups either way.
 */

import { type Store, storeIdsIn } from '@zarvo/content-engine'
import type { Earlier } from '@zarvo/content-engine/surface'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { releaseStore } from '../store-list/index.ts'
import { openStores } from '../stores/index.ts'
import { keepStore } from './backups.ts'

export interface EarlierContent {
  /** How much there was at the last look. */
  counts: Earlier | undefined
  /** Answers whether there is any. */
  look(): boolean
  join(copy: Store): void
  setAside(): void
}

export function openEarlier(context: Context): EarlierContent {
  const { folder, now, log } = context.system
  const state = context.use(openState)
  const stores = context.use(openStores)

  function present(): Store[] {
    return storeIdsIn(folder.stores).flatMap((storeId) => {
      try {
        const store = stores.open(storeId)
        const { kind, role } = store.identity
        return kind === 'personal' && role === 'origin' && store.earlier ? store : []
      } catch (failure) {
        log.fault(failure)
        return []
      }
    })
  }

  const keepCopy = (store: Store) => keepStore(folder.backups, store, stores.bytes, now())

  function takeAway(store: Store) {
    releaseStore(state, store.identity.storeId)
    stores.empty(store)
  }

  const earlier: EarlierContent = {
    counts: undefined,
    look() {
      const all = present().flatMap((store) => store.earlier ?? [])
      const sum = (field: keyof Earlier) => all.reduce((total, counts) => total + counts[field], 0)
      earlier.counts = all.length > 0 ? { desks: sum('desks'), items: sum('items') } : undefined
      return earlier.counts !== undefined
    },
    join(copy) {
      for (const store of present()) {
        keepCopy(store)
        copy.replica.send(store.commitsToJoin(copy.identity.storeId))
        takeAway(store)
      }
      earlier.counts = undefined
    },
    setAside() {
      for (const store of present()) {
        keepCopy(store)
        takeAway(store)
      }
      earlier.counts = undefined
    },
  }
  return earlier
}
