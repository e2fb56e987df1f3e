/** Puts what an operation saved into the store's lists. */

import type { ContentOperation, ContentReceipt } from '@zarvo/contracts/daemon/content/operation'
import { isCatalogueKind } from '@zarvo/content-domain/resources'
import type { Feed } from '../reading/feed.ts'
import type { Listing } from '../reading/listing.ts'
import type { NavigationState } from '../state.ts'
import { affectedWorks, changesCatalogue } from './affected.ts'

export function createSettling(state: NavigationState, listing: Listing, feed: Feed) {
  const { store } = state

  /**
   * One read of the change feed, where the operation stands, in place of listing its Desks again.
   * Answers false when the feed can't tell.
   */
  async function settleFromFeed(
    { operationId, storeId, commands }: ContentOperation,
    { sequence }: ContentReceipt,
  ): Promise<boolean> {
    const page = await feed.changes(storeId, sequence - 1).catch(() => undefined)
    const change = page?.changes.find(({ receipt }) => receipt.operationId === operationId)
    if (!change) return false
    const created = commands.flatMap(({ type, id }) => (type === 'create-work' ? id : []))
    // A Desk that this window still only foresees is empty but for this operation; one that was made
    // in an earlier run, or came in through the feed, may have been filled since.
    const opened = created.filter(store.isPredictedCreate)
    // Somebody may have moved what holds the items: they show once the feed has come that far.
    if (store.settle(operationId, change.resources, opened)) feed.noteSettled(operationId)
    else feed.noteSaved(operationId)

    // What was saved into a Desk that was never opened shows with the rest of it.
    const works = change.resources.flatMap(({ kind, deletedAt, workId }) =>
      isCatalogueKind(kind) && deletedAt === undefined ? workId : [],
    )
    const unopened = [...new Set([...works, ...created])].filter((id) => store.isContainer(id))
    await Promise.allSettled(unopened.map((id) => listing.loadCatalogue(id)))
    return true
  }

  return async function settle(
    operation: ContentOperation,
    receipt: ContentReceipt,
  ): Promise<void> {
    if (changesCatalogue(operation)) {
      if (await settleFromFeed(operation, receipt)) return
      store.acknowledgeRenames(operation, receipt)
      await listing.refresh(await affectedWorks(state, operation))
      await listing.refreshed()
    }
    feed.noteSaved(operation.operationId)
  }
}
