/** Picking several rows, by clicks with keys held, by ranges, and by taps once the person began to. */
import { computed } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'
import { clipped } from './row-items.ts'
import type { DocsTreeRow } from './rows.ts'
import { useDocsSelectionStore } from './selection-store.ts'

export interface PicksOptions {
  navigation: ContentNavigation
  ownerId: () => string
  rows: () => readonly DocsTreeRow[]
  open: (row: DocsTreeRow) => void
}

export function usePicks({ navigation, ownerId, rows, open }: PicksOptions) {
  const selection = useDocsSelectionStore()
  const keys = computed(() => selection.picked(ownerId()))
  /** Those that show, in the tree's order. */
  const picked = computed(() =>
    keys.value.size === 0 ? [] : rows().filter(({ key }) => keys.value.has(key)),
  )
  /** Taps pick rows instead of opening them. */
  const selecting = computed(() => selection.selecting && selection.ownerId === ownerId())

  const isPicked = ({ key }: DocsTreeRow) => keys.value.has(key)
  const isOneOfSeveral = (row: DocsTreeRow) => isPicked(row) && picked.value.length > 1

  /** Whether the row stands for what the window's active tab shows. */
  function isShown({ status, section, resource }: DocsTreeRow): boolean {
    const view = resource.kind === 'canvas' ? 'canvas' : 'content'
    return !status && !section && navigation.selectedId === resource.id && navigation.view === view
  }

  function clear(): void {
    if (keys.value.size > 0) selection.clear()
  }

  function pickAll(from: DocsTreeRow): void {
    const all = rows().filter(clipped)
    selection.pick(
      ownerId(),
      all.map(({ key }) => key),
      from.key,
    )
  }

  /** Picks what lies between the anchor and a row, in place of whatever was picked. */
  function pickRange(row: DocsTreeRow): void {
    const all = rows()
    const own = selection.ownerId === ownerId() ? selection.anchor : undefined
    const anchor = own ?? (all.find(isShown) ?? row).key
    const from = Math.max(
      0,
      all.findIndex(({ key }) => key === anchor),
    )
    const to = all.findIndex(({ key }) => key === row.key)
    const range = all.slice(Math.min(from, to), Math.max(from, to) + 1).filter(clipped)
    selection.pick(
      ownerId(),
      range.map(({ key }) => key),
      anchor,
    )
  }

  /** Makes a range begin at a row, when nothing is picked yet. */
  function beginAt(row: DocsTreeRow): void {
    if (keys.value.size === 0 && clipped(row)) selection.pick(ownerId(), [row.key], row.key)
  }

  function clickRow(event: MouseEvent, row: DocsTreeRow): void {
    const { ctrlKey, metaKey, shiftKey } = event
    if (!ctrlKey && !metaKey && !shiftKey && !selecting.value) {
      clear()
      open(row)
      return
    }
    event.preventDefault()
    event.stopPropagation()
    if (!clipped(row)) return
    if (shiftKey && !selecting.value) {
      pickRange(row)
      return
    }
    // What is open counts as picked.
    const shown = rows().find((each) => isShown(each) && clipped(each))
    if (shown && shown.key !== row.key) beginAt(shown)
    selection.toggle(ownerId(), row.key)
  }

  return {
    picked,
    hasPicks: computed(() => keys.value.size > 0),
    selecting,
    isPicked,
    isOneOfSeveral,
    /** The rows that an action on one of them acts on. */
    affected: (row: DocsTreeRow) => (isOneOfSeveral(row) ? picked.value : [row]),
    isShown,
    clear,
    /** Begins to pick rows by taps. */
    select: ({ key }: DocsTreeRow) => selection.select(ownerId(), key),
    pickAll,
    pickRange,
    beginAt,
    clickRow,
  }
}

export type Picks = ReturnType<typeof usePicks>
