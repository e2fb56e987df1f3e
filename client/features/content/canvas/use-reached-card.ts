/** The cards that the pointer and the focus are on. The camera goes along when keys lead out of view. */
import { nextTick, onBeforeUnmount, onMounted, ref } from 'vue'
import type { CanvasInteraction } from './canvas-interaction.ts'

/** How much of a card has to be in view for the camera to stay, in pixels. */
const IN_VIEW = 40

export const cardAt = (target: EventTarget | null): string | undefined =>
  target instanceof Element
    ? target.closest<HTMLElement>('[data-card-id]')?.dataset['cardId']
    : undefined

export function useReachedCard(stage: () => HTMLElement | null, interaction: CanvasInteraction) {
  const { boxes, camera } = interaction
  const pointed = ref('')
  const focused = ref('')

  /** On the way to a card's points or to its open menu the card stays reached. */
  function next(target: EventTarget | null, current: string): string {
    const isOnPoint = target instanceof Element && target.closest('.board-anchors') !== null
    const menu = `[data-card-id="${current}"] [aria-expanded="true"]`
    if (isOnPoint || (current && stage()?.querySelector(menu))) return current
    return cardAt(target) ?? ''
  }

  function onPointer({ type, target }: PointerEvent) {
    pointed.value = next(type === 'pointerleave' ? null : target, pointed.value)
  }

  function onFocusOut({ relatedTarget }: FocusEvent) {
    focused.value = next(relatedTarget, focused.value)
  }

  function onFocusIn({ target }: FocusEvent) {
    focused.value = next(target, focused.value)
    const id = cardAt(target)
    const box = id && boxes.value.get(id)
    if (!box || !(target instanceof HTMLElement) || !target.matches(':focus-visible')) return
    const { x, y, scale } = camera.value
    const { width, height } = interaction.size()
    const left = box.x * scale + x
    const top = box.y * scale + y
    const isInView =
      left < width - IN_VIEW &&
      top < height - IN_VIEW &&
      left + box.width * scale > IN_VIEW &&
      top + box.height * scale > IN_VIEW
    if (isInView) return
    camera.value = {
      x: width / 2 - (box.x + box.width / 2) * scale,
      y: height / 2 - (box.y + box.height / 2) * scale,
      scale,
    }
  }

  /** A press into a card's frame is heard of by nobody but the window, which loses the focus to it. */
  const onWindowBlur = () =>
    void nextTick(() => {
      const { activeElement } = document
      const id = activeElement instanceof HTMLIFrameElement && cardAt(activeElement)
      if (id && stage()?.contains(activeElement)) interaction.select([id])
    })
  onMounted(() => window.addEventListener('blur', onWindowBlur))
  onBeforeUnmount(() => window.removeEventListener('blur', onWindowBlur))

  return {
    isReached: (id: string): boolean => id === pointed.value || id === focused.value,
    /** What the stage is to hear. */
    listeners: {
      pointerover: onPointer,
      pointerleave: onPointer,
      focusin: onFocusIn,
      focusout: onFocusOut,
    },
  }
}
