/**
 * Keys that take the caret far: by words over the end of a line, by pages, to the ends of the
 * document. Left alone, the browser would stop at the next preview, where no caret can stand.
 */
import {
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  KEY_DOWN_COMMAND,
  type LexicalEditor,
} from 'lexical'
import type { LineDisplay } from './line-display.ts'
import { $lines, $pointPosition, type LinePosition } from './lines.ts'
import { $stepSideways } from './live-arrows.ts'

/** How much of the view is still in sight a page further. */
const PAGE_OVERLAP = 0.1

export function registerJumps(editor: LexicalEditor, display: LineDisplay): () => void {
  function $jump(event: KeyboardEvent): boolean {
    if (isWordKey(event)) return $stepSideways(event, display)
    const target = $target(event)
    if (!target) return false
    event.preventDefault()
    display.$moveCaret(target, event.shiftKey)
    return true
  }

  function $target({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): LinePosition | undefined {
    if (altKey) return undefined
    if ((ctrlKey && key === 'Home') || (metaKey && key === 'ArrowUp')) return { line: 0, column: 0 }
    if ((ctrlKey && key === 'End') || (metaKey && key === 'ArrowDown')) {
      return { line: $lines().length - 1, column: Infinity }
    }
    if (ctrlKey || metaKey) return undefined
    if (key === 'PageUp') return $page(-1)
    return key === 'PageDown' ? $page(1) : undefined
  }

  /** A page away. The view moves along, so that the caret stays where it is on the screen. */
  function $page(direction: 1 | -1): LinePosition | undefined {
    const selection = $getSelection()
    const view = editor.getRootElement()?.parentElement
    if (!view || !$isRangeSelection(selection)) return undefined
    const { line, column } = $pointPosition(selection.focus)
    const tops: number[] = []
    for (const one of $lines()) {
      // What does not show by itself lies where the preview that stands for it does.
      const rect = editor.getElementByKey(one.getKey())?.getClientRects()[0]
      tops.push(rect?.top ?? tops.at(-1) ?? 0)
    }
    const height = Math.min(view.clientHeight, window.innerHeight)
    const distance = direction * height * (1 - PAGE_OVERLAP)
    const found = tops.findLastIndex((top) => top <= tops[line]! + distance)
    view.scrollBy({ top: distance, behavior: 'instant' })
    return { line: Math.max(0, found), column }
  }

  return editor.registerCommand(KEY_DOWN_COMMAND, $jump, COMMAND_PRIORITY_HIGH)
}

function isWordKey({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return (key === 'ArrowLeft' || key === 'ArrowRight') && (ctrlKey || altKey) && !metaKey
}
