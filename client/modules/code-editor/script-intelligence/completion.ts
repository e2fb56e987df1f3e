/** Offers what the code tools know to fit at the caret. */
import {
  autocompletion,
  type Completion,
  type CompletionContext,
  type CompletionResult,
  pickedCompletion,
} from '@codemirror/autocomplete'
import type { Extension } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { Ask } from './asking.ts'
import type { CodeToolsCompletion } from './code-tools.ts'

/**
 * May match nothing, so a caret with no word before it gives an empty word that starts there.
 */
const WORD = /[\p{L}\p{N}_$]*/u
/**
 * While the text from the word's start to the caret still fits this, CodeMirror filters the list
 * it has and the tools are not asked again.
 */
const WHOLE_WORD = /^[\p{L}\p{N}_$]*$/u

/**
 * Asks the tools for completions and turns their answer into CodeMirror's options.
 */
export function scriptCompletion(ask: Ask): Extension {
  async function complete(context: CompletionContext): Promise<CompletionResult | null> {
    const { state, pos, explicit } = context
    if (state.readOnly) return null
    const from = context.matchBefore(WORD)?.from ?? pos
    const isAfterPoint = state.sliceDoc(pos - 1, pos) === '.'
    // Unasked, "rose." brings a list but "rose " does not.
    if (!explicit && from === pos && !isAfterPoint) return null
    const answer = await ask(state, 'complete', pos)
    const found = answer?.completions ?? []
    // The answer may come after the person has typed on or left, when this request no longer
    // counts.
    if (context.aborted || found.length === 0) return null
    const options = found.map((item) => optionOf(item, from, pos))
    return { from, options, validFor: WHOLE_WORD }
  }
  return autocompletion({ override: [complete], defaultKeymap: false, interactionDelay: 0 })
}

/** `start` is where the word began when the tools were asked, and `caret` where it ended. */
function optionOf(item: CodeToolsCompletion, start: number, caret: number): Completion {
  const { label, type, detail, apply = label, from, to = caret } = item
  const option = { label, ...(type && { type }), ...(detail && { detail }) }
  // Without a place of its own the text replaces the word, which CodeMirror does by itself.
  if (from === undefined) return { ...option, apply }
  return {
    ...option,
    /** The text has grown since, and the word may stand elsewhere. */
    apply(view: EditorView, completion: Completion, wordStart: number, wordEnd: number) {
      // Asked at 5 in "rose.", an item for 4 to 5 also replaces the point. Once "bl" is typed the
      // word runs from 5 to 7, so 4 to 7 is replaced.
      const first = from + wordStart - start
      // Letters behind the caret that the item covers are replaced too, but not past the end of
      // the text.
      const end = Math.min(wordEnd + Math.max(to - caret, 0), view.state.doc.length)
      view.dispatch({
        changes: { from: first, to: end, insert: apply },
        selection: { anchor: first + apply.length },
        annotations: pickedCompletion.of(completion),
        userEvent: 'input.complete',
        scrollIntoView: true,
      })
    },
  }
}
