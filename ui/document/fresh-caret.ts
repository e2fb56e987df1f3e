/**
 * The browser tells that a key has moved the caret only with its next frame. The keys that follow before
 * that would act where the caret was, so the editor hears of it first.
 */
import type { LexicalEditor } from 'lexical'

const MOVES = /^(Arrow|Home|End|Page)/
const ACTS = ['keydown', 'beforeinput', 'copy', 'cut', 'paste']

export function registerFreshCaret(editor: LexicalEditor): () => void {
  return editor.registerRootListener((root) => {
    if (!root) return
    const stopped = new AbortController()
    const options = { capture: true, signal: stopped.signal }
    /** A key may have moved the caret, and nobody has told of it yet. */
    let isMoving = false
    const { ownerDocument: page } = root
    page.addEventListener('selectionchange', () => (isMoving = false), options)
    const follow = (event: Event) => {
      if (isMoving) page.dispatchEvent(new Event('selectionchange'))
      isMoving = event instanceof KeyboardEvent && MOVES.test(event.key)
    }
    for (const type of ACTS) root.addEventListener(type, follow, options)
    return () => stopped.abort()
  })
}
