/**
 * The keyboard of a tree. Tab reaches one row; the arrow keys walk from there, open and close, and
 * typing the beginning of a name finds it. Enter and Space press the row, which is a button.
 */
import {
  computed,
  nextTick,
  onBeforeUnmount,
  onBeforeUpdate,
  onUpdated,
  ref,
  watch,
  type ComputedRef,
  type Ref,
} from 'vue'
import { rememberFocus } from '../focus/index.ts'
import { focusEntry } from '../menu/entries.ts'
import { isTypedLetter } from '../menu/typeahead.ts'

/** After a pause like this the next letter begins a new search. */
const PAUSE = 700

export interface TreeKeyRow {
  /** Unique in the tree. */
  id: string
  label: string
  parent?: string
  /** Absent for a leaf. */
  expanded?: boolean
  selected?: boolean
}

export interface TreeKeyActions<Row> {
  /** Opens or closes a row. */
  toggle: (row: Row) => void
  /** ArrowRight on an open row: to its first child, unless the tree has more to do for that. */
  enter?: (row: Row) => void
  rename?: (row: Row) => void
  remove?: (row: Row) => void
  /** The event is the tree's to stop: a menu that opens elsewhere may want the browser's own one. */
  menu?: (event: KeyboardEvent, row: Row) => void
}

export interface TreeKeys {
  /** The row that has the focus, or had it last; it may be gone. */
  focused: Ref<string | undefined>
  /** The row with the tab index 0. It must always be drawn. */
  tabStop: ComputedRef<string | undefined>
  /** Where each row stands. */
  places: ComputedRef<ReadonlyMap<string, number>>
  tabStopElement: () => HTMLElement | undefined
  focusRow: (id: string) => Promise<void>
  /** For the key events of a row. */
  onKeydown: (event: KeyboardEvent, id: string) => void
}

/** `rows` are those that show, children directly after their parent, drawn or not. */
export function useTreeKeys<Row extends TreeKeyRow>(
  tree: Readonly<Ref<HTMLElement | null>>,
  rows: () => readonly Row[],
  actions: TreeKeyActions<Row>,
): TreeKeys {
  const focused = ref<string>()
  const places = computed(() => new Map(rows().map(({ id }, place) => [id, place])))
  const resting = computed(() => (rows().find(({ selected }) => selected) ?? rows()[0])?.id)
  const tabStop = computed(() =>
    places.value.has(focused.value ?? '') ? focused.value : resting.value,
  )

  /** A tree that stands inside another list has a tab stop of its own. */
  function tabStopElement(): HTMLElement | undefined {
    const stops = tree.value?.querySelectorAll<HTMLElement>('.tree-row[tabindex="0"]') ?? []
    return [...stops].find((row) => (row.closest('[role="tree"]') ?? tree.value) === tree.value)
  }

  async function focusRow(id: string): Promise<void> {
    focused.value = id
    await nextTick()
    focusEntry(tabStopElement())
  }

  // Browsers take the focus from a row that moves, as one does to its place after a new name. The field
  // for that name is gone by then, so that its row has the focus instead.
  let held: Element | null = null
  onBeforeUpdate(() => (held = document.activeElement))
  onUpdated(() => {
    const isLost = document.activeElement === document.body && tree.value?.contains(held)
    if (isLost) held?.closest<HTMLElement>('.tree-row')?.focus({ preventScroll: true })
    held = null
  })

  // Whoever takes away the row that they are on goes on at the one that comes to its place.
  watch(
    places,
    async (now, before) => {
      const place = before.get(focused.value ?? '')
      if (place === undefined || now.has(focused.value ?? '')) return
      // A dialog that asked for it gives the focus back first.
      await nextTick()
      const next = rows()[Math.min(place, rows().length - 1)]
      if (next && document.activeElement === document.body) await focusRow(next.id)
    },
    { flush: 'post' },
  )
  // With its last row a tree often goes too.
  onBeforeUnmount(() => {
    if (tree.value?.contains(document.activeElement)) void nextTick(rememberFocus())
  })

  let typed = ''
  let typedAt = -Infinity

  function findTyped({ key, timeStamp }: KeyboardEvent, place: number): Row | undefined {
    typed = (timeStamp - typedAt < PAUSE ? typed : '') + key.toLowerCase()
    typedAt = timeStamp
    const matches = ({ label }: Row) => label.toLowerCase().startsWith(typed)
    const all = rows()
    return all.slice(place + 1).find(matches) ?? all.slice(0, place + 1).find(matches)
  }

  function onKeydown(event: KeyboardEvent, id: string): void {
    const all = rows()
    const place = places.value.get(id)
    const row = place === undefined ? undefined : all[place]
    if (place === undefined || !row) return
    // The tab stop may have followed the selection while the focus stayed.
    focused.value = id
    const go = (to: string | undefined) => to !== undefined && void focusRow(to)

    switch (event.key) {
      case 'F2':
      case 'Delete': {
        const act = event.key === 'F2' ? actions.rename : actions.remove
        if (!act) return
        event.preventDefault()
        act(row)
        return
      }
      case 'F10':
        if (event.shiftKey) actions.menu?.(event, row)
        return
      case 'ContextMenu':
        actions.menu?.(event, row)
        return
      case 'Home':
        go(all[0]?.id)
        break
      case 'End':
        go(all.at(-1)?.id)
        break
      case 'ArrowDown':
        go(all[place + 1]?.id)
        break
      case 'ArrowUp':
        go(all[place - 1]?.id)
        break
      case 'ArrowRight':
        if (row.expanded === false) actions.toggle(row)
        else if (row.expanded && actions.enter) actions.enter(row)
        else if (row.expanded && all[place + 1]?.parent === id) go(all[place + 1]?.id)
        break
      case 'ArrowLeft':
        if (row.expanded) actions.toggle(row)
        else go(row.parent)
        break
      default: {
        const found = isTypedLetter(event) ? findTyped(event, place) : undefined
        if (!found) return
        event.preventDefault()
        go(found.id)
        return
      }
    }
    event.preventDefault()
    event.stopPropagation()
  }

  return { focused, tabStop, places, tabStopElement, focusRow, onKeydown }
}
