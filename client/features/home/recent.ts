/**
 * What changed last among the notes, files, web links and canvas pages of all the person's stores. The
 * cloud's search tells, so that every device shows the same; nothing of it is kept on the device.
 */
import {
  RECENT_KINDS,
  type StoreSearchHit,
  type StoreSearchQuery,
} from '@zarvo/contracts/cloud/search'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

const LIMIT = 8
const LATEST: StoreSearchQuery = {
  text: '',
  kinds: [...RECENT_KINDS].sort(),
  limit: LIMIT,
  order: 'recent',
}

export interface RecentItem extends StoreSearchHit {
  storeId: string
  updatedAt: string
}

/** The cloud's client loads with the first question. */
async function latestOf(storeId: string): Promise<RecentItem[]> {
  const { cloud } = await import('@zarvo/modules/cloud')
  const { hits } = await cloud.search(storeId, LATEST)
  return hits.flatMap(({ updatedAt, ...hit }) => (updatedAt ? { ...hit, storeId, updatedAt } : []))
}

/** Newest first; what changed at the same moment stands in a fixed order. */
function newestFirst(a: RecentItem, b: RecentItem): number {
  if (a.updatedAt === b.updatedAt) return a.id < b.id ? -1 : 1
  return a.updatedAt < b.updatedAt ? 1 : -1
}

export const useHomeStore = defineStore('home', () => {
  const recent = shallowRef<readonly RecentItem[]>([])
  const state = ref<'idle' | 'loading' | 'ready' | 'partial' | 'offline'>('idle')
  /** Rises when what was read may no longer hold. */
  const revision = ref(0)
  /** The stores whose items show, and the revision at which they were read. */
  let loaded = { key: '', revision: -1 }
  let reading = { ...loaded, ended: Promise.resolve() }

  async function read(storeIds: readonly string[], key: string, at: number): Promise<void> {
    if (recent.value.length === 0 || key !== loaded.key) state.value = 'loading'
    const answers = await Promise.allSettled(storeIds.map(latestOf))
    if (at !== revision.value || key !== reading.key) return

    const pages = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []))
    if (pages.length === 0) {
      if (key !== loaded.key) recent.value = []
      state.value = 'offline'
      return
    }
    recent.value = pages.flat().toSorted(newestFirst).slice(0, LIMIT)
    state.value = pages.length < answers.length ? 'partial' : 'ready'
    loaded = { key, revision: at }
  }

  return {
    recent,
    state,
    revision,

    /** Resolves once the list is that of these stores; it never fails. */
    async loadRecent(stores: readonly string[]): Promise<void> {
      const storeIds = [...new Set(stores)].sort()
      const key = storeIds.join()
      const isOf = (known: typeof loaded) => known.key === key && known.revision === revision.value
      if (storeIds.length === 0) {
        recent.value = []
        state.value = 'ready'
      } else if (!isOf(loaded)) {
        if (!isOf(reading)) {
          reading = { key, revision: revision.value, ended: Promise.resolve() }
          reading.ended = read(storeIds, key, revision.value)
        }
        await reading.ended
      }
    },

    /** The list stays until a later read answers. */
    invalidate: () => void (revision.value += 1),
  }
})
