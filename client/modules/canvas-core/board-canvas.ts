/**
 * The boxes of a canvas's cards: where they show, how they move and grow, where there is room for another
 * one, and the camera that has them all in view. Lengths are canvas units unless they are said to be
 * pixels; nothing here changes what it is given.
 */
import { clamp } from '@zarvo/basics/clamp'
import { CARD_LAYOUT_LIMITS, MAX_CANVAS_COORDINATE } from '@zarvo/contracts/daemon/canvas-limits'
import type { CanvasCard, CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'

/** A canvas point (x, y) shows at (x · scale + camera.x, y · scale + camera.y), in pixels of the stage. */
export interface Camera extends CanvasPoint {
  scale: number
}

export interface ViewSize {
  width: number
  height: number
}

/** A compact card is a square. */
const COMPACT_SIZE = 112
/** Between a new card and its neighbour. */
const NEIGHBOUR_GAP = 64
/** What is left clear around every card. */
const CLEAR_BAND = 24
/** On both sides of the view together, in pixels. */
const FIT_MARGIN = 96
const FIT_SCALE = { min: 0.05, max: 1.25 }
const START_CAMERA: Camera = { x: 40, y: 40, scale: 1 }

const place = (value: number) =>
  clamp(Math.round(value), -MAX_CANVAS_COORDINATE, MAX_CANVAS_COORDINATE)

/** Where a card stands. A compact one keeps its full box meanwhile. */
export function presentationLayout({
  layout,
  compact,
  compactPosition,
}: Pick<CanvasCard, 'layout' | 'compact' | 'compactPosition'>): CardLayout {
  if (!compact || !compactPosition) return layout
  return { ...layout, x: compactPosition.x, y: compactPosition.y }
}

/** What a card takes up. */
export function presentationBounds(
  { compact }: Pick<CanvasCard, 'compact'>,
  layout: CardLayout,
): CardLayout {
  return compact ? { ...layout, width: COMPACT_SIZE, height: COMPACT_SIZE } : layout
}

/** A card after a movement of `delta` pixels; it is resized by its lower right corner. */
export function changeCard(
  box: CardLayout,
  kind: 'move' | 'resize',
  delta: CanvasPoint,
  scale: number,
): CardLayout {
  const x = delta.x / scale
  const y = delta.y / scale
  if (kind === 'move') return { ...box, x: place(box.x + x), y: place(box.y + y) }
  const { minWidth, maxWidth, minHeight, maxHeight } = CARD_LAYOUT_LIMITS
  return {
    ...box,
    width: clamp(Math.round(box.width + x), minWidth, maxWidth),
    height: clamp(Math.round(box.height + y), minHeight, maxHeight),
  }
}

/** The free place nearest to the preferred one: that itself, or one beside another card. */
export function placeCard(preferred: CardLayout, occupied: readonly CardLayout[]): CardLayout {
  const { width, height } = preferred
  const isFree = ({ x, y }: CardLayout) =>
    Math.abs(x) <= MAX_CANVAS_COORDINATE &&
    Math.abs(y) <= MAX_CANVAS_COORDINATE &&
    occupied.every(
      (box) =>
        x + width + CLEAR_BAND <= box.x ||
        box.x + box.width + CLEAR_BAND <= x ||
        y + height + CLEAR_BAND <= box.y ||
        box.y + box.height + CLEAR_BAND <= y,
    )
  if (isFree(preferred)) return preferred
  const away = ({ x, y }: CardLayout) => Math.hypot(x - preferred.x, y - preferred.y)
  const beside = occupied
    .flatMap(({ x, y, width: taken, height: deep }) => [
      { ...preferred, x: x + taken + NEIGHBOUR_GAP, y },
      { ...preferred, x: x - width - NEIGHBOUR_GAP, y },
      { ...preferred, x, y: y + deep + NEIGHBOUR_GAP },
      { ...preferred, x, y: y - height - NEIGHBOUR_GAP },
    ])
    .sort((a, b) => away(a) - away(b))
  return beside.find(isFree) ?? preferred
}

/** The camera that shows all these boxes in the middle of the view. */
export function fitCards(view: ViewSize, boxes: readonly CardLayout[]): Camera {
  if (boxes.length === 0) return { ...START_CAMERA }
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (const { x, y, width, height } of boxes) {
    left = Math.min(left, x)
    top = Math.min(top, y)
    right = Math.max(right, x + width)
    bottom = Math.max(bottom, y + height)
  }
  const width = right - left
  const height = bottom - top
  const scale = clamp(
    Math.min((view.width - FIT_MARGIN) / width, (view.height - FIT_MARGIN) / height),
    FIT_SCALE.min,
    FIT_SCALE.max,
  )
  return {
    x: (view.width - width * scale) / 2 - left * scale,
    y: (view.height - height * scale) / 2 - top * scale,
    scale,
  }
}
