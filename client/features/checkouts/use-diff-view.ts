/** How the person wants diffs shown. */
import { computed, ref } from 'vue'

/** The narrowest stream in which two texts fit side by side, in pixels. */
const SPLIT_WIDTH = 760

export type DiffLayout = 'auto' | 'split' | 'unified'
export type DiffView = ReturnType<typeof useDiffView>

export function useDiffView(width: () => number) {
  const layout = ref<DiffLayout>('auto')
  return {
    layout,
    shownLayout: computed(() => {
      if (layout.value !== 'auto') return layout.value
      return width() >= SPLIT_WIDTH ? 'split' : 'unified'
    }),
    wrap: ref(false),
    numbers: ref(true),
  }
}
