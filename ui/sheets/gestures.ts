/**
 * Lets a finger drag a bottom sheet: down to dismiss it, up to expand it to the full height. Touches
 * that mean something else, such as scrolling its content, are left to the platform.
 */
import { scrollsVertically } from './layout.ts'
import {
  distanceOut,
  draggedPose,
  releaseTarget,
  settleDuration,
  targetPose,
  type SheetDrag,
  type SheetPose,
  type SheetTarget,
} from './motion.ts'

export interface SheetGestureOptions {
  /** Whether the sheet may grow to the full height now. */
  expandable: () => boolean
  /** Whether it may be dragged away; it may when this is absent. */
  dismissible?: () => boolean
  /** The sheet has been dragged away. */
  dismiss: () => void
}

interface PendingTouch {
  x: number
  y: number
  time: number
  /** What the touch would scroll. */
  scroller: Element | undefined
}

interface ActiveDrag extends SheetDrag {
  startY: number
  pose: SheetPose
  /** The finger's latest places, from which its speed is read. */
  samples: { time: number; y: number }[]
}

const TOUCH_SLOP = 4
const LONGEST_HESITATION = 400
const SPEED_WINDOW = 100
const SETTLE_MARGIN = 40
const STYLES = ['height', 'max-height', 'transform', 'transition', 'will-change', '--sheet-scrim']

/** Controls that want the finger for themselves. */
const OWN_DRAGS = 'input[type="range"], [role="slider"], [data-sheet-drag="off"]'

const sheets = new Set<HTMLElement>()
let scrimRegistered = false

