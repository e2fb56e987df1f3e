/** The camera of one canvas. What it showed last is kept on the device. */
import type { CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import {
  type Camera,
  fitCards,
  screenToCanvas,
  type ViewSize,
  zoomAt,
} from '@zarvo/modules/canvas-core'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { onBeforeUnmount, onMounted, shallowRef, watch } from 'vue'

export interface CanvasCameraOptions {
  stage: () => HTMLElement | null
  /** The view is kept under this name. */
  viewKey: string
  boxes: () => ReadonlyMap<string, CardLayout>
}

const SCALE = { min: 0.05, max: 2 }
/** Farther out there is nothing. */
const FARTHEST = 1_000_000
const SAVE_DELAY_MS = 150

export function useCanvasCamera({ stage, viewKey, boxes }: CanvasCameraOptions) {
  const camera = shallowRef<Camera>({ x: 40, y: 40, scale: 1 })
  /** What was in view before one card was looked at alone. */
  const overview = shallowRef<Camera>()

  /** A place on the screen as pixels from the stage's corner. */
  function point(clientX: number, clientY: number): CanvasPoint {
    const { left = 0, top = 0 } = stage()?.getBoundingClientRect() ?? {}
    return { x: clientX - left, y: clientY - top }
  }

  function fit(ids?: readonly string[]): void {
    const { clientWidth: width = 0, clientHeight: height = 0 } = stage() ?? {}
    if (width === 0 || height === 0) return
    const shown = ids?.flatMap((id) => boxes().get(id) ?? []) ?? []
    camera.value = fitCards({ width, height }, shown.length > 0 ? shown : [...boxes().values()])
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  function save(): void {
    clearTimeout(timer)
    remember(viewKey, JSON.stringify(overview.value ?? camera.value))
  }
  watch(camera, () => {
    clearTimeout(timer)
    timer = setTimeout(save, SAVE_DELAY_MS)
  })

  /** Whether any card is in sight in a stage of this size. */
  function showsCards({ width, height }: ViewSize): boolean {
    const { x, y, scale } = camera.value
    return [...boxes().values()].some(
      (box) =>
        box.x * scale + x < width &&
        box.y * scale + y < height &&
        (box.x + box.width) * scale + x > 0 &&
        (box.y + box.height) * scale + y > 0,
    )
  }

  let isKept = false
  // As soon as it has a size, a canvas shows all its cards, unless it is still where it was left. In a
  // smaller window there may be nothing to see there.
  const observer = new ResizeObserver(([entry]) => {
    if (!entry || entry.contentRect.width === 0 || entry.contentRect.height === 0) return
    observer.disconnect()
    if (!isKept || !showsCards(entry.contentRect)) fit()
  })
  onMounted(() => {
    const kept = parseView(remembered(viewKey))
    const element = stage()
    isKept = kept !== undefined
    if (kept) camera.value = kept
    if (element) observer.observe(element)
    // The window may close before the view is kept.
    window.addEventListener('pagehide', save)
  })
  onBeforeUnmount(() => {
    observer.disconnect()
    window.removeEventListener('pagehide', save)
    save()
  })

  return {
    camera,
    overview,
    point,
    worldPoint: (clientX: number, clientY: number) =>
      screenToCanvas(camera.value, point(clientX, clientY)),
    fit,
    zoom(scale: number, at?: CanvasPoint): void {
      const element = stage()
      if (!element) return
      const middle = { x: element.clientWidth / 2, y: element.clientHeight / 2 }
      camera.value = zoomAt(camera.value, at ?? middle, scale, SCALE.min, SCALE.max)
    },
  }
}

function parseView(text = ''): Camera | undefined {
  try {
    const { x, y, scale } = JSON.parse(text) as Partial<Record<string, unknown>>
    const isPlace = (at: unknown): at is number => typeof at === 'number' && Math.abs(at) < FARTHEST
    if (!isPlace(x) || !isPlace(y) || typeof scale !== 'number') return undefined
    return scale >= SCALE.min && scale <= SCALE.max ? { x, y, scale } : undefined
  } catch {
    return undefined
  }
}
