/**
 * Carries a tab with the mouse or a pen to another place in its strip, to another group or to a side of
 * one. A finger scrolls the strip instead.
 */
import { onScopeDispose, shallowRef } from 'vue'
import { followPointer, ignoreNextClick } from '../pointer/index.ts'
import type { Dock } from './dock.ts'
import type { DockGroup } from './layout.ts'
import { coveredBy, type DockTarget, type DropPoint, sideAt, underPoint } from './places.ts'

/** How far a pressed tab moves before it is carried. */
const SLOP = 4
/** Over this part of a group, from its middle, a tab joins it; further out it splits it. */
const CORE = 0.25

export function useTabDrag(
  dock: () => Dock,
  root: () => HTMLElement | null,
  moved: (id: string) => unknown,
) {
  /** The tab that is carried. */
  const carried = shallowRef<string>()
  const target = shallowRef<DockTarget>()
  let stop = () => {}

  function press(event: PointerEvent, id: string): void {
    if (event.button !== 0 || event.pointerType === 'touch') return
    const tab = event.currentTarget as HTMLElement
    const start = { x: event.clientX, y: event.clientY }
    const stopFollowing = followPointer(event, {
      move(move) {
        if (carried.value === undefined) {
          if (Math.hypot(move.clientX - start.x, move.clientY - start.y) < SLOP) return
          // Frames would keep the pointer to themselves.
          tab.setPointerCapture(move.pointerId)
          carried.value = id
        }
        target.value = targetAt(id, { x: move.clientX, y: move.clientY })
      },
      release: () => end(true),
      cancel: () => end(false),
    })
    window.addEventListener('keydown', onKeydown, { capture: true })
    stop = () => {
      stopFollowing()
      window.removeEventListener('keydown', onKeydown, { capture: true })
    }
  }

  function onKeydown(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || carried.value === undefined) return
    event.preventDefault()
    event.stopPropagation()
    end(false)
  }

  function end(isDropped: boolean): void {
    stop()
    const id = carried.value
    const place = target.value?.place
    carried.value = undefined
    target.value = undefined
    if (id === undefined) return
    ignoreNextClick()
    if (!isDropped || !place) return
    dock().move(id, place)
    moved(id)
  }

  function targetAt(id: string, pointer: DropPoint): DockTarget | undefined {
    const element = root()
    if (!element) return undefined
    const corner = element.getBoundingClientRect()
    const point = { x: pointer.x - corner.left, y: pointer.y - corner.top }
    const strips = [...element.querySelectorAll<HTMLElement>(':scope > .editor-dock-strip')]
    const { box, group, isOnStrip } = underPoint(dock(), point, strips[0]?.offsetHeight ?? 0)
    if (!group) return undefined
    const strip = isOnStrip && strips.find(({ dataset }) => dataset['dockGroup'] === group.id)
    if (strip) return amongTabs(id, group, strip, point)

    const side = sideAt(box, point, CORE)
    const isOwn = group.tabs.includes(id)
    if (isOwn && (!side || group.tabs.length === 1)) return undefined
    return { place: { group: group.id, side }, box: coveredBy(box, side) }
  }

  /** The place between two tabs of a strip that is nearest to the pointer. */
  function amongTabs(
    id: string,
    { id: group, tabs }: DockGroup,
    strip: HTMLElement,
    { x }: DropPoint,
  ): DockTarget | undefined {
    const corner = strip.getBoundingClientRect().left - strip.offsetLeft
    const edges = [...strip.querySelectorAll('.editor-dock-tab')].map((tab) => {
      const { left, right } = tab.getBoundingClientRect()
      return { left: left - corner, right: right - corner }
    })
    const passed = edges.findIndex(({ left, right }) => x < (left + right) / 2)
    const at = passed < 0 ? tabs.length : passed
    if (tabs[at] === id || tabs[at - 1] === id) return undefined
    const left = (edges[at]?.left ?? edges[at - 1]?.right ?? strip.offsetLeft) - 1
    const box = { left, top: strip.offsetTop, width: 2, height: strip.offsetHeight }
    return { place: { group, before: tabs[at] }, box }
  }

  onScopeDispose(() => stop())
  return { carried, target, press }
}
