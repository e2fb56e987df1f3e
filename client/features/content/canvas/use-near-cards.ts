/**
 * Which cards show their content: those in view and a little around it. Contents are many and heavy, so
 * they come a few at a time while the page has nothing else to do, and the camera moves without them.
 */
import type { CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import { computed, onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue'
import type { CanvasInteraction } from './canvas-interaction.ts'

/** Farther out nothing can be read. */
const LEAST_SCALE = 0.25
const REST_MS = 150
const AT_ONCE = 3
/** Up to so many cards keep their captions' size while the camera zooms. */
const FEW = 50

export function useNearCards(interaction: CanvasInteraction, stage: () => HTMLElement | null) {
  const { camera, boxes, active, dragging } = interaction
  const near = shallowRef<ReadonlySet<string>>(new Set())
  const restScale = shallowRef(camera.value.scale)
  const isMoving = ref(false)
  const isFar = computed(() => camera.value.scale < LEAST_SCALE)
  let timer: ReturnType<typeof setTimeout> | undefined
  let idle = 0

  /** The cards that a view around the stage would show, nearest to its middle first. */
  function inView(margin: number): string[] {
    const { width, height } = interaction.size()
    const { x, y, scale } = camera.value
    if (scale < LEAST_SCALE || width === 0) return []
    const left = (-x - width * margin) / scale
    const top = (-y - height * margin) / scale
    const right = (-x + width * (1 + margin)) / scale
    const bottom = (-y + height * (1 + margin)) / scale
    const away = (box: CardLayout) =>
      Math.hypot(
        box.x + box.width / 2 - (left + right) / 2,
        box.y + box.height / 2 - (top + bottom) / 2,
      )
    return [...boxes.value]
      .filter(
        ([, box]) =>
          box.x < right && box.x + box.width > left && box.y < bottom && box.y + box.height > top,
      )
      .toSorted(([, a], [, b]) => away(a) - away(b))
      .map(([id]) => id)
  }

  function settle(): void {
    restScale.value = camera.value.scale
    // What is held still for a moment is not at rest.
    isMoving.value &&= dragging.value
    cancelIdleCallback(idle)
    // What left the view a moment ago may come back.
    const kept = new Set(inView(1.5))
    const staying = [...near.value].filter((id) => kept.has(id) || id === active.value)
    if (staying.length < near.value.size) near.value = new Set(staying)
    showMore()
  }

  function showMore(): void {
    const missing = inView(0.25).filter((id) => !near.value.has(id))
    if (missing.length === 0) return
    near.value = new Set([...near.value, ...missing.slice(0, AT_ONCE)])
    idle = requestIdleCallback(showMore, { timeout: 100 })
  }

  function later(): void {
    if (boxes.value.size <= FEW) restScale.value = camera.value.scale
    cancelIdleCallback(idle)
    clearTimeout(timer)
    timer = setTimeout(settle, REST_MS)
  }
  watch([camera, boxes], () => {
    isMoving.value = true
    later()
  })
  watch(dragging, (isHeld) => isHeld || later())

  const observer = new ResizeObserver(later)
  onMounted(() => {
    const element = stage()
    if (element) observer.observe(element)
  })
  onBeforeUnmount(() => {
    observer.disconnect()
    clearTimeout(timer)
    cancelIdleCallback(idle)
  })

  return {
    near,
    /** What keeps its size on the screen follows the camera when it rests. */
    restScale,
    isFar,
    /** The camera or a card is on its way. */
    isMoving,
  }
}
