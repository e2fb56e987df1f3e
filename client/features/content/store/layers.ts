/**
 * The two layers of what this window holds: what the service listed or saved, and over it what the
 * window's own pending operations are expected to do. Only the upper one is shown, and only the
 * lower one is written from, so that no pending change becomes another one's ground.
 */

import type { ContentOperation, ContentReceipt } from '@zarvo/contracts/daemon/content/operation'
import type {
  CatalogueResource,
  ContentResource,
  ContentTombstone,
} from '@zarvo/content-domain/resources'
import { ContentLists, type ListChange } from './lists.ts'

/** What was saved while a listing was being read, which cannot hold it yet. */
interface SettledEntry {
  /** The time after the settling, in settlings. */
  at: number
  resources: readonly (ContentResource | ContentTombstone)[]
  created: readonly string[]
}

/** The listed layer, for whoever works out what an operation has to expect. */
export interface ListedContent {
  resource(id: string): ContentResource | undefined
  catalogue(id: string): readonly CatalogueResource[]
}

export interface LayerOptions {
  isKnown: (storeId: string) => boolean
  /** Shows the lists; they are never changed afterwards. */
  show: (lists: ContentLists, predictions: ReadonlyMap<string, readonly ListChange[]>) => void
}

export function createLayers({ isKnown, show }: LayerOptions) {
  let listed = new ContentLists(isKnown)
  const predictions = new Map<string, readonly ListChange[]>()
  let clock = 0
  /** How many listings that began at a time are still being read. */
  const reads = new Map<number, number>()
  let settled: SettledEntry[] = []

  /** The upper layer as it was shown last; the lower one itself while nothing is pending. */
  let shown = listed

  function publish(): void {
    listed.seal()
    shown = predictions.size > 0 ? listed.layer() : listed
    for (const changes of predictions.values()) shown.predict(changes)
    show(shown, predictions)
  }

  /** Takes over a listing that began at a time, with all that was saved since then. */
  function relist(mark: number, take: () => void): void {
    take()
    for (const { at, resources, created } of settled) {
      if (at > mark) listed.putAll(resources, { guarded: true, created })
    }
    listed.forgetOrphans()
    publish()
  }

  const listedContent: ListedContent = {
    resource: (id) => listed.find(id),
    catalogue: (id) => listed.catalogues.get(id) ?? [],
  }

  return {
    listed: listedContent,

    reset(): void {
      listed = new ContentLists(isKnown)
      predictions.clear()
      settled = []
      publish()
    },

    forgetStores(): void {
      listed.forgetStores()
      publish()
    },

    /** Marks the start of a listing; every one is ended, whatever became of it. */
    beginRead(): number {
      reads.set(clock, (reads.get(clock) ?? 0) + 1)
      return clock
    },

    endRead(mark: number): void {
      const left = (reads.get(mark) ?? 0) - 1
      if (left > 0) reads.set(mark, left)
      else reads.delete(mark)
      const oldest = Math.min(...reads.keys())
      settled = settled.filter(({ at }) => at > oldest)
    },

    relistWorks(storeId: string, items: readonly ContentResource[], mark = clock): void {
      const works = items.filter((item) => item.kind === 'work')
      relist(mark, () =>
        listed.relist(storeId, {
          works: works.filter(({ container }) => container !== 'base'),
          bases: works.filter(({ container }) => container === 'base'),
        }),
      )
    },

    relistCatalogue(id: string, items: readonly ContentResource[], mark = clock): void {
      relist(mark, () => listed.relistCatalogue(id, items))
    },

    relistShared(storeId: string, items: readonly ContentResource[]): void {
      listed.relist(storeId, {
        shared: items.filter(({ kind }) => !LISTED_OTHERWISE.has(kind)),
        detachedRuzavures: items.filter((item) => item.kind === 'ruzavure'),
      })
      publish()
    },

    predict(operationId: string, changes: readonly ListChange[]): void {
      if (changes.length === 0) return
      const isLast = shown !== listed && !predictions.has(operationId)
      predictions.set(operationId, changes)
      if (!isLast) {
        publish()
        return
      }
      // Hundreds of items may be moved at once: each lays its own change over the others.
      shown.seal()
      shown.predict(changes)
      show(shown, predictions)
    },

    forget(operationId: string): void {
      if (predictions.delete(operationId)) publish()
    },

    /**
     * Puts what an operation saved in the place of its prediction. Answers false when something was
     * left out, since what holds it now is not listed yet.
     */
    settle(
      operationId: string,
      resources: SettledEntry['resources'],
      created: readonly string[] = [],
    ): boolean {
      predictions.delete(operationId)
      // A Desk that came in through the feed may have been filled by others since.
      const opened = created.filter((id) => !listed.find(id))
      const isWhole = listed.putAll(resources, { guarded: true, created: opened })
      clock += 1
      if (reads.size > 0) settled.push({ at: clock, resources, created: opened })
      publish()
      return isWhole
    },

    /**
     * Shows the names of a saved rename before the change feed was read. An item that changed
     * since the operation was made keeps what it has.
     */
    acknowledgeRenames({ commands, revisions }: ContentOperation, receipt: ContentReceipt): void {
      if (!commands.every(({ type }) => type === 'rename')) return
      const renamed = commands.flatMap((command): ContentResource[] => {
        const item = listed.find(command.id)
        const revision = receipt.revisions[command.id]
        if (command.type !== 'rename' || !item || item.revision !== revisions[command.id]) return []
        if (revision === undefined || revision <= item.revision) return []
        const { savedAt: updatedAt } = receipt
        return [{ ...item, title: command.title.trim(), revision, updatedAt }]
      })
      listed.putAll(renamed)
      publish()
    },
  }
}

/** What stands at a store's root without being shared by itself. */
const LISTED_OTHERWISE: ReadonlySet<string> = new Set(['work', 'policy', 'ruzavure', 'view'])
