/** Opening, placing and closing a menu's popup, and where the focus goes. */
import {
  computed,
  nextTick,
  onBeforeUnmount,
  shallowRef,
  watch,
  type ComputedRef,
  type ShallowRef,
} from 'vue'
import {
  float,
  floatingParent,
  pointReference,
  raise,
  type FloatingAlign,
  type FloatingPlacement,
  type FloatingSide,
} from '../floating/index.ts'
import { hasScrollableContent, sheetGestures, sheetsMode } from '../sheets/index.ts'
import { closeFromOutside } from './dismissal.ts'
import { focusableEntries, focusEntry } from './entries.ts'

export interface Opening {
  placement: FloatingPlacement
  /** Where the popup is mounted. */
  parent: HTMLElement
  /** Gets the focus back on closing. */
  anchor: HTMLElement | null
  /** Begins at the last entry instead of the first. */
  fromEnd?: boolean
}

export interface PopupOwner {
  trigger: Readonly<ShallowRef<HTMLElement | null>>
  popup: Readonly<ShallowRef<HTMLElement | null>>
  isDisabled: () => boolean
  /** Whether presses and focus outside close the popup. */
  isModal: () => boolean
  /** The trigger is typed into and keeps the focus, except where the popup covers it as a sheet. */
  keepsFocus?: boolean
  /** Before the popup is drawn; `again` when it only moves to another place. */
  onOpen?: (again: boolean) => void
  onClose?: () => void
}

export interface MenuPopup {
  /** What the popup was opened with; nothing while it is closed. */
  opening: Readonly<ShallowRef<Opening | undefined>>
  isOpen: ComputedRef<boolean>
  openAtTrigger: (side: FloatingSide, align: FloatingAlign, fromEnd?: boolean) => void
  /**
   * Opens at the pointer. The anchor gets the focus back; without one, the control under the pointer.
   */
  openAt: (event: MouseEvent, anchor?: HTMLElement) => void
  /** `onReady` is called once the popup has taken the focus. */
  openFor: (element: HTMLElement, onReady?: () => void) => void
  close: (giveFocusBack?: boolean) => void
}

export function useMenuPopup(owner: PopupOwner): MenuPopup {
  const { trigger, popup } = owner
  const opening = shallowRef<Opening>()
  const isOpen = computed(() => opening.value !== undefined)
  let endings: (() => void)[] = []

  function openAtTrigger(side: FloatingSide, align: FloatingAlign, fromEnd = false): void {
    const reference = trigger.value
    if (!reference) return
    const placement = { reference, side, align, offset: 4 }
    void show({ placement, parent: floatingParent(reference), anchor: reference, fromEnd })
  }

  const isDisabled = () => owner.isDisabled() || Boolean(trigger.value?.matches(':disabled'))

  function openAt(event: MouseEvent, anchor?: HTMLElement): void {
    // Without a menu of its own the request belongs to whatever lies around.
    if (isDisabled()) return
    event.preventDefault()
    event.stopPropagation()
    const reference = pointReference(event.clientX, event.clientY)
    const pressed = event.target instanceof Element ? event.target : null
    const control = pressed?.closest<HTMLElement>('button, [tabindex]')
    void show({
      placement: { reference, side: 'bottom', align: 'start', offset: 0 },
      parent: floatingParent(anchor ?? pressed),
      anchor: anchor ?? control ?? trigger.value,
    })
  }

  function openFor(element: HTMLElement, onReady?: () => void): void {
    const placement = { reference: element, side: 'bottom', align: 'start', offset: 4 } as const
    void show({ placement, parent: floatingParent(element), anchor: element }).then(onReady)
  }

  async function show(next: Opening): Promise<void> {
    if (isDisabled()) return
    const again = isOpen.value
    endAll()
    opening.value = next
    owner.onOpen?.(again)
    await nextTick()
    if (popup.value && opening.value === next) await present(popup.value, next)
  }

  async function present(element: HTMLElement, next: Opening): Promise<void> {
    endings.push(
      closeFromOutside({
        popup: element,
        trigger: trigger.value,
        anchor: next.anchor,
        isModal: owner.isModal,
        close,
      }),
    )
    if (sheetsMode()) {
      raise(element)
      const expandable = () => hasScrollableContent(element)
      endings.push(sheetGestures(element, { expandable, dismiss: () => close() }))
    } else {
      const { placed, stop } = float(element, next.placement)
      endings.push(stop)
      await placed
    }
    if (opening.value !== next || (owner.keepsFocus && !sheetsMode())) return
    focusEntry(firstFocus(element, next.fromEnd))
  }

  function close(giveFocusBack = true): void {
    const closed = opening.value
    if (!closed) return
    opening.value = undefined
    endAll()
    if (giveFocusBack && closed.anchor?.isConnected) closed.anchor.focus({ preventScroll: true })
    owner.onClose?.()
  }

  function endAll(): void {
    for (const end of endings) end()
    endings = []
  }

  watch(owner.isDisabled, (disabled) => {
    if (disabled) close(false)
  })
  onBeforeUnmount(() => close(false))

  return { opening, isOpen, openAtTrigger, openAt, openFor, close }
}

function firstFocus(popup: HTMLElement, fromEnd = false): HTMLElement {
  const asked = popup.querySelector<HTMLElement>('[autofocus]')
  // A phone's keyboard must not open unasked.
  if (sheetsMode()) return asked ?? popup
  const search = popup.querySelector<HTMLElement>('.editor-menu-search')
  return search ?? asked ?? focusableEntries(popup).at(fromEnd ? -1 : 0) ?? popup
}
