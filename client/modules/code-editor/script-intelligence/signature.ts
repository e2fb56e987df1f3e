/** Shows how a function is called while the person writes its arguments. */
import { type Extension, Prec, StateEffect, StateField } from '@codemirror/state'
import { EditorView, keymap, showTooltip, type Tooltip } from '@codemirror/view'
import { type Ask, askAtCaret, caretOf } from './asking.ts'
import { tooltipContent } from './tooltip-content.ts'

/**
 * A text shows the tooltip; nothing, or an empty text, takes it away.
 */
const setSignature = StateEffect.define<string | undefined>()

/**
 * The one place that knows whether a signature is shown; `showTooltip` draws what it holds.
 */
const signature = StateField.define<Tooltip | null>({
  create: () => null,
  update(shown, { effects, docChanged, selection, state }) {
    const set = effects.find((effect) => effect.is(setSignature))
    // An edit or a new selection closes the tooltip, so its position never has to follow changes
    // in the text.
    if (!set) return docChanged || selection ? null : shown
    const text = set.value
    return text ? { pos: caretOf(state), above: true, create: () => tooltipContent(text) } : null
  },
  provide: (field) => showTooltip.from(field),
})

export function signatureHelp(ask: Ask): Extension {
  async function show(view: EditorView): Promise<void> {
    const answer = await askAtCaret(ask, view, 'signature')
    // No answer, after a failure or a move of the caret, changes nothing; an answer without a
    // signature closes the tooltip.
    if (answer) view.dispatch({ effects: setSignature.of(answer.signature) })
  }

  function close(view: EditorView): boolean {
    // With nothing to close, Escape goes on to the other bindings.
    if (!view.state.field(signature)) return false
    view.dispatch({ effects: setSignature.of(undefined) })
    return true
  }

  return [
    signature,
    EditorView.updateListener.of(({ view, state, transactions }) => {
      const isTyped = transactions.some((change) => change.isUserEvent('input.type'))
      const caret = caretOf(state)
      // Looks at the letter before the caret, so "plant(" asks even if a closing bracket was added
      // behind the caret.
      if (isTyped && /[(,]/.test(state.sliceDoc(caret - 1, caret))) void show(view)
    }),
    Prec.high(
      keymap.of([
        {
          key: 'Mod-Shift-Space',
          run(view) {
            void show(view)
            return true
          },
        },
        { key: 'Escape', run: close },
      ]),
    ),
  ]
}
