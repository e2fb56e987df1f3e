/**
 * Tells a canvas where the ends of its connections are in a diagram, and where the chosen node is: at most
 * once for each drawn frame, and only what is new.
 */
import type { AnchorResolution } from '@zarvo/contracts/daemon/anchor-resolutions'
import type { MermaidNodeTarget } from '@zarvo/contracts/daemon/mermaid'
import { mermaidNodeRect, type MermaidScene, resolveMermaidNode } from '@zarvo/modules/mermaid'
import { onBeforeUnmount, onMounted, shallowRef } from 'vue'
import type { CardAnchor, CardRect } from '../markdown-card/use-card-measuring.ts'

export interface NodeMeasuringOptions {
  /** The card itself, and the part of it that the diagram scrolls in. */
  section: () => HTMLElement | null
  preview: () => HTMLElement | null
  scene: () => MermaidScene | undefined
  /** The diagram has no nodes to find, and will not have any as it is. */
  isWithoutNodes: () => boolean
  anchors: () => readonly CardAnchor[]
  selection: () => MermaidNodeTarget | undefined
  onAnchors: (resolutions: AnchorResolution[]) => void
  onResize: () => void
}

export function useNodeMeasuring(options: NodeMeasuringOptions) {
  const { section, preview, scene, isWithoutNodes, anchors, selection } = options
  /** Around the chosen node, in the card's own measure. */
  const highlight = shallowRef<CardRect>()
  let frame = 0
  let told = '[]'

  function measure(): void {
    const card = section()?.closest<HTMLElement>('.board-card')
    if (!card) return
    const drawn = scene()
    const view = preview()
    const find = (target: MermaidNodeTarget, origin: HTMLElement) =>
      drawn && view
        ? mermaidNodeRect(drawn.root, target, view, origin)
        : { status: 'hidden' as const }

    const resolutions = anchors().flatMap(({ id, binding }): AnchorResolution[] => {
      if (binding.kind !== 'mermaid') return []
      if (isWithoutNodes()) return [{ marker: id, status: 'not currently found' }]
      return [{ marker: id, ...find(binding.target, card) }]
    })
    const next = JSON.stringify(resolutions)
    if (next !== told) {
      told = next
      options.onAnchors(resolutions)
    }
    const chosen = selection()
    highlight.value = chosen && !isWithoutNodes() ? find(chosen, section()!).rect : undefined
  }

  function measureSoon(): void {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      measure()
    })
  }

  const sizes = new ResizeObserver(() => {
    options.onResize()
    measureSoon()
  })
  onMounted(() => {
    if (section()) sizes.observe(section()!)
    measureSoon()
  })
  onBeforeUnmount(() => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
  })

  return {
    highlight,
    measureSoon,

    /** Scrolls a node into the middle of the card. Answers where its right edge is in the window. */
    reveal(target: MermaidNodeTarget): { clientX: number; clientY: number } | undefined {
      const view = preview()
      const root = scene()?.root
      const found = root && resolveMermaidNode(root, target)
      if (!view || found?.status !== 'resolved') return undefined
      const scale = view.getBoundingClientRect().width / view.offsetWidth
      const from = centreOf(view)
      const to = centreOf(found.element)
      view.scrollBy({
        left: (to.x - from.x) / scale,
        top: (to.y - from.y) / scale,
        behavior: 'instant',
      })
      measureSoon()
      return {
        clientX: found.element.getBoundingClientRect().right,
        clientY: centreOf(found.element).y,
      }
    },
  }
}

function centreOf(element: Element): { x: number; y: number } {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2 }
}
