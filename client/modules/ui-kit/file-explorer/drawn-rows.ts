/** The rows that are in the page: those in sight, and the few that must not leave it. */
import { useRowWindow } from '@zarvo/ui/tree'
import { computed, ref, type Ref, watch } from 'vue'
import type { ExplorerRow } from './rows.ts'

export function useDrawnRows(
  list: Readonly<Ref<HTMLElement | null>>,
  rows: Readonly<Ref<readonly ExplorerRow[]>>,
  /** The paths of rows that stay in the page however far away they are. */
  kept: () => readonly (string | undefined)[],
  tabStopElement: () => HTMLElement | undefined,
) {
  /** The row that really has the focus, which a reveal leaves where it is. */
  const held = ref<string>()
  const places = computed(() => new Map(rows.value.map(({ file }, place) => [file, place])))
  const { drawn, roomAtEnd } = useRowWindow(
    list,
    () => rows.value.length,
    () => [...kept(), held.value].map((file) => places.value.get(file ?? '')),
  )

  /** A row can vanish under the focus, which then stays in the tree. */
  watch(
    places,
    () => {
      if (held.value === undefined || places.value.has(held.value)) return
      if (document.activeElement === document.body) tabStopElement()?.focus({ preventScroll: true })
    },
    { flush: 'post' },
  )

  return {
    drawnRows: computed(() =>
      drawn.value.map(({ place, room }) => ({ row: rows.value[place]!, room })),
    ),
    roomAtEnd,
    has: (file: string): boolean => places.value.has(file),
    hold: (file: string): void => void (held.value = file),
    /** The focus goes on to another element; none means that the row went. */
    release(next: EventTarget | null): void {
      if (next) held.value = undefined
    },
  }
}
