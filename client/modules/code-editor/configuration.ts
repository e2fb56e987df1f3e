/** What a code editor can do, whatever it shows. */
import {
  acceptCompletion,
  autocompletion,
  closeBrackets,
  closeBracketsKeymap,
  completeAnyWord,
  CompletionContext,
  completionKeymap,
  type CompletionResult,
} from '@codemirror/autocomplete'
import { defaultKeymap, history, historyKeymap, indentWithTab } from '@codemirror/commands'
import { bracketMatching, foldGutter, foldKeymap, indentOnInput } from '@codemirror/language'
import { lintGutter, lintKeymap } from '@codemirror/lint'
import { highlightSelectionMatches, search, searchKeymap } from '@codemirror/search'
import { EditorState, type Extension } from '@codemirror/state'
import {
  crosshairCursor,
  drawSelection,
  dropCursor,
  EditorView,
  highlightActiveLine,
  highlightActiveLineGutter,
  highlightSpecialChars,
  keymap,
  lineNumbers,
  rectangularSelection,
} from '@codemirror/view'
import { codeEditorTheme } from '@zarvo/ui/code'

/** How many letters before and after the caret are searched for words: a whole large text holds up typing. */
const NEARBY = 100_000

/**
 * Cuts the surroundings of the caret out into a state of their own, looks for words there, and
 * moves the start of the result back into the whole text. With the caret at 250,000 the piece
 * starts at 150,000 and the caret is at 100,000 in it; a word found to start at 99,997 is reported
 * at 249,997.
 */
async function completeNearbyWord(context: CompletionContext): Promise<CompletionResult | null> {
  const { state, pos, explicit } = context
  const start = Math.max(0, pos - NEARBY)
  const near = EditorState.create({ doc: state.doc.slice(start, pos + NEARBY) })
  const found = await completeAnyWord(new CompletionContext(near, pos - start, explicit))
  return found && { ...found, from: found.from + start }
}

/** Offers the words that stand in the text already. */
export const wordCompletion: Extension = autocompletion({
  override: [
    (context) =>
      context.state.doc.length > 2 * NEARBY
        ? completeNearbyWord(context)
        : completeAnyWord(context),
  ],
  defaultKeymap: false,
  interactionDelay: 0,
})

/** The editor's own undo, for a text that nobody shares. */
export const ownHistory: Extension = [history(), keymap.of(historyKeymap)]

/** Parts that change while an editor lives have places of their own among the others. */
export interface CodeEditorSlots {
  /**
   * Stands first because `readOnly` takes the first value it is given.
   */
  access: Extension
  /**
   * Comes before the general keymap, so keys bound in here are tried first.
   */
  language: Extension
  /**
   * Nothing else in the list brings undo or its keys; left empty, the editor has none.
   */
  history: Extension
  scheme: Extension
}

/**
 * The order matters, above all in the keymap: the first binding that returns true ends the search
 * for a key. Tab therefore takes an open completion before it indents, and Enter or the arrows
 * serve the completion list before they reach the default commands. Completion itself is not set
 * up here, just its keys; it has to come with a slot.
 */
export function codeEditorExtensions(slots: CodeEditorSlots, onSave: () => void): Extension {
  const save = () => {
    onSave()
    // Marks the key as handled, whatever becomes of the saving, which is not awaited.
    return true
  }
  return [
    slots.access,
    slots.language,
    EditorState.tabSize.of(2),
    EditorState.allowMultipleSelections.of(true),
    lineNumbers(),
    highlightActiveLineGutter(),
    highlightActiveLine(),
    highlightSpecialChars(),
    drawSelection(),
    slots.history,
    foldGutter(),
    bracketMatching(),
    indentOnInput(),
    closeBrackets(),
    lintGutter(),
    dropCursor(),
    rectangularSelection(),
    crosshairCursor(),
    highlightSelectionMatches(),
    codeEditorTheme,
    slots.scheme,
    search({ top: true }),
    keymap.of([
      { key: 'Mod-s', run: save, preventDefault: true },
      ...completionKeymap,
      { key: 'Tab', run: acceptCompletion },
      ...closeBracketsKeymap,
      ...searchKeymap,
      ...foldKeymap,
      ...lintKeymap,
      ...defaultKeymap,
      indentWithTab,
    ]),
  ]
}

/**
 * `readOnly` is what commands look at, and `editable` decides whether the browser lets people
 * type. An element that is not editable takes no focus by itself, so `tabindex` keeps it within
 * reach of the keyboard.
 */
export function access(readOnly: boolean, label: string | undefined): Extension {
  return [
    EditorState.readOnly.of(readOnly),
    EditorView.editable.of(!readOnly),
    EditorView.contentAttributes.of({
      tabindex: '0',
      role: 'textbox',
      'aria-multiline': 'true',
      'aria-readonly': String(readOnly),
      ...(label !== undefined && { 'aria-label': label }),
    }),
  ]
}

/**
 * One true value among the extensions is enough to make the editor dark, so false here cannot undo
 * another's true.
 */
export const scheme = (isDark: boolean): Extension => EditorView.darkTheme.of(isDark)
