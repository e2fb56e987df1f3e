/** Which row the keyboard is on. Only that one can be reached with Tab. */
import { focusEntry } from '@zarvo/ui/menu'
import { computed, nextTick, ref, type Ref } from 'vue'
import type { ExplorerRow } from './rows.ts'

export function useRowFocus(
  /** The whole explorer, and in it the tree. */
  elements: Record<'explorer' | 'list', Readonly<Ref<HTMLElement | null>>>,
  rows: Readonly<Ref<readonly [ExplorerRow, ...ExplorerRow[]]>>,
) {
  /** The path of the row that the keyboard is on, or was on last. */
  const focused = ref(rows.value[0].file)
  const focusedRow = computed(
    () => rows.value.find(({ file }) => file === focused.value) ?? rows.value[0],
  )

  /** The focused row's element, which is always drawn. */
  function tabStop(): HTMLElement | undefined {
    const { list } = elements
    return list.value?.querySelector<HTMLElement>('.tree-row[tabindex="0"]') ?? undefined
  }

  async function focusRow(file: string): Promise<void> {
    focused.value = file
    await nextTick()
    focusEntry(tabStop())
  }

  /**
   * After a change the keyboard goes on from there, unless the person has gone elsewhere meanwhile.
   */
  async function goOnFrom(file: string): Promise<void> {
    const { activeElement, body } = document
    const isFree = !activeElement || activeElement === body
    if (isFree || elements.explorer.value?.contains(activeElement)) return focusRow(file)
    focused.value = file
    await nextTick()
    tabStop()?.scrollIntoView({ block: 'nearest' })
  }

  return { focused, focusedRow, tabStop, focusRow, goOnFrom }
}
