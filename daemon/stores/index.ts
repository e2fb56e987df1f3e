/**
 * Which content stores this device holds and for whom, and the one road of every content request to
 * the engine that keeps them. Stores open at their first use and stay open as long as the process.
 */

import { randomUUID } from 'node:crypto'
import { existsSync, rmSync } from 'node:fs'
import { Refusal } from '@zarvo/basics/refusal'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import {
  type Bytes,
  bytesInUse,
  contentRequest,
  createReplica,
  createStore,
  keepUpStores,
  type HeldStores,
  openBytes,
  openStore,
  type Store,
  type StoreIdentity,
  storePath,
  type StoreServices,
  waitingStore,
} from '@zarvo/content-engine'
import { openAccount } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { openPlugins } from '../plugins/index.ts'
import { openSignals } from '../signals/index.ts'
import { allStoreIds, holdStore, storesOf } from '../store-list/index.ts'
import { keepReserve, useReserve } from './reserve.ts'

export { announcedSaves } from './announced-saves.ts'

export interface Stores extends HeldStores {
  /** Answers a content request of the person. */
  request(request: ContentRequest): unknown
  /** The person's stores as far as there are any that open: whoever only looks makes none. */
  existing(): Store[]
  /**
   * The copy on this device of a store whose origin is elsewhere, which is made when there is none. It is
   * on no list, and shows to nobody, before `holdStore`.
   */
  copyOf(identity: StoreIdentity & { role: 'replica' }): Store
  /** Any store whose file is here, on the list or not. */
  open(storeId: string): Store
  /** Takes away all that a store on no list holds. One of an account goes on, as new. */
  empty(store: Store): void
  bytes: Bytes
  /** Lets go of what nobody will look for. It may take long, and belongs in no request. */
  keepUp(): void
  close(): void
}

export function openStores(context: Context): Stores {
  const { folder, now, log, followTimeZone } = context.system
  const state = context.use(openState)
  const signals = context.use(openSignals)
  const open = new Map<string, Store>()
  const unreadable = new Set<string>()

  const bytes = openBytes(folder.bytes, now)
  const services: StoreServices = {
    bytes,
    clock: now,
    declarations: () => context.use(openPlugins).declarations(),
    committed: () => signals.ring(),
    fault: (failure) => log.fault(failure),
  }
  const pathOf = (storeId: string) => storePath(folder.stores, storeId)

  const person = () => context.use(openAccount).person()
  const mine = () => storesOf(state, person()?.accountId)

  function opened(storeId: string): Store {
    const store = open.get(storeId) ?? openStore(pathOf(storeId), services)
    open.set(storeId, store)
    return store
  }

  /** Before anybody has signed in, the personal store exists from the first look at it on. */
  function personalId(): string {
    const known = () => mine().find(({ kind }) => kind === 'personal')?.storeId
    const present = known()
    if (present !== undefined) return present
    if (person()) throw new Refusal('Your content is still being made ready on this device.')
    const made = state.write(() => {
      const found = known()
      if (found !== undefined) return found
      const storeId = forgottenStore() ?? newStore()
      holdStore(state, { kind: 'personal', storeId, role: 'origin' })
      return storeId
    })
    // The store rang when it was made, but only now can others find it.
    signals.ring()
    return made
  }

  function newStore(): string {
    const storeId = randomUUID()
    const identity = { kind: 'personal', storeId, role: 'origin' } as const
    open.set(storeId, createStore(pathOf(storeId), identity, services))
    return storeId
  }

  /** A store that lies here and is on no list, as when that was lost. */
  const forgottenStore = () =>
    waitingStore(folder.stores, {
      claimed: allStoreIds(state),
      open: opened,
      fault: services.fault,
    })?.identity.storeId

  /**
   * Without those that cannot be read: the others are worth having. Each is noted once, since this is
   * asked at every change.
   */
  function existing(): Store[] {
    return mine().flatMap(({ storeId }) => {
      try {
        const store = opened(storeId)
        // A damaged file may open all the same.
        return store.sequence < 0 ? [] : store
      } catch (failure) {
        if (!unreadable.has(storeId)) log.fault(failure)
        unreadable.add(storeId)
        return []
      }
    })
  }

  const held: HeldStores = {
    personal: () => opened(personalId()),
    all() {
      personalId()
      return existing()
    },
    get: (storeId) =>
      mine().some((store) => store.storeId === storeId) ? opened(storeId) : undefined,
  }

  const dropBytes = () => bytes.dropAllBut(bytesInUse(folder.stores, allStoreIds(state)))

  return {
    ...held,
    existing,
    bytes,
    open: opened,
    empty({ identity }) {
      const { storeId } = identity
      open.get(storeId)?.close()
      open.delete(storeId)
      for (const end of ['', '-wal', '-shm']) rmSync(pathOf(storeId) + end, { force: true })
      // The cloud of this computer knows it by its id, for when the person comes back to that.
      const isOwned = identity.kind === 'personal' && identity.accountId !== undefined
      if (isOwned) open.set(storeId, createStore(pathOf(storeId), identity, services))
    },
    copyOf(identity) {
      const { storeId } = identity
      const path = pathOf(storeId)
      if (open.has(storeId) || existsSync(path)) return opened(storeId)
      const made = createReplica(path, identity, services)
      open.set(storeId, made)
      return made
    },
    request(request) {
      followTimeZone()
      const isFull = useReserve(folder.reserve, request)
      const answer = contentRequest(held, request, person() ?? {})
      // Elsewhere nobody waits for the room that a Desk took.
      if (isFull && request.method === 'purge') dropBytes()
      return answer
    },
    keepUp() {
      const steps = keepUpStores({
        path: folder.stores,
        storeIds: allStoreIds(state),
        open: opened,
        now: now(),
        fault: services.fault,
      })
      while (!steps.next().done) continue
      dropBytes()
      keepReserve(folder.reserve)
    },
    close() {
      for (const store of open.values()) store.close()
    },
  }
}
