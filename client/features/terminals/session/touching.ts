/** What fingers do to a terminal: scroll, select, answer with a key or ask for the keyboard. */
import { clamp } from '@zarvo/basics/clamp'
import type { Terminal } from '@xterm/xterm'
import type { CursorFollower } from '../terminal-cursor.ts'
import { opensKeyboard } from '../terminal-keyboard.ts'
import { selectionRange, type TouchHooks, wordAt } from '../terminal-touch.ts'

export interface TouchOwner {
  cursor: CursorFollower
  readOnly: () => boolean
  swipeTab: () => boolean
  showKeyboard: () => void
  tab: () => void
  copySelection: () => void
}

export function touchHooks(emulator: Terminal, owner: TouchOwner): TouchHooks {
  /** The word under the finger that pressed, as places counted from the top of the scrollback. */
  let anchor: [number, number] | undefined

  const screen = () => emulator.element?.querySelector('.xterm-screen') ?? undefined
  const box = () => screen()?.getBoundingClientRect() ?? new DOMRect()
  // Without rows the divisor is 1, which keeps the division from being by zero.
  const rowHeight = () => box().height / (emulator.rows || 1)
  const isMouseTracked = () => emulator.modes.mouseTrackingMode !== 'none'

  // Turns a point in the window into a column and a buffer line. On a screen 800 px wide with 80
  // columns, 125 px from the left is column 12. A finger past the edge counts as on the border
  // cell; a screen without size gives undefined.
  function cellAt(x: number, y: number) {
    const { left, top, width, height } = box()
    if (width === 0 || height === 0) return undefined
    const { cols, rows, buffer } = emulator
    const column = clamp(Math.floor((x - left) / (width / cols)), 0, cols - 1)
    const row = clamp(Math.floor((y - top) / (height / rows)), 0, rows - 1)
    return { column, line: buffer.active.viewportY + row }
  }

  function select([first, last]: [number, number]): void {
    const { cols } = emulator
    emulator.select(first % cols, Math.floor(first / cols), last - first + 1)
  }

  return {
    rowHeight,
    scroll(lines, clientX, clientY) {
      // Only the normal buffer without mouse tracking is scrolled here. Otherwise the emulator
      // gets one wheel event a line and passes it on in the form the program expects: -3 lines
      // make three events with deltaY -1.
      if (!isMouseTracked() && emulator.buffer.active.type === 'normal') {
        return emulator.scrollLines(lines)
      }
      const deltaY = Math.sign(lines)
      const { DOM_DELTA_LINE: deltaMode } = WheelEvent
      const wheel = { deltaY, deltaMode, clientX, clientY, bubbles: true, cancelable: true }
      for (let left = Math.abs(lines); left > 0; left--) {
        screen()?.dispatchEvent(new WheelEvent('wheel', wheel))
      }
    },
    tap(_, y) {
      // A tap that clears a selection does nothing more, so the keyboard stays as it was.
      if (emulator.hasSelection()) return emulator.clearSelection()
      if (owner.readOnly()) return
      const { baseY, viewportY, cursorY } = emulator.buffer.active
      // Counted from the top of the visible rows, as cursorRow is below: baseY 100, cursorY 5 and
      // viewportY 98 put the cursor in row 7.
      const tapped = Math.floor((y - box().top) / rowHeight())
      const state = {
        mouse: isMouseTracked(),
        cursorHidden: owner.cursor.hidden,
        cursorRow: baseY + cursorY - viewportY,
      }
      if (opensKeyboard(tapped, state)) owner.showKeyboard()
    },
    swipes: () => !owner.readOnly() && owner.swipeTab(),
    swipe(side) {
      if (side === 'right') owner.tab()
    },
    hold(x, y) {
      const cell = cellAt(x, y)
      const line = cell && emulator.buffer.active.getLine(cell.line)
      if (!line) return false
      const [first, last] = wordAt(line, cell.column, emulator.cols)
      const start = cell.line * emulator.cols
      anchor = [start + first, start + last]
      select(anchor)
      return true
    },
    select(x, y) {
      const cell = cellAt(x, y)
      // Measured from the anchor and not from the last selection, so dragging back shrinks it to
      // the pressed word again. Without a hold before it, this does nothing.
      if (anchor && cell) select(selectionRange(anchor, cell.line * emulator.cols + cell.column))
    },
    selected() {
      anchor = undefined
      owner.copySelection()
    },
  }
}