/** Attaches the gestures to a popup or dialog shown as a sheet; the returned function detaches them. */
export function sheetGestures(sheet: HTMLElement, options: SheetGestureOptions): () => void {
  registerScrim()
  sheets.add(sheet)

  let pending: PendingTouch | undefined
  let drag: ActiveDrag | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let settling = false

  function onTouchStart(event: TouchEvent) {
    const touch = event.touches[0]
    pending = undefined
    if (drag) release()
    if (settling || event.touches.length !== 1 || !touch || !mayDragFrom(event.target)) return
    pending = {
      x: touch.clientX,
      y: touch.clientY,
      time: event.timeStamp,
      scroller: scrollerOf(event.target),
    }
  }

  function onTouchMove(event: TouchEvent) {
    const touch = event.touches[0]
    if (!touch) return
    if (pending) {
      const x = touch.clientX - pending.x
      const y = touch.clientY - pending.y
      if (Math.max(Math.abs(x), Math.abs(y)) < TOUCH_SLOP) return
      const late = event.timeStamp - pending.time > LONGEST_HESITATION
      if (event.cancelable && Math.abs(y) >= Math.abs(x) && !late && mayMove(y, pending.scroller)) {
        drag = begin(touch.clientY)
      }
      pending = undefined
    }
    if (!drag) return
    event.preventDefault()
    drag.samples.push({ time: event.timeStamp, y: touch.clientY })
    while (drag.samples.length > 2 && event.timeStamp - drag.samples[0]!.time > SPEED_WINDOW) {
      drag.samples.shift()
    }
    apply(drag, draggedPose(drag, touch.clientY - drag.startY))
  }

  function onTouchEnd() {
    pending = undefined
    if (drag) release()
  }

  function mayDragFrom(target: EventTarget | null): boolean {
    if (!(target instanceof Element)) return false
    const own = target.closest(OWN_DRAGS)
    if (own && sheet.contains(own)) return false
    return ![...sheets].some(
      (other) => other !== sheet && sheet.contains(other) && other.contains(target),
    )
  }

  /** The nearest thing between the touch and the sheet's edge that scrolls, the sheet included. */
  function scrollerOf(target: EventTarget | null): Element | undefined {
    let element = target instanceof Element ? target : null
    while (element && sheet.contains(element)) {
      if (scrollsVertically(element)) return element
      element = element.parentElement
    }
    return undefined
  }

  function mayMove(distance: number, scroller: Element | undefined): boolean {
    if (!scroller) return distance > 0 || !sheet.hasAttribute('data-sheet-expanded')
    if (distance > 0) return scroller.scrollTop <= 0
    return !sheet.hasAttribute('data-sheet-expanded') && options.expandable()
  }

  function begin(startY: number): ActiveDrag {
    for (const animation of sheet.getAnimations()) animation.finish()
    const { bottom } = sheet.getBoundingClientRect()
    const fromExpanded = sheet.hasAttribute('data-sheet-expanded')
    sheet.removeAttribute('data-sheet-expanded')
    const restingHeight = Math.min(bottom, sheet.getBoundingClientRect().height)
    set('transition', 'none')
    set('will-change', 'transform')
    sheet.toggleAttribute('data-sheet-dragging', true)
    const begun: ActiveDrag = {
      bottom,
      restingHeight,
      windowHeight: window.innerHeight,
      fromExpanded,
      expandable: fromExpanded || options.expandable(),
      dismissible: options.dismissible?.() ?? true,
      startY,
      pose: { height: restingHeight, offset: 0 },
      samples: [],
    }
    if (fromExpanded) apply(begun, { height: bottom, offset: 0 })
    return begun
  }

  function apply(dragged: ActiveDrag, pose: SheetPose) {
    if (pose.height !== dragged.pose.height) {
      set('height', `${pose.height}px`)
      set('max-height', 'none')
    }
    set('transform', pose.offset === 0 ? 'none' : `translateY(${pose.offset}px)`)
    const gone = Math.min(1, pose.offset / Math.max(1, distanceOut(dragged)))
    set('--sheet-scrim', String(1 - gone))
    dragged.pose = pose
  }

  function release() {
    if (!drag) return
    const released = drag
    drag = undefined
    const speed = speedOf(released.samples)
    const target = releaseTarget(released, released.pose, speed)
    const pose = targetPose(released, target)
    const distance = Math.max(
      Math.abs(pose.height - released.pose.height),
      Math.abs(pose.offset - released.pose.offset),
    )
    if (distance === 0) {
      finish(target)
      return
    }
    const duration = settleDuration(distance, speed)
    const easing = `${duration}ms cubic-bezier(0.32, 0.72, 0, 1)`
    // A height that was never written has no number to start the way from.
    set('height', `${released.pose.height}px`)
    set('max-height', 'none')
    void sheet.offsetHeight
    set('transition', `height ${easing}, transform ${easing}, --sheet-scrim ${easing}`)
    apply(released, pose)
    settling = true
    timer = setTimeout(finish, duration + SETTLE_MARGIN, target)
  }

  function finish(target: SheetTarget) {
    settling = false
    sheet.removeAttribute('data-sheet-dragging')
    sheet.style.removeProperty('transition')
    sheet.style.removeProperty('will-change')
    if (target === 'gone') {
      // Whoever shows the sheet normally removes it now; one that stays comes back to rest.
      timer = setTimeout(clearStyles, 500)
      options.dismiss()
      return
    }
    sheet.toggleAttribute('data-sheet-expanded', target === 'expanded')
    clearStyles()
  }

  function clearStyles() {
    for (const name of STYLES) sheet.style.removeProperty(name)
  }

  function set(name: string, value: string) {
    sheet.style.setProperty(name, value, 'important')
  }

  const listeners = new AbortController()
  const { signal } = listeners
  sheet.addEventListener('touchstart', onTouchStart, { passive: true, signal })
  sheet.addEventListener('touchmove', onTouchMove, { passive: false, signal })
  sheet.addEventListener('touchend', onTouchEnd, { signal })
  sheet.addEventListener('touchcancel', onTouchEnd, { signal })

  return () => {
    sheets.delete(sheet)
    clearTimeout(timer)
    listeners.abort()
  }
}

function speedOf(samples: ActiveDrag['samples']): number {
  const first = samples[0]
  const last = samples.at(-1)
  if (!first || !last || last.time === first.time) return 0
  return (last.y - first.y) / (last.time - first.time)
}

/** As a registered number the dimming can be animated; without that it changes in one step. */
function registerScrim() {
  if (scrimRegistered) return
  scrimRegistered = true
  try {
    CSS.registerProperty({
      name: '--sheet-scrim',
      syntax: '<number>',
      inherits: true,
      initialValue: '1',
    })
  } catch {
    // Not offered here, or registered by another copy of the kit on the same page.
  }
}
