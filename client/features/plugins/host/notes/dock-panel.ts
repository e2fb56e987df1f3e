/** How high the panel of a note's dock is: what the person chose, as far as the page has room for it. */
import { remember, remembered } from '@zarvo/modules/device-memory'
import { computed, onScopeDispose, ref, watch } from 'vue'

const HEIGHT_KEY = 'zarvo.note-dock.height'
const MIN_PANEL = 160
const DEFAULT_PANEL = 400
/** What stays free over the panel. */
const CLEARANCE = 96

function keptHeight(): number {
  const height = Number(remembered(HEIGHT_KEY) || Number.NaN)
  return Number.isFinite(height) && height >= MIN_PANEL ? height : DEFAULT_PANEL
}

export function useDockPanel(page: () => Element | null | undefined) {
  const wanted = ref(keptHeight())
  const room = ref(800)
  const most = computed(() => Math.max(MIN_PANEL, room.value - CLEARANCE))
  const height = computed(() => Math.round(Math.min(wanted.value, most.value)))

  const sizes = new ResizeObserver(([entry]) => {
    if (entry) room.value = entry.contentRect.height
  })
  watch(page, (element) => {
    sizes.disconnect()
    if (element) sizes.observe(element)
  })
  onScopeDispose(() => sizes.disconnect())

  return {
    height,
    min: MIN_PANEL,
    max: most,
    resize: (size: number) => (wanted.value = size),
    keep: (size: number) => remember(HEIGHT_KEY, String(Math.round(size))),
  }
}
