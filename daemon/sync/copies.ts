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

export interface Copies {
  personal(signedIn: SignedIn): Store | undefined
  /** The same, which begins empty when there is none. */
  startPersonal(signedIn: SignedIn): Store
  /** Those of workspaces. */
  shared(signedIn: SignedIn): Store[]
  /** Begins what is new at the cloud, and gives what is no longer there for the person. */
  compare(signedIn: SignedIn): Promise<{ begun: Store[]; gone: Store[] }>
  hold(store: Store, signedIn: SignedIn): void
  /** Takes a copy off the list and empties it; other processes may have its file open. */
  erase(store: Store): void
}

interface CopiesOptions {
  cloud: Cloud
  secrets: () => Secrets | undefined
  link: OriginLink
}

const BEGINNING = { after: { changed: 0, position: 0 }, since: 0 }

export function openCopies(context: Context, { cloud, secrets, link }: CopiesOptions): Copies {
  const state = context.use(openState)
  const stores = context.use(openStores)

  const listed = ({ accountId }: SignedIn, kind: string) =>
    storesOf(state, accountId)
      .filter((store) => store.kind === kind && store.role === 'replica')
      .flatMap(({ storeId }) => stores.get(storeId) ?? [])

  /** A workspace's store says by itself what its copies have to know of it. */
  async function begin(storeId: string): Promise<Store[]> {
    const { workspace } = await link.log({ storeId, ...BEGINNING })
    if (!workspace) return []
    return [stores.copyOf({ kind: 'workspace', storeId, role: 'replica', ...workspace })]
  }

  return {
    personal: (signedIn) =>
      listed(signedIn, 'personal').find(({ identity }) => identity.storeId === signedIn.storeId),
    startPersonal: ({ storeId, accountId }) =>
      stores.copyOf({ kind: 'personal', storeId, accountId, role: 'replica' }),
    shared: (signedIn) => listed(signedIn, 'workspace'),
    async compare(signedIn) {
      const rows = await cloud.ask<SyncStore[]>('/api/sync_stores?kind=workspace&_limit=1000', {
        secrets: secrets(),
      })
      const present = new Set(rows.map(({ id }) => id))
      const held = listed(signedIn, 'workspace')
      const known = new Set(held.map(({ identity }) => identity.storeId))
      const begun: Store[] = []
      for (const storeId of present) if (!known.has(storeId)) begun.push(...(await begin(storeId)))
      return { begun, gone: held.filter(({ identity }) => !present.has(identity.storeId)) }
    },
    hold({ identity: { kind, storeId } }, { accountId }) {
      holdStore(state, { kind, storeId, accountId, role: 'replica' })
    },
    erase({ identity, replica }) {
      releaseStore(state, identity.storeId)
      replica.clear()
    },
  }
}
