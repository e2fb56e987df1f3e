/** Where a small form stands beside a node of a diagram, within the visible part of the canvas. */
import { clamp } from '@zarvo/basics/clamp'

/** A box on the screen, in pixels. */
export interface ScreenBox {
  left: number
  top: number
  right: number
  bottom: number
}

export interface Placement {
  left: number
  top: number
  maxWidth: number
}

/** Between the node and the form, and around both. */
const GAP = 8

/** What both boxes have in common; nothing when they lie apart. */
function overlap(a: ScreenBox, b: ScreenBox): ScreenBox | undefined {
  const common = {
    left: Math.max(a.left, b.left),
    top: Math.max(a.top, b.top),
    right: Math.min(a.right, b.right),
    bottom: Math.min(a.bottom, b.bottom),
  }
  return common.left < common.right && common.top < common.bottom ? common : undefined
}

const shrink = ({ left, top, right, bottom }: ScreenBox): ScreenBox => ({
  left: left + GAP,
  top: top + GAP,
  right: right - GAP,
  bottom: bottom - GAP,
})

/** Nothing while the node cannot be seen. */
export function placeBeside(
  node: ScreenBox,
  canvas: ScreenBox,
  window: ScreenBox,
  form: { width: number; height: number },
): Placement | undefined {
  const bounds = overlap(shrink(canvas), shrink(window))
  const seen = bounds && overlap(node, bounds)
  if (!bounds || !seen) return undefined
  const maxWidth = bounds.right - bounds.left
  const width = Math.min(form.width, maxWidth)
  const below = node.bottom + GAP
  const above = node.top - GAP - form.height
  return {
    left: clamp((seen.left + seen.right - width) / 2, bounds.left, bounds.right - width),
    top: clamp(
      below + form.height <= bounds.bottom ? below : above,
      bounds.top,
      bounds.bottom - form.height,
    ),
    maxWidth,
  }
}
