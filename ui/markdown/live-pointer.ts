/** Presses on what is shown as a preview: the source opens under the pointer, a cell gets a field. */
import type { LexicalEditor } from 'lexical'
import type { CellField } from './cell-field.ts'
import type { LineRange } from './line-display.ts'
import { lineParts } from './line-node.ts'
import type { LinePosition } from './lines.ts'
import { cellUnderPointer } from './live-cells.ts'

interface PressedEditor {
  editor: LexicalEditor
  root: HTMLElement
  cells: CellField | null
  canWrite(): boolean
  /** Shows the blocks of these lines as source. */
  open(lines: LineRange): void
  placeCaret(place: LinePosition, extend: boolean): void
}

export function registerPointer(owner: PressedEditor): () => void {
  const { editor, root, cells } = owner
  const events = new AbortController()

  root.addEventListener(
    'mousedown',
    (event) => {
      if (event.button !== 0 || !owner.canWrite()) return
      if (cells && cellUnderPointer(editor, root, event.target)) return event.preventDefault()
      // Beside and below the text a press is one on the line that is nearest.
      const line = lineOf(root, event.target) ?? nearestLine(root, event.clientY)
      if (!line || line.dataset.state === 'source') return
      // The caret belongs where the pointer is once the source has taken the preview's place.
      const index = indexOf(line)
      owner.open({ from: index, to: index })
      owner.placeCaret(positionAt(root, event) ?? { line: index, column: 0 }, event.shiftKey)
    },
    { capture: true, signal: events.signal },
  )
  root.addEventListener(
    'click',
    (event) => {
      const cell = owner.canWrite() && cellUnderPointer(editor, root, event.target)
      if (cell) cells?.open(cell)
    },
    { signal: events.signal },
  )
  return () => events.abort()
}

/** The place in the open lines that is nearest to the pointer. */
function positionAt(root: HTMLElement, { clientX, clientY }: MouseEvent): LinePosition | undefined {
  const line = nearestLine(root, clientY, '[data-state=source]')
  if (!line) return undefined
  const { source } = lineParts(line)
  const { left, right, top, bottom } = source.getBoundingClientRect()
  const x = Math.max(left + 1, Math.min(clientX, right - 1))
  const y = Math.max(top + 1, Math.min(clientY, bottom - 1))
  const caret = document.caretPositionFromPoint(x, y)
  if (!caret || !source.contains(caret.offsetNode)) return { line: indexOf(line), column: 0 }
  const before = document.createRange()
  before.setStart(source, 0)
  before.setEnd(caret.offsetNode, caret.offset)
  return { line: indexOf(line), column: before.toString().length }
}

/** The last shown line that begins above a height, or else the first. */
function nearestLine(root: HTMLElement, y: number, which = '.md-line'): HTMLElement | undefined {
  const shown = Array.from(root.querySelectorAll<HTMLElement>(`:scope > ${which}`)).filter(
    (line) => line.dataset.state !== 'hidden' && line.dataset.state !== 'far',
  )
  return shown.findLast((line) => line.getBoundingClientRect().top <= y) ?? shown[0]
}

function lineOf(root: HTMLElement, target: EventTarget | null): HTMLElement | null {
  const element = target instanceof Text ? target.parentElement : target
  const line = element instanceof Element ? element.closest<HTMLElement>('.md-line') : null
  return line?.parentElement === root ? line : null
}

function indexOf(line: HTMLElement): number {
  return Array.prototype.indexOf.call(line.parentElement!.children, line)
}
