/** The kit's tree keys over the rows of a Desk, and the focus, which stays in the tree as rows change. */
import { useTreeKeys, type TreeKeyActions, type TreeKeyRow } from '@zarvo/ui/tree'
import { computed, nextTick, type Ref, watch } from 'vue'
import type { DocsTreeRow } from './rows.ts'

export interface RowKeysOptions {
  tree: Readonly<Ref<HTMLElement | null>>
  rows: Readonly<Ref<readonly DocsTreeRow[]>>
  expandedOf: (row: DocsTreeRow) => boolean | undefined
  labelOf: (row: DocsTreeRow) => string
  /** Whether the row stands for what the person has before them. */
  isShown: (row: DocsTreeRow) => boolean
  actions: TreeKeyActions<{ row: DocsTreeRow }>
}

export function useRowKeys(options: RowKeysOptions) {
  const { tree, rows, expandedOf, labelOf, isShown, actions } = options

  /** There are thousands of these, so what only some keys ask for is worked out then. */
  class KeyRow implements TreeKeyRow {
    constructor(readonly row: DocsTreeRow) {}

    get id() {
      return this.row.key
    }

    get parent() {
      return this.row.parent
    }

    get expanded() {
      return expandedOf(this.row)
    }

    get label() {
      return labelOf(this.row)
    }

    get selected() {
      return isShown(this.row)
    }
  }

  const keyRows = computed(() => rows.value.map((row) => new KeyRow(row)))
  const keys = useTreeKeys(tree, () => keyRows.value, actions)
  const { focused, places, focusRow } = keys

  watch(rows, async (now, before) => {
    const { value: key } = focused
    if (key !== undefined && !places.value.has(key)) {
      // The row that takes the place of one that went is the next.
      const place = before.findIndex((row) => row.key === key)
      focused.value = now[Math.min(place, now.length - 1)]?.key
    } else if (!tree.value?.contains(document.activeElement)) {
      return
    }
    await nextTick()
    // A row that moves in the page loses the focus, as one that goes does.
    if (focused.value !== undefined && document.activeElement === document.body) {
      void focusRow(focused.value)
    }
  })

  return {
    keys,
    rowOf(key: string | undefined): DocsTreeRow | undefined {
      const place = places.value.get(key ?? '')
      return place === undefined ? undefined : rows.value[place]
    },
  }
}
