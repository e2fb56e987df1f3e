/**
 * The window's one copy of how items relate. Saved text is read for its links anew, so that a change
 * anywhere can change relations anywhere: they all become stale together.
 */
import { Listeners } from '@zarvo/basics/listeners'
import type { ConnectedResult, ContentAnswer, PredicateEntry } from '@zarvo/content-domain/answers'
import type {
  ConnectedQuery,
  RelationsQuery,
} from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { createKeptAnswers } from './kept-answers.ts'

const MAX_LISTS = 128

export type RelationPage = ContentAnswer<'relations'>

const keyOf = ({ ref: item, direction, predicate = '', cursor = '', limit = 0 }: RelationsQuery) =>
  JSON.stringify([item.storeId, item.resourceId, direction, predicate, cursor, limit])

const connectedKey = ({ ref: item, group, cursor = '', limit = 0 }: ConnectedQuery) =>
  JSON.stringify([item.storeId, item.resourceId, group ?? '', cursor, limit])

export const useRelationsStore = defineStore('relations', () => {
  /** Rises with every change; views watch it and ask again. */
  const revision = ref(0)
  const now = () => revision.value
  const lists = createKeptAnswers<RelationPage>(MAX_LISTS, now)
  const connectedLists = createKeptAnswers<ConnectedResult>(MAX_LISTS, now)
  const predicateLists = createKeptAnswers<PredicateEntry[]>(MAX_LISTS, now)
  const changes = new Listeners<void>()

  return {
    lists: lists.kept,
    connectedLists: connectedLists.kept,
    revision,

    list: (bridge: ContentBridge, query: RelationsQuery) =>
      lists.ask(keyOf(query), () => bridge.request({ method: 'relations', query })),
    /** What reaches an item through others as well, in groups. */
    connected: (bridge: ContentBridge, query: ConnectedQuery) =>
      connectedLists.ask(connectedKey(query), () => bridge.request({ method: 'connected', query })),
    /** Every way in which items of a store can relate. */
    predicates: (bridge: ContentBridge, storeId: string) =>
      predicateLists.ask(storeId, () => bridge.request({ method: 'predicates', storeId })),
    cached: (query: RelationsQuery) => lists.fresh(keyOf(query)),

    invalidate(): void {
      revision.value += 1
      changes.tell()
    },
    /** Hides a relation that is being removed. Should it stay, the next reading brings it back. */
    removeOptimistic(id: string): void {
      lists.rewrite((page) => ({ ...page, items: page.items.filter((entry) => entry.id !== id) }))
      changes.tell()
    },
    onChange: changes.add,
  }
})
