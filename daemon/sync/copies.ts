/**
 * Which of the account's stores have copies on this device: the person's own, and that of each workspace
 * that they belong to. A copy is on the list of stores, and shows, once it is whole.
 */

import type { SyncStore } from '@zarvo/contracts/cloud/devices'
import type { Store } from '@zarvo/content-engine'
import type { Cloud, Secrets, SignedIn } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { holdStore, releaseStore, storesOf } from '../store-list/index.ts'
import { openStores } from '../stores/index.ts'
import type { OriginLink } from './round.ts'
import { exportUnsent, hasUnsent, keepUnsent } from './unsent.ts'

export interface Copies {
  personal(signedIn: SignedIn): Store | undefined
  /** The same, which begins empty when there is none. */
  startPersonal(signedIn: SignedIn): Store
  /** Those of workspaces. */
  shared(signedIn: SignedIn): Store[]
  all(signedIn: SignedIn): Store[]
  /** Erases what is no longer there for the person at the cloud, and gives the stores that have no copy. */
  compare(signedIn: SignedIn): Promise<string[]>
  /** Makes the copy of a workspace's store, unless that says by now that it is none. */
  begin(storeId: string): Promise<Store | undefined>
  /** What the cloud does not have, as a file that people keep. */
  unsent(signedIn: SignedIn): string
  hold(store: Store, signedIn: SignedIn): void
  /** What the cloud does not have is kept among the backups first. */
  erase(stores: readonly Store[], signedIn: SignedIn): void
}

interface CopiesOptions {
  cloud: Cloud
  secrets: () => Secrets | undefined
  link: OriginLink
}

const BEGINNING = { after: { changed: 0, position: 0 }, since: 0 }

export function openCopies(context: Context, { cloud, secrets, link }: CopiesOptions): Copies {
  const { folder, now } = context.system
  const state = context.use(openState)
  const stores = context.use(openStores)

  const listed = ({ accountId }: SignedIn, kind: string) =>
    storesOf(state, accountId)
      .filter((store) => store.kind === kind && store.role === 'replica')
      .flatMap(({ storeId }) => stores.get(storeId) ?? [])

  const copies: Copies = {
    personal: (signedIn) =>
      listed(signedIn, 'personal').find(({ identity }) => identity.storeId === signedIn.storeId),
    startPersonal: ({ storeId, accountId }) =>
      stores.copyOf({ kind: 'personal', storeId, accountId, role: 'replica' }),
    shared: (signedIn) => listed(signedIn, 'workspace'),
    all(signedIn) {
      const own = copies.personal(signedIn)
      return [...(own ? [own] : []), ...copies.shared(signedIn)]
    },
    async compare(signedIn) {
      const rows = await cloud.ask<SyncStore[]>('/api/sync_stores?kind=workspace&_limit=1000', {
        secrets: secrets(),
      })
      const present = new Set(rows.map(({ id }) => id))
      const held = listed(signedIn, 'workspace')
      const known = new Set(held.map(({ identity }) => identity.storeId))
      const gone = held.filter(({ identity }) => !present.has(identity.storeId))
      copies.erase(gone, signedIn)
      return [...present].filter((storeId) => !known.has(storeId))
    },
    /** A workspace's store says by itself what its copies have to know of it. */
    async begin(storeId) {
      const { workspace } = await link.log({ storeId, ...BEGINNING })
      return (
        workspace && stores.copyOf({ kind: 'workspace', storeId, role: 'replica', ...workspace })
      )
    },
    unsent: (signedIn) =>
      exportUnsent(copies.all(signedIn), signedIn, { bytes: stores.bytes, now: now() }),
    hold({ identity: { kind, storeId } }, { accountId }) {
      holdStore(state, { kind, storeId, accountId, role: 'replica' })
    },
    erase(gone, signedIn) {
      if (gone.some(hasUnsent)) {
        keepUnsent(folder.backups, gone, signedIn, { bytes: stores.bytes, now: now() })
      }
      for (const { identity, replica } of gone) {
        releaseStore(state, identity.storeId)
        // Other processes may have its file open.
        replica.clear()
      }
    },
  }
  return copies
}
