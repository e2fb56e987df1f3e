/**
 * Arrow keys across lines. The browser moves the caret inside a line; beyond it the next line may
 * show its preview, where no caret can stand, so its source has to open first.
 */
import {
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  KEY_ARROW_DOWN_COMMAND,
  KEY_ARROW_LEFT_COMMAND,
  KEY_ARROW_RIGHT_COMMAND,
  KEY_ARROW_UP_COMMAND,
  mergeRegister,
  type LexicalEditor,
} from 'lexical'
import { leaveRowEnd, rowStarts } from './caret-geometry.ts'
import type { LineDisplay } from './line-display.ts'
import { lineParts } from './line-node.ts'
import { $lines, $pointPosition, type LinePosition } from './lines.ts'

/** The caret, or the end of the selection that Shift moves; other selections are the browser's. */
function $movedCaret({ shiftKey }: KeyboardEvent): LinePosition | undefined {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || (!selection.isCollapsed() && !shiftKey)) return undefined
  return $pointPosition(selection.focus)
}

/** Goes from the end of a line to the start of the next one, or back; false inside a line. */
export function $stepSideways(event: KeyboardEvent, display: LineDisplay): boolean {
  const caret = $movedCaret(event)
  if (!caret) return false
  const lines = $lines()
  const isBack = event.key === 'ArrowLeft'
  const target = caret.line + (isBack ? -1 : 1)
  const edge = isBack ? 0 : lines[caret.line]?.getTextContentSize()
  if (!lines[target] || caret.column !== edge) return false
  event.preventDefault()
  display.$moveCaret({ line: target, column: isBack ? Infinity : 0 }, event.shiftKey)
  return true
}

export function registerArrows(editor: LexicalEditor, display: LineDisplay): () => void {
  /** Where the last step up or down ended, and the column that it was heading for. */
  let last: (LinePosition & { goal: number }) | undefined

  /** The columns at which the rows of a line begin, once its source shows. */
  function $rows(line: number): number[] {
    const element = editor.getElementByKey($lines()[line]!.getKey())
    return element ? rowStarts(lineParts(element).source) : [0]
  }

  /** Goes from a line's last row to the next line's first, or back; false between its own rows. */
  function $stepUpDown(event: KeyboardEvent): boolean {
    const caret = $movedCaret(event)
    if (!caret || event.altKey) return false
    const isBack = event.key === 'ArrowUp'
    const target = caret.line + (isBack ? -1 : 1)
    const rows = $rows(caret.line)
    let row = rows.findLastIndex((start) => start <= caret.column)
    if (row > 0 && rows[row] === caret.column && leaveRowEnd(event.shiftKey)) {
      row -= 1
      caret.column -= 1
    }
    const targetLine = $lines()[target]
    if (!targetLine || row !== (isBack ? 0 : rows.length - 1)) return false

    event.preventDefault()
    display.$refresh({ from: target, to: target })
    const targetRows = $rows(target)
    const start = isBack ? targetRows.at(-1)! : 0
    const end = isBack ? Infinity : (targetRows[1] ?? Infinity) - 1
    // Short lines on the way do not pull the caret to the left for good.
    const isSame = last?.line === caret.line && last.column === caret.column
    const goal = isSame ? last!.goal : caret.column - rows[row]!
    const column = Math.min(start + goal, end, targetLine.getTextContentSize())
    last = { line: target, column, goal }
    display.$moveCaret(last, event.shiftKey)
    return true
  }

  const $sideways = (event: KeyboardEvent) => $stepSideways(event, display)
  return mergeRegister(
    editor.registerCommand(KEY_ARROW_UP_COMMAND, $stepUpDown, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(KEY_ARROW_DOWN_COMMAND, $stepUpDown, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(KEY_ARROW_LEFT_COMMAND, $sideways, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(KEY_ARROW_RIGHT_COMMAND, $sideways, COMMAND_PRIORITY_HIGH),
  )
}
