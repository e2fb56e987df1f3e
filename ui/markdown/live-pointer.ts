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
      const line = lineOf(root, event.target)
      if (!line || line.dataset.state === 'source') return
      // The caret belongs where the pointer is once the source has taken the preview's place.
      const index = indexOf(line)
      owner.open({ from: index, to: index })
      owner.placeCaret(positionAt(root, event, line), event.shiftKey)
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

/** The place under the pointer; in the line that was pressed unless another one lies there now. */
function positionAt(
  root: HTMLElement,
  { clientX, clientY }: MouseEvent,
  pressed: HTMLElement,
): LinePosition {
  const caret = document.caretPositionFromPoint(clientX, clientY)
  const line = lineOf(root, caret?.offsetNode ?? null) ?? pressed
  const { source } = lineParts(line)
  if (!caret || !source.contains(caret.offsetNode)) return { line: indexOf(line), column: 0 }
  const before = document.createRange()
  before.setStart(source, 0)
  before.setEnd(caret.offsetNode, caret.offset)
  return { line: indexOf(line), column: before.toString().length }
}

function lineOf(root: HTMLElement, target: EventTarget | null): HTMLElement | null {
  const element = target instanceof Text ? target.parentElement : target
  const line = element instanceof Element ? element.closest<HTMLElement>('.md-line') : null
  return line?.parentElement === root ? line : null
}

function indexOf(line: HTMLElement): number {
  return Array.prototype.indexOf.call(line.parentElement!.children, line)
}
