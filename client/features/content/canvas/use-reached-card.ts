/** The card that the pointer or the focus is on. The camera goes along when keys lead out of view. */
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
  const reached = ref('')

  /** On the way to a card's points or to its open menu the card stays reached. */
  function onReach({ target }: Event) {
    const isOnPoint = target instanceof Element && target.closest('.board-anchors') !== null
    const menu = `[data-card-id="${reached.value}"] [aria-expanded="true"]`
    if (isOnPoint || (reached.value && stage()?.querySelector(menu))) return
    reached.value = cardAt(target) ?? ''
  }

  function onFocusIn(event: FocusEvent) {
    const { target } = event
    onReach(event)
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

  return { reached, onReach, onFocusIn }
}
