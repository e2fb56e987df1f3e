/** Where a caret stands on the screen inside the text of an element, whose rows may wrap. */

/** The caret's box at a column, without width; the element's edge where no text can hold it. */
export function caretRect(element: Element, column: number): DOMRect {
  let left = column
  for (const text of textsOf(element)) {
    if (left <= text.length) {
      const rect = rangeRect(text, left, left)
      if (rect.height > 0) return rect
    }
    left = Math.max(0, left - text.length)
  }
  const { left: start, right, top, height } = element.getBoundingClientRect()
  return new DOMRect(left > 0 ? right : start, top, 0, height)
}

/** The columns at which the visual rows of an element's text begin. */
export function rowStarts(element: Element): number[] {
  const starts = [0]
  let before = 0
  for (const text of textsOf(element)) {
    for (let from = 0; from < text.length;) {
      const next = nextRow(text, from)
      if (next < text.length) starts.push(before + next)
      from = next
    }
    before += text.length
  }
  return starts
}

/**
 * The end of a row and the start of the next one are the same place in the text. Puts a caret that
 * stands at the end one character back, where only that row is meant, and answers whether it did.
 */
export function leaveRowEnd(extend: boolean): boolean {
  const selection = getSelection()
  if (!selection?.anchorNode || !selection.focusNode) return false
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  selection.modify('extend', 'backward', 'lineboundary')
  const isAtEnd = selection.focusNode !== focusNode || selection.focusOffset !== focusOffset
  const offset = isAtEnd ? focusOffset - 1 : focusOffset
  if (extend) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, offset)
  else selection.collapse(focusNode, offset)
  return isAtEnd
}

/** Rows follow one another down the screen, so the first character of the next one can be searched. */
function nextRow(text: Text, from: number): number {
  const row = rangeRect(text, from, from + 1)
  let inside = from
  let beyond = text.length
  while (beyond - inside > 1) {
    const middle = (inside + beyond) >> 1
    if (rangeRect(text, middle, middle + 1).top < row.bottom) inside = middle
    else beyond = middle
  }
  return beyond
}

function rangeRect(text: Text, from: number, to: number): DOMRect {
  const range = document.createRange()
  range.setStart(text, from)
  range.setEnd(text, to)
  return range.getBoundingClientRect()
}

function* textsOf(element: Element): Generator<Text> {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  while (walker.nextNode()) yield walker.currentNode as Text
}
