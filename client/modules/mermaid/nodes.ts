/** Finds the nodes of a drawn diagram, which connections may end at, and tells where they are. */
import type { AnchorResolution } from '@zarvo/contracts/daemon/anchor-resolutions'
import {
  mermaidKey,
  type MermaidNode,
  type MermaidNodePosition,
} from '@zarvo/contracts/daemon/mermaid'

/** Which classes the picture gives to what it draws. */
export const NODE = 'g.node[data-id]'
const CLASS_NODE = `${NODE}:not(.note, .interface)`

export type NodeResolution =
  | { status: 'resolved'; element: SVGGElement }
  | { status: 'ambiguous' | 'not currently found' }

export function diagramType(root: Element): MermaidNode['diagram'] | undefined {
  if (root.classList.contains('mermaid-flowchart')) return 'flowchart'
  return root.classList.contains('mermaid-class') ? 'class' : undefined
}

export function resolveMermaidNode(root: Element, target: MermaidNode): NodeResolution {
  if (diagramType(root) !== target.diagram) return { status: 'not currently found' }
  const nodes = root.querySelectorAll<SVGGElement>(target.diagram === 'class' ? CLASS_NODE : NODE)
  const [element, ...others] = [...nodes].filter((node) => node.dataset['id'] === target.id)
  if (!element) return { status: 'not currently found' }
  return others.length > 0 ? { status: 'ambiguous' } : { status: 'resolved', element }
}

/**
 * Where a node shows, in the measure of `origin` whatever its zoom, as far as `scroll` lets it be seen.
 */
export function mermaidNodeRect(
  root: Element,
  target: MermaidNode,
  scroll: HTMLElement,
  origin: HTMLElement,
): Omit<AnchorResolution, 'marker'> {
  const node = resolveMermaidNode(root, target)
  if (node.status !== 'resolved') return node
  const from = origin.getBoundingClientRect()
  const scale = from.width / origin.offsetWidth
  const box = node.element.getBoundingClientRect()
  if (!(scale > 0) || box.width === 0 || box.height === 0) return { status: 'hidden' }
  const view = scroll.getBoundingClientRect()
  const left = Math.max(box.left, view.left)
  const top = Math.max(box.top, view.top)
  const width = Math.min(box.right, view.right) - left
  const height = Math.min(box.bottom, view.bottom) - top
  if (width <= 0 || height <= 0) return { status: 'offscreen' }
  return {
    status: 'resolved',
    rect: {
      x: (left - from.left) / scale,
      y: (top - from.top) / scale,
      width: width / scale,
      height: height / scale,
    },
  }
}

/** The list with a node's new offset. A node without one is back where the diagram puts it. */
export function withMermaidPosition(
  positions: readonly MermaidNodePosition[],
  { diagram, id }: MermaidNode,
  { x, y }: { x: number; y: number },
): MermaidNodePosition[] {
  const key = mermaidKey({ diagram, id })
  const others = positions.filter((position) => mermaidKey(position) !== key)
  return x === 0 && y === 0 ? others : [...others, { diagram, id, x, y }]
}
