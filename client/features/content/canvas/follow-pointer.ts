import { onBeforeUnmount, onMounted } from 'vue'

/**
 * What a drag on the canvas hears of, wherever on the page the pointer is. A drag that the browser or the
 * window's losing the focus takes away is cancelled, and so is one that its canvas doesn't outlive.
 */
export function followPointer(drag: {
  move: (event: PointerEvent) => void
  release: (event: PointerEvent) => void
  cancel: () => void
}): void {
  const ended = new AbortController()
  onMounted(() => {
    window.addEventListener('pointermove', drag.move, ended)
    window.addEventListener('pointerup', drag.release, ended)
    window.addEventListener('pointercancel', drag.cancel, ended)
    window.addEventListener('blur', drag.cancel, ended)
  })
  onBeforeUnmount(() => {
    drag.cancel()
    ended.abort()
  })
}
