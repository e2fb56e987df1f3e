/**
 * What shows of each line: the blocks that the selection touches as their source, every other block
 * as its preview, which stands in its first line.
 */
import {
  $getNodeByKey,
  $getSelection,
  $isRangeSelection,
  isCurrentlyReadOnlyMode,
  type LexicalEditor,
  type NodeKey,
} from 'lexical'
import { lineParts, type LineState } from './line-node.ts'
import {
  $documentText,
  documentText,
  $lines,
  $pointPosition,
  $selectAt,
  type LinePosition,
} from './lines.ts'
import type { LineWindow } from './line-window.ts'
import { blockRenderer, type MarkdownBlock } from './render.ts'

/** Some lines, the last one included. */
export interface LineRange {
  from: number
  to: number
}

export interface LineDisplay {
  /**
   * Brings the lines up to date with the text and the selection, inside a read or an update. Lines to
   * `open` show their source instead of the selected ones, before the caret moves there.
   */
  $refresh(open?: LineRange): void
  /** Moves the caret into a line, whose source opens first for it to be scrolled to. */
  $moveCaret(place: LinePosition, extend?: boolean): void
  /** The block that holds a line, as of the current text. */
  $blockAt(line: number): MarkdownBlock | undefined
}

interface DisplayOwner {
  editor: LexicalEditor
  locale(): string
  /** While it answers false every block shows its preview. */
  isActive(): boolean
  /** Without it all of a long document is drawn. */
  window?: LineWindow
  /** The table of which a cell is being edited, by the key of its first line. */
  editedTable(): NodeKey | undefined
}

export function lineDisplay({
  editor,
  locale,
  isActive,
  window,
  editedTable,
}: DisplayOwner): LineDisplay {
  const render = blockRenderer()
  let current: { text: string; locale: string; blocks: MarkdownBlock[] } | undefined

  function $blocks(): MarkdownBlock[] {
    // An update changes its state until it ends.
    const text = isCurrentlyReadOnlyMode() ? documentText(editor.getEditorState()) : $documentText()
    const language = locale()
    if (current?.text !== text || current.locale !== language) {
      current = { text, locale: language, blocks: render(text, language) }
    }
    return current.blocks
  }

  function $activeLines(): LineRange | undefined {
    const selection = $getSelection()
    if (!isActive() || !$isRangeSelection(selection)) return undefined
    const focus = $pointPosition(selection.focus).line
    const anchor = selection.isCollapsed() ? focus : $pointPosition(selection.anchor).line
    return { from: Math.min(anchor, focus), to: Math.max(anchor, focus) }
  }

  function $usedLines(open: LineRange | undefined): number[] {
    const table = editedTable()
    const line = table === undefined ? undefined : $getNodeByKey(table)?.getIndexWithinParent()
    return [...(open ? [open.from, open.to] : []), ...(line === undefined ? [] : [line])]
  }

  const display: LineDisplay = {
    $refresh(open = $activeLines()) {
      const lines = $lines()
      const blocks = $blocks()
      // A line that was just written has no element before the update ends.
      const elements = lines.map((line) => editor.getElementByKey(line.getKey()))
      const lengthOf = (line: number) => lines[line]?.getTextContentSize() ?? 0
      const isDrawn = window?.choose({ blocks, elements, lengthOf }, $usedLines(open))
      for (const [index, { from, to, html }] of blocks.entries()) {
        const isFar = isDrawn?.(index) === false
        const isOpen = open !== undefined && open.from < to && open.to >= from
        for (let line = from; line < to; line += 1) {
          const element = elements[line]
          if (!element) continue
          if (isFar) draw(element, 'far', '')
          else draw(element, isOpen ? 'source' : line > from ? 'hidden' : 'preview', html)
        }
      }
      window?.keepRoom()
    },

    $moveCaret(place, extend) {
      display.$refresh({ from: place.line, to: place.line })
      $selectAt(place, extend)
    },

    $blockAt(line) {
      return $blocks().find(({ from, to }) => from <= line && line < to)
    },
  }
  return display
}

/** What each line's element shows, so that most of a long document is passed over quickly. */
const drawn = new WeakMap<HTMLElement, { state: LineState; html: string }>()

function draw(line: HTMLElement, state: LineState, html: string): void {
  const before = drawn.get(line)
  if (before?.state === state && before.html === html) return
  drawn.set(line, { state, html })
  line.dataset.state = state
  if (state === 'far') return
  setLook(line, html)
  const { source, preview } = lineParts(line)
  source.hidden = state !== 'source'
  preview.hidden = state !== 'preview'
  if (preview.hidden || preview.dataset.html === html) return
  preview.dataset.html = html
  preview.innerHTML = html
}

/** What a block is, so that its source is set like what it stands for. */
function setLook(line: HTMLElement, html: string): void {
  const look = /^<(?:div class="md-(table)|(h[1-6]|pre))/.exec(html)
  const name = look?.[1] ?? look?.[2]
  if (name) line.dataset.look = name
  else delete line.dataset.look
}
