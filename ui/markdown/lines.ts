/**
 * The document as lines of text. A position is a line and a column in UTF-16 units, both counted
 * from 0. Functions that begin with `$` run inside a read or an update of the editor.
 */
import {
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  $getSelection,
  $isElementNode,
  $isParagraphNode,
  $isRangeSelection,
  $isRootNode,
  $isTextNode,
  type EditorState,
  type ElementNode,
  type LexicalNode,
  type PointType,
} from 'lexical'

export interface LinePosition {
  line: number
  column: number
}

export function $lines(): ElementNode[] {
  return $getRoot().getChildren().filter($isElementNode)
}

export function $lineTexts(): string[] {
  return $lines().map((line) => line.getTextContent())
}

export function $documentText(): string {
  return $lineTexts().join('\n')
}

const texts = new WeakMap<EditorState, string>()

/** The text of a finished state, which many ask for after each letter. */
export function documentText(state: EditorState): string {
  const text = texts.get(state) ?? state.read($documentText)
  texts.set(state, text)
  return text
}

export function $pointPosition(point: PointType): LinePosition {
  const node = point.getNode()
  if ($isRootNode(node)) {
    return { line: Math.max(0, Math.min(point.offset, node.getChildrenSize() - 1)), column: 0 }
  }
  const line = node.getTopLevelElementOrThrow()
  const before = $isTextNode(node)
    ? node.getPreviousSiblings()
    : line.getChildren().slice(0, point.offset)
  const column = $textSize(before) + ($isTextNode(node) ? point.offset : 0)
  return { line: line.getIndexWithinParent(), column }
}

function $textSize(nodes: LexicalNode[]): number {
  return nodes.reduce((size, node) => size + node.getTextContentSize(), 0)
}

/** Where a point lies in the document's text. */
export function $pointOffset(point: PointType): number {
  const node = point.getNode()
  if ($isRootNode(node) && point.offset >= node.getChildrenSize()) return $documentText().length
  const { line, column } = $pointPosition(point)
  return lineStart($documentText(), line) + column
}

/** Puts the caret in a line, at its end when the column lies beyond. */
export function $selectAt({ line, column }: LinePosition, extend = false): void {
  const node = $getRoot().getChildAtIndex(line)
  if (!$isParagraphNode(node)) return
  const previous = $getSelection()
  const anchor = extend && $isRangeSelection(previous) ? previous.anchor : undefined
  const from = anchor && { key: anchor.key, offset: anchor.offset, type: anchor.type }

  let rest = column
  const text = node.getChildren().find((child) => {
    const size = child.getTextContentSize()
    if (rest <= size) return true
    rest -= size
    return false
  })
  const selection = $isTextNode(text) ? text.select(rest, rest) : node.selectEnd()
  if (from) selection.anchor.set(from.key, from.offset, from.type)
}

export function $createLine(text: string): ElementNode {
  const line = $createParagraphNode()
  return text === '' ? line : line.append($createTextNode(text))
}

/**
 * Writes texts in place of the lines from `from` up to `to`. Lines are changed rather than replaced
 * as far as they go, so what refers to one keeps it.
 */
export function $replaceLines(from: number, to: number, texts: readonly string[]): void {
  const old = $lines().slice(from, to)
  const kept = Math.min(old.length, texts.length)
  for (const [index, line] of old.slice(0, kept).entries()) {
    const text = texts[index]
    if (line.getTextContent() === text) continue
    line.clear()
    if (text !== '') line.append($createTextNode(text))
  }
  $getRoot().splice(from + kept, old.length - kept, texts.slice(kept).map($createLine))
}

/** Puts a text in place of the selection; its line breaks begin new lines. */
export function $insertLines(text: string): void {
  const selection = $getSelection()
  if (!$isRangeSelection(selection)) return
  const [first = '', ...others] = text.replaceAll(/\r\n?/g, '\n').split('\n')
  // The first piece takes the place of what is selected, even when it is empty.
  if (first === '') selection.removeText()
  else selection.insertText(first)
  for (const piece of others) {
    selection.insertParagraph()
    if (piece !== '') selection.insertText(piece)
  }
}

/** Where a line begins in a text, or the text's end when it has fewer lines. */
export function lineStart(text: string, line: number): number {
  let start = 0
  for (let left = line; left > 0; left -= 1) {
    const end = text.indexOf('\n', start)
    if (end < 0) return text.length
    start = end + 1
  }
  return start
}

export function offsetPosition(text: string, offset: number): LinePosition {
  const start = offset === 0 ? 0 : text.lastIndexOf('\n', offset - 1) + 1
  let line = 0
  for (let end = text.indexOf('\n'); end >= 0 && end < start; end = text.indexOf('\n', end + 1)) {
    line += 1
  }
  return { line, column: offset - start }
}
