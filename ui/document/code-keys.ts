/**
 * Tab and the arrow keys in code. The framework has them for highlighted code, and fails on the plain
 * text that a document's code is.
 */
import { $isCodeNode, type CodeNode } from '@lexical/code'
import { $onEscapeDown, $onEscapeUp } from '@lexical/utils'
import {
  $createTabNode,
  $findMatchingParent,
  $getSelection,
  $isRangeSelection,
  $isTabNode,
  $isTextNode,
  COMMAND_PRIORITY_LOW,
  KEY_ARROW_DOWN_COMMAND,
  KEY_ARROW_LEFT_COMMAND,
  KEY_ARROW_RIGHT_COMMAND,
  KEY_ARROW_UP_COMMAND,
  KEY_TAB_COMMAND,
  type LexicalCommand,
  type LexicalEditor,
  mergeRegister,
  type PointType,
  type RangeSelection,
} from 'lexical'

export function registerCodeKeys(editor: LexicalEditor): () => void {
  const on = <Payload>(command: LexicalCommand<Payload>, $act: (payload: Payload) => boolean) =>
    editor.registerCommand(command, $act, COMMAND_PRIORITY_LOW)
  // Where nothing lies around the code, the arrows make a paragraph there.
  const $leaveUp = (event: KeyboardEvent) => !event.altKey && $onEscapeUp($isCodeNode, event)
  const $leaveDown = (event: KeyboardEvent) => !event.altKey && $onEscapeDown($isCodeNode, event)
  return mergeRegister(
    on(KEY_ARROW_UP_COMMAND, $leaveUp),
    on(KEY_ARROW_LEFT_COMMAND, $leaveUp),
    on(KEY_ARROW_DOWN_COMMAND, $leaveDown),
    on(KEY_ARROW_RIGHT_COMMAND, $leaveDown),
    on(KEY_TAB_COMMAND, (event) => editor.isEditable() && $tab(event)),
  )
}

function $tab(event: KeyboardEvent): boolean {
  const selection = $getSelection()
  const code = $isRangeSelection(selection) ? $codeAround(selection) : undefined
  if (!code || !$isRangeSelection(selection)) return false
  event.preventDefault()
  const isSpread = selection.getTextContent().includes('\n')
  if (!event.shiftKey && !isSpread) selection.insertNodes([$createTabNode()])
  else {
    // From the last to the first, so that none is moved before its turn.
    for (const start of $selectedLines(code, selection).toReversed()) {
      if (event.shiftKey) $outdent(code, start)
      else $indent(code, start)
    }
  }
  return true
}

function $codeAround({ anchor, focus }: RangeSelection): CodeNode | undefined {
  const [code, other] = [anchor, focus].map((point) =>
    $findMatchingParent(point.getNode(), $isCodeNode),
  )
  return code && code.is(other) ? code : undefined
}

/** Where the selected lines start in the text. One that the selection only ends before is not selected. */
function $selectedLines(code: CodeNode, { anchor, focus }: RangeSelection): number[] {
  const ends = [$offsetIn(code, anchor), $offsetIn(code, focus)]
  const [from, to] = [Math.min(...ends), Math.max(...ends)]
  const lines: number[] = []
  let start = 0
  for (const line of code.getTextContent().split('\n')) {
    const end = start + line.length
    if (end >= from && (start < to || start === from)) lines.push(start)
    start = end + 1
  }
  return lines
}

function $offsetIn(code: CodeNode, { key, offset, type }: PointType): number {
  let before = 0
  for (const [index, child] of code.getChildren().entries()) {
    if (type === 'element' ? index === offset : child.getKey() === key) break
    before += child.getTextContentSize()
  }
  return type === 'element' ? before : before + offset
}

function $indent(code: CodeNode, start: number): void {
  let left = start
  for (const child of code.getChildren()) {
    const size = child.getTextContentSize()
    if (left < size) {
      const [first, second] = left > 0 && $isTextNode(child) ? child.splitText(left) : [child]
      // An empty line stays empty.
      const line = second ?? first
      if ($isTextNode(line) && !line.getTextContent().startsWith('\n')) {
        line.insertBefore($createTabNode())
      }
      return
    }
    left -= size
  }
}

/** Takes a tab away, or up to four blanks. */
function $outdent(code: CodeNode, start: number): void {
  let left = start
  for (const child of code.getChildren()) {
    const size = child.getTextContentSize()
    if (left < size) {
      const blanks = /^(?:\t| {1,4})/.exec(child.getTextContent().slice(left))?.[0].length ?? 0
      if ($isTabNode(child)) child.remove()
      else if (blanks > 0 && $isTextNode(child)) child.spliceText(left, blanks, '')
      return
    }
    left -= size
  }
}
