/** The size that fits the view's surface; while the program runs, the emulator only takes on what the host says. */
import { clamp } from '@zarvo/basics/clamp'
import type { FitAddon } from '@xterm/addon-fit'
import type { Terminal } from '@xterm/xterm'
import { isCoarsePointer } from '../terminal-keyboard.ts'

export function createFitting(
  surface: HTMLElement,
  { emulator, fit }: { emulator: Terminal; fit: Pick<FitAddon, 'proposeDimensions'> },
  resize: (cols: number, rows: number) => void,
) {
  const screen = emulator.element?.querySelector('.xterm-screen')
  let frame = 0

  /** A touch screen shows no scrollbar, for which the proposal leaves room. */
  function fittingColumns(proposed: number): number {
    const cell = (screen?.clientWidth ?? 0) / emulator.cols
    const room = emulator.element?.clientWidth ?? 0
    if (!isCoarsePointer() || !(cell > 0) || room === 0) return proposed
    return Math.max(proposed, Math.floor(room / cell))
  }

  function apply(): void {
    frame = 0
    if (surface.clientWidth === 0 || surface.clientHeight === 0) return
    const proposed = fit.proposeDimensions()
    if (!proposed || !Number.isFinite(proposed.cols) || !Number.isFinite(proposed.rows)) return
    const cols = clamp(fittingColumns(proposed.cols), 2, 500)
    const rows = clamp(proposed.rows, 1, 300)
    if (cols !== emulator.cols || rows !== emulator.rows) resize(cols, rows)
  }

  const schedule = () => void (frame ||= requestAnimationFrame(apply))
  const observer = new ResizeObserver(schedule)
  observer.observe(surface)
  // Another renderer draws cells of another width.
  if (screen) observer.observe(screen)

  return {
    schedule,
    dispose(): void {
      cancelAnimationFrame(frame)
      observer.disconnect()
    },
  }
}
