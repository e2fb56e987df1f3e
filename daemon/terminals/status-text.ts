/** Completes what the serializer of the emulator writes down. */

import type { IBufferCell, Terminal as Emulator } from '@xterm/headless'
import { innerOf } from './inner.ts'

/** Begins a string that the program has begun, by the parser's state; what it says is not shown anyway. */
const STRINGS: Record<number, string> = { 7: '\x1bX', 8: '\x1b]9999;', 13: '\x1bX' }

const CURSOR_STYLES = { block: 1, underline: 3, bar: 5 }

/**
 * A text that brings a fresh emulator to the state of this one. Nothing of it is drawn before its end,
 * since views may already show an earlier state.
 */
export function statusText(terminal: Emulator, shown: string): string {
  const { coreService, coreMouseService, _charsetService, _inputHandler, buffer } =
    innerOf(terminal)
  const { isCursorHidden, decPrivateModes } = coreService
  const { cursorStyle, cursorBlink } = decPrivateModes
  const { originMode } = terminal.modes
  const { x, y, scrollTop, scrollBottom } = buffer
  const hasRegion = scrollTop > 0 || scrollBottom < terminal.rows - 1
  return [
    '\x1b[?2026h',
    // The colours of the ordinary screen would run into the other one.
    shown.replace('\x1b[?1049h', '\x1b[0m\x1b[?1049h'),
    emptyRows(terminal),
    hasRegion && `\x1b[${scrollTop + 1};${scrollBottom + 1}r`,
    // Regions put the cursor into the corner, and may have places count from there. Behind the last
    // column it waits to go on in the next row, which only the text before can bring about.
    (x < terminal.cols || hasRegion || originMode) &&
      `\x1b[${y - (originMode ? scrollTop : 0) + 1};${x + 1}H`,
    cursorStyle && `\x1b[${CURSOR_STYLES[cursorStyle] + (cursorBlink ? 0 : 1)} q`,
    isCursorHidden && '\x1b[?25l',
    coreMouseService.activeEncoding === 'SGR' && '\x1b[?1006h',
    coreMouseService.activeEncoding === 'SGR_PIXELS' && '\x1b[?1016h',
    // Letters stand for the lines of frames.
    _charsetService.charset?.q === '─' && '\x1b(0',
    '\x1b[?2026l',
    STRINGS[_inputHandler._parser.currentState],
  ]
    .filter(Boolean)
    .join('')
}

/** Colours the rows without a letter: the serializer leaves out those below the last one that has any. */
function emptyRows({ buffer: { active }, cols, rows }: Emulator): string {
  const painted: string[] = []
  for (let row = 0; row < rows; row += 1) {
    const line = active.getLine(active.baseY + row)
    if (!line || line.translateToString(true) !== '') continue
    let last = ''
    for (let column = 0; column < cols; column += 1) {
      const color = backgroundOf(line.getCell(column))
      // Erasing from here on colours the rest of the row.
      if (color !== last) painted.push(`\x1b[${row + 1};${column + 1}H\x1b[0;${color}m\x1b[K`)
      last = color
    }
  }
  return painted.length > 0 ? `\x1b7${painted.join('')}\x1b8` : ''
}

function backgroundOf(cell: IBufferCell | undefined): string {
  if (!cell || cell.isBgDefault()) return ''
  const color = cell.getBgColor()
  if (cell.isBgPalette()) return `48;5;${color}`
  return `48;2;${color >> 16};${(color >> 8) & 255};${color & 255}`
}
