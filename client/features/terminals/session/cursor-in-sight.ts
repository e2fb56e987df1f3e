/**
 * Who only watches sees the terminal in the size of whoever controls it, which may be larger than their
 * view of it. That is scrolled along, so that the line where something happens can be seen.
 */
import type { Terminal } from '@xterm/xterm'

export function keepCursorInSight(surface: HTMLElement, emulator: Terminal): () => void {
  const screen = emulator.element?.querySelector('.xterm-screen')
  let shownRow = -1
  let frame = 0

  function show(): void {
    frame = 0
    const height = (screen?.clientHeight ?? 0) / emulator.rows
    const top = shownRow * height
    const { scrollTop, clientHeight } = surface
    if (top < scrollTop) surface.scrollTop = top
    else if (top + height > scrollTop + clientHeight)
      surface.scrollTop = top + height - clientHeight
  }
  const schedule = () => void (frame ||= requestAnimationFrame(show))

  const moves = emulator.onCursorMove(() => {
    const { cursorY } = emulator.buffer.active
    if (cursorY === shownRow) return
    shownRow = cursorY
    schedule()
  })
  const observer = new ResizeObserver(schedule)
  observer.observe(surface)
  return () => {
    moves.dispose()
    observer.disconnect()
    cancelAnimationFrame(frame)
  }
}
