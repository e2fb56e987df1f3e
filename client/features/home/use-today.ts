/** Reads one of today's lists from every store that the window holds. */
import { onScopeDispose, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../content/index.ts'

/** Rows that show of a list. */
const SHOWN = 8

export interface HomeListRead<Row> {
  rows: readonly Row[]
  /** How many there are in all. */
  total: number
  loaded: boolean
  /** No store answered. */
  failed: boolean
}

export interface TodayOptions<Item, Row> {
  navigation: ContentNavigation
  /** The day; another one is read anew. */
  today: () => string
  query: (storeId: string) => Promise<{ items: readonly Item[] }>
  /** Those that are for today, in their order. */
  choose: (items: readonly Item[]) => readonly Row[]
  onChange: (listener: () => void) => () => void
}

export function useToday<Item, Row>(options: TodayOptions<Item, Row>) {
  const { navigation, today, query, choose } = options
  const read = shallowRef<HomeListRead<Row>>({ rows: [], total: 0, loaded: false, failed: false })
  /** Only the newest reading counts. */
  let reading = 0

  async function load(): Promise<void> {
    const current = ++reading
    const { storeIds } = navigation
    if (storeIds.size === 0) return
    const answers = await Promise.allSettled([...storeIds].map(query))
    if (current !== reading) return
    const items = answers.flatMap((answer) =>
      answer.status === 'fulfilled' ? answer.value.items : [],
    )
    const rows = choose(items)
    const failed = answers.every(({ status }) => status === 'rejected')
    read.value = { rows: rows.slice(0, SHOWN), total: rows.length, loaded: true, failed }
  }

  watch([() => [...navigation.storeIds].join(), today], () => void load(), { immediate: true })
  onScopeDispose(options.onChange(() => void load()))
  onScopeDispose(() => reading++)
  return read
}
