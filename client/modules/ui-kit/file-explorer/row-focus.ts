/** The row that commands are for, and where the keyboard goes on after a change. */
import type { TreeKeys } from '@zarvo/ui/tree'
import { computed, nextTick, type Ref } from 'vue'
import type { ExplorerRow } from './rows.ts'

export function useRowFocus(
  explorer: Readonly<Ref<HTMLElement | null>>,
  rows: Readonly<Ref<readonly [ExplorerRow, ...ExplorerRow[]]>>,
  { focused, tabStop, tabStopElement, focusRow }: TreeKeys,
) {
  const focusedRow = computed(
    () => rows.value.find(({ file }) => file === tabStop.value) ?? rows.value[0],
  )

  /** Nothing moves when the person has gone elsewhere meanwhile. */
  async function goOnFrom(file: string): Promise<void> {
    const { activeElement, body } = document
    const isFree = !activeElement || activeElement === body
    if (isFree || explorer.value?.contains(activeElement)) return focusRow(file)
    focused.value = file
    await nextTick()
    tabStopElement()?.scrollIntoView({ block: 'nearest' })
  }

  return { focusedRow, goOnFrom }
}
