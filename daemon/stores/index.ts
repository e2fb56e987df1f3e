/**
 * Which content stores this device holds and for whom, and the one road of every content request to
 * the engine that keeps them. Stores open at their first use and stay open as long as the process.
 */

import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import {
  contentRequest,
  createStore,
  type HeldStores,
  openStore,
  type Store,
  type StoreServices,
  type Viewer,
} from '@zarvo/content-engine'
import type { Ground } from '../base/ground.ts'
import { openState } from '../base/state.ts'
import { openPlugins } from '../plugins/index.ts'
import { openSignals } from '../signals/index.ts'
import { openBytes } from './bytes.ts'

export { announcedSaves } from './announced-saves.ts'

export interface Stores extends HeldStores {
  /** Answers a content request of the person. */
  request(request: ContentRequest): unknown
  /** Lets go of what nobody will look for. It may take long, and belongs in no request. */
  keepUp(): void
  close(): void
}

export function openStores(ground: Ground): Stores {
  const { folder, now, log } = ground.surroundings
  const state = ground.use(openState)
  const signals = ground.use(openSignals)
  const open = new Map<string, Store>()

  const bytes = openBytes(folder.bytes, now)
  const services: StoreServices = {
    bytes,
    clock: now,
    declarations: () => ground.use(openPlugins).declarations(),
    committed: () => signals.ring(),
    fault: (failure) => log.fault(failure),
  }
  const pathOf = (storeId: string) => join(folder.stores, `${storeId}.sqlite`)

  /** Nobody can sign in yet, so everything here belongs to whoever uses this computer. */
  const viewer: Viewer = {}

  function heldIds(): string[] {
    return state
      .all<{ storeId: string }>(`SELECT storeId FROM stores ORDER BY kind = 'workspace', storeId`)
      .map(({ storeId }) => storeId)
  }

  function opened(storeId: string): Store {
    const store = open.get(storeId) ?? openStore(pathOf(storeId), services)
    open.set(storeId, store)
    return store
  }

  /** The personal store exists from the first look at it on, before any account does. */
  function personalId(): string {
    const known = () =>
      state.get<{ storeId: string }>(`SELECT storeId FROM stores WHERE kind = 'personal'`)?.storeId
    return (
      known() ??
      state.write(() => {
        const present = known()
        if (present) return present
        const storeId = randomUUID()
        const identity = { kind: 'personal', storeId, role: 'origin' } as const
        open.set(storeId, createStore(pathOf(storeId), identity, services))
        state.run(
          `INSERT INTO stores (storeId, kind, role) VALUES (?, 'personal', 'origin')`,
          storeId,
        )
        return storeId
      })
    )
  }

  const held: HeldStores = {
    personal: () => opened(personalId()),
    all() {
      personalId()
      return heldIds().map(opened)
    },
    get: (storeId) => (heldIds().includes(storeId) ? opened(storeId) : undefined),
  }

  return {
    ...held,
    request: (request) => contentRequest(held, request, viewer),
    keepUp() {
      const named = new Set<string>()
      for (const store of held.all()) {
        store.thinVersions()
        for (const digest of store.namedBytes()) named.add(digest)
      }
      bytes.dropAllBut(named)
    },
    close() {
      for (const store of open.values()) store.close()
    },
  }
}
