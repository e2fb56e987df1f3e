/** Lets a person choose a place in a Markdown card: words, one element, or a whole section. */
import type { MarkdownTarget } from '@zarvo/contracts/daemon/mermaid'
import { onBeforeUnmount, onMounted, ref, shallowRef } from 'vue'
import {
  markdownElement,
  markdownElementTarget,
  markdownRangeTarget,
  markdownSection,
  markdownText,
} from '../anchors/index.ts'

const MOVING_KEYS = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End']

export interface CardPickingOptions {
  scroll: () => HTMLElement | null
  content: () => HTMLElement | undefined
  /** The text is there to be chosen from, and not to be written. */
  selecting: () => boolean
  /** An element can be chosen with a click, and not only words. */
  picking: () => boolean
  locked: () => boolean
  onChoose: (target: MarkdownTarget | undefined) => void
  onActivate: () => void
}

export function useCardPicking(options: CardPickingOptions) {
  const { scroll, content, selecting, picking, locked, onChoose } = options
  const choice = shallowRef<MarkdownTarget>()
  /** Presses elsewhere hide the choice, which stays. */
  const isShown = ref(false)
  /** Words are being selected. */
  const isSelecting = ref(false)
  let press: PointerEvent | undefined

  function choose(target: MarkdownTarget | undefined): void {
    choice.value = target
    isShown.value = target !== undefined
    onChoose(target)
  }

  function pick(at: Node | null, wantsSection = false): void {
    const root = content()
    if (!root || !selecting() || locked()) return
    const text = markdownText(root)
    const selection = getSelection()
    const words = selection?.rangeCount ? markdownRangeTarget(text, selection.getRangeAt(0)) : null
    const focus = selection?.focusNode ?? null
    const element =
      (at && markdownElement(root, at)) ?? (words && focus ? markdownElement(root, focus) : null)
    const heading = wantsSection && picking() && element ? markdownSection(root, element) : null
    const target = heading
      ? markdownElementTarget(text, heading, 'section')
      : (words ?? (picking() && element ? markdownElementTarget(text, element) : null))
    choose(target ?? undefined)
  }

  /** A press on the text begins a gesture, which ends wherever the pointer is released. */
  function onPointerDown(event: PointerEvent): void {
    if (event.button !== 0) return
    if (selecting()) {
      choose(undefined)
      press = event
      isSelecting.value = true
    }
    options.onActivate()
  }
  function onPointerEnd(event: PointerEvent): void {
    const began = press
    press = undefined
    isSelecting.value = false
    const isRelease = event.type === 'pointerup' && event.pointerId === began?.pointerId
    if (!isRelease || began?.defaultPrevented) return
    pick(began?.target instanceof Node ? began.target : null, event.shiftKey)
  }
  function onPressAnywhere({ target }: PointerEvent): void {
    const canvas = scroll()?.closest('.board-canvas')
    if (canvas && target instanceof Node && canvas.contains(target)) return
    isShown.value = false
  }
  function onKeyUp({ key }: KeyboardEvent): void {
    if (MOVING_KEYS.includes(key)) pick(getSelection()?.focusNode ?? null)
  }

  onMounted(() => {
    window.addEventListener('pointerdown', onPressAnywhere, true)
    window.addEventListener('pointerup', onPointerEnd)
    window.addEventListener('pointercancel', onPointerEnd)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('pointerdown', onPressAnywhere, true)
    window.removeEventListener('pointerup', onPointerEnd)
    window.removeEventListener('pointercancel', onPointerEnd)
  })

  return {
    choice,
    isShown,
    isSelecting,
    onPointerDown,
    onKeyUp,
    clear: () => choose(undefined),
    /** Takes the window's selection away, if it is in this card. */
    unselect(): void {
      const selection = getSelection()
      if (selection?.anchorNode && content()?.contains(selection.anchorNode)) {
        selection.removeAllRanges()
      }
    },
  }
}
