/**
 * Floating things: menus, lists and panels that hang from a control or a point above everything
 * else on the page.
 *
 * They are shown in the browser's top layer, where no container clips or covers them. Inside a modal
 * dialog they must also be children of that dialog, because the rest of the page is inert.
 */
import {
  autoUpdate,
  computePosition,
  flip,
  offset as offsetBy,
  shift,
  size,
  type Placement,
  type VirtualElement,
} from '@floating-ui/dom'

export type FloatingSide = 'top' | 'right' | 'bottom' | 'left'
export type FloatingAlign = 'start' | 'center' | 'end'

export interface FloatingPlacement {
  /** What the element hangs from. Its box is read live, so the element follows it. */
  reference: Element | VirtualElement
  side: FloatingSide
  align: FloatingAlign
  /** The gap to the reference in pixels. */
  offset: number
}

/** Marks every floating element, so that one can tell a press in a later one from a press outside. */
const FLOATING_MARK = 'data-editor-floating'

const WINDOW_MARGIN = 8

/** Where a floating element must be mounted to be reachable when it hangs from `anchor`. */
export function floatingParent(anchor: Element | null | undefined): HTMLElement {
  return anchor?.closest<HTMLElement>('dialog') ?? document.body
}

/** A point on the screen as something to hang from. */
export function pointReference(x: number, y: number): VirtualElement {
  return { getBoundingClientRect: () => new DOMRect(x, y, 0, 0) }
}

/** Shows a mounted element in the top layer, where its own styles place it. */
export function raise(element: HTMLElement): void {
  element.setAttribute(FLOATING_MARK, '')
  element.popover = 'manual'
  if (!element.matches(':popover-open')) element.showPopover()
}

/**
 * Raises an element and keeps it at its place, at least 8 pixels inside the window. `placed` resolves
 * once it has its first place; `stop` ends the following.
 *
 * The element gets `--floating-height`, the height that it may take there.
 */
export function float(
  element: HTMLElement,
  { reference, side, align, offset }: FloatingPlacement,
): { placed: Promise<void>; stop: () => void } {
  raise(element)
  const placement: Placement = align === 'center' ? side : `${side}-${align}`
  const place = async () => {
    const { x, y } = await computePosition(reference, element, {
      strategy: 'fixed',
      placement,
      middleware: [
        offsetBy(offset),
        flip({ padding: WINDOW_MARGIN }),
        shift({ padding: WINDOW_MARGIN }),
        size({
          padding: WINDOW_MARGIN,
          apply: ({ availableHeight }) =>
            element.style.setProperty('--floating-height', `${Math.floor(availableHeight)}px`),
        }),
      ],
    })
    element.style.left = `${x}px`
    element.style.top = `${y}px`
  }

  let placed = Promise.resolve()
  const stop = autoUpdate(reference, element, () => {
    placed = place()
  })
  return { placed, stop }
}

/** Whether a node lies in a floating element that was opened after `element`, such as its submenu. */
export function inLaterFloating(node: Node, element: Element): boolean {
  const floating = closestElement(node)?.closest(`[${FLOATING_MARK}]`)
  if (!floating || floating === element) return false
  return Boolean(element.compareDocumentPosition(floating) & Node.DOCUMENT_POSITION_FOLLOWING)
}

/** Whether a node lies in any floating element. */
export function inFloating(node: Node): boolean {
  return Boolean(closestElement(node)?.closest(`[${FLOATING_MARK}]`))
}

function closestElement(node: Node): Element | null {
  return node instanceof Element ? node : node.parentElement
}
