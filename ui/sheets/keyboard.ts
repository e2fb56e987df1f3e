/**
 * Tells the phone layout how much of the screen the on-screen keyboard takes, so that sheets rest on
 * it. The root gets `--ed-keyboard-inset`, `--ed-visible-height` and, while the keyboard shows,
 * `data-keyboard`.
 */
import { sheetsMode } from './layout.ts'

/** Browser bars come and go by less than this; a keyboard never takes so little. */
const SMALLEST_KEYBOARD = 100

/** Follows the keyboard for as long as the phone layout is on; the returned function stops. */
export function followKeyboard(): () => void {
  const viewport = window.visualViewport
  const root = document.documentElement
  if (!viewport) return () => undefined

  const update = () => {
    const hidden = Math.max(0, window.innerHeight - viewport.height - viewport.offsetTop)
    const keyboard = sheetsMode() && hidden >= SMALLEST_KEYBOARD
    root.toggleAttribute('data-keyboard', keyboard)
    if (keyboard) {
      root.style.setProperty('--ed-keyboard-inset', `${hidden}px`)
      root.style.setProperty('--ed-visible-height', `${viewport.height}px`)
    } else {
      root.style.removeProperty('--ed-keyboard-inset')
      root.style.removeProperty('--ed-visible-height')
    }
  }

  const stopped = new AbortController()
  viewport.addEventListener('resize', update, { signal: stopped.signal })
  viewport.addEventListener('scroll', update, { signal: stopped.signal })
  const layout = new MutationObserver(update)
  layout.observe(root, { attributeFilter: ['data-sheets'] })
  update()
  return () => {
    stopped.abort()
    layout.disconnect()
  }
}
