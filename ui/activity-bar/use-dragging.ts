/**
 * Moves an activity to another place with the pointer: a mouse drags it at once, a finger or a pen
 * after a long press, since a quick move of theirs scrolls the list.
 */
import { computed, onScopeDispose, shallowRef, type ComputedRef } from 'vue'
import { followPointer } from '../pointer/index.ts'

const LONG_PRESS = 350
const SLOP = 6

export interface DraggingOwner {
  list: () => HTMLElement | undefined
  /** The ids in their present order. */
  order: () => string[]
  /** The person has put the ids into another order. */
  reorder: (ids: string[]) => void
  /** A long press was let go where it began. */
  hold: (id: string) => void
}

export interface Dragging {
  /** The ids in the order to show, which is a preview while an activity is dragged. */
  shownOrder: ComputedRef<string[]>
  draggedId: ComputedRef<string | undefined>
  press: (event: PointerEvent, id: string) => void
  /** Whether a pointer is pressed on an activity. */
  isTracking: () => boolean
  /** Whether a click that comes now only ends a drag. */
  endsDrag: () => boolean
}

interface Press {
  id: string
  x: number
  y: number
  byMouse: boolean
  longPress?: ReturnType<typeof setTimeout>
  stop: () => void
}

export function useDragging(owner: DraggingOwner): Dragging {
  const preview = shallowRef<string[]>()
  const pressed = shallowRef<Press>()
  let justDragged = false

  /** The bar's items may change under the drag. */
  const shownOrder = computed(() => {
    const present = owner.order()
    const previewed = preview.value?.filter((id) => present.includes(id)) ?? []
    return [...previewed, ...present.filter((id) => !previewed.includes(id))]
  })

  function press(event: PointerEvent, id: string) {
    if (event.button !== 0 || !event.isPrimary) return
    end()
    justDragged = false
    const byMouse = event.pointerType === 'mouse'
    pressed.value = {
      id,
      x: event.clientX,
      y: event.clientY,
      byMouse,
      longPress: byMouse ? undefined : setTimeout(begin, LONG_PRESS),
      stop: followPointer(event, { move, release, cancel: end }),
    }
  }

  function begin() {
    preview.value = owner.order()
    getSelection()?.removeAllRanges()
  }

  function move(event: PointerEvent) {
    if (!pressed.value) return
    if (!preview.value) {
      if (isNear(event, pressed.value)) return
      if (!pressed.value.byMouse) return end()
      begin()
    }
    event.preventDefault()
    place(event.clientY)
  }

  /** Puts the dragged activity where the pointer is; all buttons stand equally far apart. */
  function place(y: number) {
    const list = owner.list()
    const buttons = list?.querySelectorAll<HTMLElement>('[data-activity]') ?? []
    const [first] = buttons
    const last = buttons[buttons.length - 1]
    const id = pressed.value?.id
    if (!list || !first || !last || first === last || !preview.value || !id) return
    const pitch = (last.offsetTop - first.offsetTop) / (buttons.length - 1)
    const offset =
      y -
      list.getBoundingClientRect().top +
      list.scrollTop -
      first.offsetTop +
      (pitch - first.offsetHeight) / 2
    const slot = Math.min(preview.value.length - 1, Math.max(0, Math.floor(offset / pitch)))
    if (preview.value[slot] === id) return
    const others = preview.value.filter((other) => other !== id)
    preview.value = others.toSpliced(slot, 0, id)
  }

  function release(event: PointerEvent) {
    const ended = pressed.value
    const dragged = preview.value !== undefined
    const order = shownOrder.value
    end()
    if (!ended || !dragged) return
    justDragged = true
    setTimeout(() => (justDragged = false))
    const before = owner.order()
    if (order.some((id, place) => id !== before[place])) owner.reorder(order)
    else if (!ended.byMouse && isNear(event, ended)) owner.hold(ended.id)
  }

  function end() {
    clearTimeout(pressed.value?.longPress)
    pressed.value?.stop()
    pressed.value = undefined
    preview.value = undefined
  }
  onScopeDispose(end)

  return {
    shownOrder,
    draggedId: computed(() => (preview.value ? pressed.value?.id : undefined)),
    press,
    isTracking: () => pressed.value !== undefined,
    endsDrag: () => justDragged,
  }
}

function isNear(event: PointerEvent, { x, y }: Press): boolean {
  return Math.hypot(event.clientX - x, event.clientY - y) <= SLOP
}
