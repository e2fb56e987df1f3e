/** How the content on this device stands with the cloud, as windows show it. */

import type { SyncStatus } from '@zarvo/contracts/daemon/account'
import type { Store } from '@zarvo/content-engine'
import type { SignedIn } from '../account/index.ts'
import type { Copies } from './copies.ts'
import type { EarlierContent } from './earlier.ts'
import type { Failure } from './link.ts'
import type { Rounds } from './rounds.ts'

const LISTED = 100

export interface StatusParts {
  copies: Copies
  earlier: EarlierContent
  rounds: Pick<Rounds, 'isReached' | 'isLong'>
  /** Of the last thing that somebody asked for. */
  failure: Failure | undefined
}

export function statusOf(signedIn: SignedIn, parts: StatusParts): SyncStatus {
  const { copies, earlier, rounds, failure } = parts
  const store = copies.personal(signedIn)
  // One more than is listed shows whether there are others: of 101 items, 100 are given with
  // `pendingCut`, while exactly 100 come without it.
  const items = store?.replica.pendingItems(LISTED + 1) ?? []
  return {
    state: stateOf(signedIn, store, rounds),
    storeId: signedIn.storeId,
    pending: store?.replica.pending ?? 0,
    pendingResources: items.slice(0, LISTED),
    ...(items.length > LISTED && { pendingCut: true }),
    attention: store?.replica.attention ?? [],
    workspaces: copies.shared(signedIn).map(({ replica }) => ({
      pending: replica.pending,
      attention: replica.attention.length,
    })),
    ...(!store && earlier.counts && { earlier: earlier.counts }),
    ...(failure && { failure }),
  }
}

/**
 * The first case that holds hides the later ones: with three changes pending and one needing
 * attention, the answer is 'needs-attention'.
 */
function stateOf(
  signedIn: SignedIn,
  store: Store | undefined,
  { isReached, isLong }: StatusParts['rounds'],
): SyncStatus['state'] {
  if (signedIn.isRemoved) return 'removed'
  if (!store) return 'preparing'
  // Hides pending changes and attention from the state only; the status still carries their
  // numbers.
  if (!isReached) return 'offline'
  if (store.replica.attention.length > 0) return 'needs-attention'
  // A short round with nothing pending stays 'synced', so the regular looks at the cloud do not
  // make the state flicker.
  return isLong || store.replica.pending > 0 ? 'syncing' : 'synced'
}
