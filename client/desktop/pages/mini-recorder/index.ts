/**
 * The page of the recording pill: that a meeting is recorded, how loud it is, and for how long. It
 * is one inline document, so this script brings its own markup and styles.
 */
import { agentAvatarMask } from '@zarvo/ui/agent-look'
import type { MiniBridge } from '../../preload/mini-recorder.ts'
import { elapsedText } from './clock.ts'
import { style } from './style.ts'

declare const zarvoMini: MiniBridge

/** How the three bars share one level. */
const BAR_SHAPES = [0.62, 1, 0.78]
/** The level from which something counts as sound, and how long nothing of it makes a silence. */
const SOUND = 0.05
const QUIET_AFTER = 3000

const [, mascot = ''] = agentAvatarMask('bramblet').split(',')

const styles = document.createElement('style')
styles.textContent = style
document.head.append(styles)

const pill = document.createElement('button')
pill.type = 'button'
pill.tabIndex = -1
pill.innerHTML = `${decodeURIComponent(mascot)}<span class="bars"><i></i><i></i><i></i></span><time></time>`
document.body.append(pill)

const bars = pill.querySelector<HTMLElement>('.bars')
const clock = pill.querySelector('time')

let startedAt = Date.now()
let lastSound = Date.now()

function refresh() {
  bars?.toggleAttribute('data-quiet', Date.now() - lastSound > QUIET_AFTER)
  if (clock) clock.textContent = elapsedText(Date.now() - startedAt)
}

function showLevel(level: number) {
  for (const [index, bar] of [...(bars?.children ?? [])].entries()) {
    const height = Math.min(1, Math.max(0.15, level * 1.4 * (BAR_SHAPES[index] ?? 1)))
    ;(bar as HTMLElement).style.transform = `scaleY(${height})`
  }
}

zarvoMini.onState((state) => {
  if (state.startedAt) startedAt = state.startedAt
  if (state.level >= SOUND) lastSound = Date.now()
  pill.title = state.label
  pill.ariaLabel = state.label
  showLevel(state.level)
  refresh()
})

refresh()
setInterval(refresh, 500)

let pressed = false
let frame = 0

pill.addEventListener('pointerdown', (event) => {
  if (event.button !== 0) return
  pressed = true
  pill.setPointerCapture(event.pointerId)
  zarvoMini.drag('start')
})

/** The shell reads the cursor itself, so one message per drawn frame is enough. */
pill.addEventListener('pointermove', () => {
  if (!pressed || frame) return
  frame = requestAnimationFrame(() => {
    frame = 0
    zarvoMini.drag('move')
  })
})

function release() {
  if (!pressed) return
  pressed = false
  cancelAnimationFrame(frame)
  frame = 0
  zarvoMini.drag('end')
}

pill.addEventListener('pointerup', release)
pill.addEventListener('pointercancel', release)
