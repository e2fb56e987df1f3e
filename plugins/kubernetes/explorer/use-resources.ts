/** The resources of one kind, a page at a time. Late answers to an older question change nothing. */
import { errorMessage } from '@zarvo/basics/error-message'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { PAGE_ROWS, type ResourcePage, type ResourceRow } from '../protocol.ts'
import type { Explorer } from './explorer.ts'

const FILTER_PAUSE = 200
const WATCH_PACE = 5000
const NOTHING: ResourcePage = { items: [], total: 0, page: 0, snapshot: '' }

/**
 * Rows are new objects after each reading, so they are compared by what names them. With nothing
 * selected the first comparison already fails, and `a` is not touched further.
 */
const isSame = (a: ResourceRow | undefined, b: ResourceRow) =>
  a?.name === b.name && a.namespace === b.namespace && a.type === b.type

export function useResources(explorer: Explorer) {
  const { ask, messages, run, running, error, tab, target, shown, wanted } = explorer
  const texts = computed(() => messages.value.explore)
  const read = shallowRef(NOTHING)
  const filter = ref('')
  const selected = shallowRef<ResourceRow>()
  const isWatching = ref(false)
  // Raised by each request, each reset and each keystroke in the filter. An answer counts only if
  // the number is still the one it was asked under.
  let version = 0
  let refreshing = false
  let pause: ReturnType<typeof setTimeout> | undefined

  function select(row: ResourceRow | undefined): void {
    selected.value = row
  }

  function reset(): void {
    version += 1
    read.value = NOTHING
    select(undefined)
  }

  /** What is selected stays so while it is listed. */
  async function refresh(): Promise<void> {
    if (!target.value.context) return
    const current = ++version
    const page = await ask<ResourcePage>('resources', {
      target: target.value,
      kind: shown.value.kind,
      page: read.value.page,
      filter: filter.value,
    })
    if (current !== version) return
    read.value = page
    // Takes the new row in place of the old one, so its status is current. If it is no longer on
    // the page, nothing is selected.
    select(page.items.find((row) => isSame(selected.value, row)))
  }

  async function turn(page: number): Promise<void> {
    // Pages are cut from the listing that the worker kept under this name, so turning runs no
    // command on the cluster. Without a listing there is nothing to turn.
    const { snapshot } = read.value
    if (!snapshot) return
    const current = ++version
    const asked = { snapshot, page, filter: filter.value }
    const answer = await ask<ResourcePage>('resources-page', asked)
    if (current !== version) return
    read.value = answer
    select(undefined)
  }

  watch([() => shown.value.kind, target], ([kind], [before]) => {
    // A new kind starts with an empty filter, and a search still waiting is dropped with it. A new
    // target keeps the filter, but its rows are cleared like those of a new kind.
    if (kind !== before) {
      clearTimeout(pause)
      filter.value = ''
    }
    reset()
  })
  /** What was wanted while another tab showed is read once this one does. */
  let listed = wanted.value
  watch([wanted, tab], ([next]) => {
    // Returns before `listed` is set, so a wish that came on another tab is still open when the
    // change of tab runs this again. Coming back with nothing new wanted reads nothing.
    if (tab.value !== 'explore' || !next || listed === next) return
    listed = next
    void run(next.label, refresh)
  })

  /** Searches the whole listing after a pause, or reads it if typing came before it. */
  function search(text: string): void {
    filter.value = text
    clearTimeout(pause)
    // An answer still on its way belongs to the former filter, so it is made late at once, not
    // only after the pause.
    version += 1
    // Decided when the pause is over, because a listing may have come or gone by then.
    const find = () => (read.value.snapshot ? turn(0) : refresh())
    pause = setTimeout(() => void run(texts.value.filtering, find), FILTER_PAUSE)
  }

  async function look(): Promise<void> {
    // A round is skipped while the last one is still going, while the person's own action runs, or
    // while the page is hidden. A listing that takes 12 seconds therefore does not pile up
    // requests.
    const isIdle = !refreshing && !running.value && !document.hidden
    if (!isWatching.value || !isIdle || tab.value !== 'explore') return
    refreshing = true
    try {
      await refresh()
    } catch (failure) {
      // Watching ends with the first failure, so a cluster out of reach is not asked again every
      // five seconds.
      isWatching.value = false
      error.value = errorMessage(failure)
    }
    refreshing = false
  }
  const timer = setInterval(() => void look(), WATCH_PACE)
  onScopeDispose(() => clearInterval(timer))
  onScopeDispose(() => clearTimeout(pause))

  return {
    read,
    filter,
    search,
    selected,
    select,
    isWatching,
    refresh,
    turn,
    /** The rows that match what is typed, before their page has come. */
    rows: computed(() => {
      // Narrows only the page already here, so typing shows at once; the worker's answer then
      // brings matches from the other pages.
      const text = filter.value.toLowerCase()
      return read.value.items.filter(({ name, namespace, status }) =>
        `${name} ${namespace} ${status}`.toLowerCase().includes(text),
      )
    }),
    hasNext: computed(
      () => read.value.snapshot !== '' && (read.value.page + 1) * PAGE_ROWS < read.value.total,
    ),
    range: computed(() => {
      // Pages count from 0 and rows from 1. If a page held 50 rows, page 1 with 20 items would
      // give 51 as the first and show `51–70`.
      const { total, page, items } = read.value
      const first = page * PAGE_ROWS + 1
      return total > 0 ? ` · ${first}–${first + items.length - 1}` : ''
    }),
  }
}
