/**
 * Follows the change feeds of the stores. An announcement says how far a feed has come; the window
 * reads up to there, publishes what was saved and tells its followers what others saved.
 */

import { Listeners } from '@zarvo/basics/listeners'
import { Pauses } from '@zarvo/basics/pauses'
import type { ContentChange } from '@zarvo/content-domain/answers'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { RecentIds } from '../recent-ids.ts'
import type { NavigationState } from '../state.ts'
import type { FollowedChanges, SkippedChanges } from '../surface.ts'
import type { Listing } from './listing.ts'
import type { OpenDocuments } from './open-documents.ts'

/** With more changes than this to catch up on, listing again is quicker. */
const FEED_CATCH_UP = 500
/** How many of its own saves of each kind a window remembers. */
const OWN_REMEMBERED = 1000

/** Positions in one store's feed. */
interface FeedPosition {
  /** Up to where this window published the changes. */
  cursor: number
  /** Up to where it has to read. */
  target: number
  reading?: Promise<boolean>
  /** Between reads that fail. */
  pauses: Pauses
}

export type Feed = ReturnType<typeof createFeed>

export function createFeed(
  { store, timers }: NavigationState,
  listing: Listing,
  documents: OpenDocuments,
) {
  const positions = new Map<string, FeedPosition>()
  /** By store: the furthest position ever announced; it only grows. */
  const announced = new Map<string, number>()
  /** By store: where its feed ended before the window listed it. */
  const begun = new Map<string, number>()
  const followers = new Listeners<FollowedChanges>()
  const skips = new Listeners<SkippedChanges>()
  /** Own operations whose saved items were published already. */
  const ownSettled = new RecentIds(OWN_REMEMBERED)
  /** Other own operations: followers need not hear of them. */
  const ownSaved = new RecentIds(OWN_REMEMBERED)

  async function follow({
    storeId,
    after,
    cursor,
  }: Omit<ContentAnnouncement, 'type'>): Promise<boolean> {
    const known = positions.get(storeId)
    // A positioned announcement follows one without positions.
    if (after === undefined || cursor === undefined) return known !== undefined
    const furthest = announced.get(storeId) ?? 0
    announced.set(storeId, Math.max(furthest, cursor))
    const position = known ?? { cursor: after, target: cursor, pauses: new Pauses(1000, 32_000) }
    positions.set(storeId, position)
    // A feed that goes back has started over.
    if (cursor < furthest) Object.assign(position, { cursor: after, target: cursor })
    else position.target = Math.max(position.target, cursor)

    position.reading ??= read(storeId, position)
    return position.reading
  }

  /** Answers false when the window has to list again. */
  async function read(storeId: string, position: FeedPosition): Promise<boolean> {
    // Lets the caller note this as the running read, which ends together with its last step: an
    // announcement either still reaches it or starts the next one.
    await Promise.resolve()
    try {
      const isCaughtUp = await catchUp(storeId, position)
      position.pauses.reset()
      return isCaughtUp
    } catch {
      readLater(storeId, position)
      return false
    } finally {
      position.reading = undefined
    }
  }

  /** The caller lists again, which may fail as well; nothing may be missing for good. */
  function readLater(storeId: string, position: FeedPosition): void {
    timers.after(position.pauses.next(), () => {
      if (position.cursor < position.target) position.reading ??= read(storeId, position)
    })
  }

  async function catchUp(storeId: string, position: FeedPosition): Promise<boolean> {
    // What is saved in a store before the window knows it comes with the first listing.
    while (store.isKnownStore(storeId) && position.cursor < position.target) {
      if (position.target - position.cursor > FEED_CATCH_UP) {
        position.cursor = position.target
        skip(storeId)
        return false
      }
      const { home } = store
      const { cursor: after } = position
      const page = await documents.changes(storeId, after)
      // The window or the feed started over while this was on its way.
      if (store.home !== home || position.cursor !== after) continue
      const resources = page.changes.flatMap((change) => publish(change))
      position.cursor = page.changes.length > 0 ? page.cursor : position.target
      if (resources.length > 0) followers.tell({ storeId, resources })
    }
    return true
  }

  /** A feed answers where it ends to whoever asks for what comes after everything. */
  async function endOf(storeId: string): Promise<number | undefined> {
    const page = await documents.changes(storeId, Number.MAX_SAFE_INTEGER).catch(() => undefined)
    return page?.cursor
  }

  /** Answers whether any store could be asked. */
  async function eachStore(act: (storeId: string, end: number) => unknown): Promise<boolean> {
    const acts = [...store.storeIds].map(async (storeId) => {
      const end = await endOf(storeId)
      if (end !== undefined) await act(storeId, end)
      return end !== undefined
    })
    return (await Promise.all(acts)).some(Boolean)
  }

  /** Call it before the stores are listed: what is saved later is missing in that. */
  const begin = () =>
    eachStore((storeId, end) => {
      if (!begun.has(storeId)) begun.set(storeId, end)
    })

  /** Nobody listened for a while, and whatever was announced then was never heard. */
  const resume = () =>
    eachStore(async (storeId, end) => {
      const after = positions.get(storeId)?.cursor ?? begun.get(storeId)
      if (after === undefined || after === end) return
      if (after > end) skip(storeId)
      else await follow({ storeId, workIds: [], after, cursor: end })
    })

  /** Shows what an operation saved, and answers what followers have to hear of it. */
  function publish({ receipt: { operationId }, resources }: ContentChange) {
    if (ownSettled.take(operationId)) return []
    store.settle(operationId, resources)
    return ownSaved.take(operationId) ? [] : resources
  }

  /** What is kept of a store may be stale anywhere, not only where something was announced. */
  function skip(storeId: string): void {
    const workIds = [...store.works, ...store.bases]
      .filter(({ homeStoreId }) => homeStoreId === storeId)
      .map(({ id }) => id)
    listing.refreshSoon(workIds.filter((id) => store.hasCatalogue(id)))
    skips.tell({ storeId, workIds })
  }

  return {
    follow,
    begin,
    resume,
    changes: documents.changes,
    onFollow: followers.add,
    onSkip: skips.add,
    noteSettled: (operationId: string) => ownSettled.add(operationId),
    noteSaved: (operationId: string) => ownSaved.add(operationId),
  }
}
