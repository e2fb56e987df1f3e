/** What a code editor can do, whatever it shows. */
import {
  acceptCompletion,
  autocompletion,
  closeBrackets,
  closeBracketsKeymap,
  completeAnyWord,
  completionKeymap,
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

/** Offers the words that stand in the text already. */
export const wordCompletion: Extension = autocompletion({
  override: [completeAnyWord],
  defaultKeymap: false,
  interactionDelay: 0,
})

/** The editor's own undo, for a text that nobody shares. */
export const ownHistory: Extension = [history(), keymap.of(historyKeymap)]

/** Parts that change while an editor lives have places of their own among the others. */
export interface CodeEditorSlots {
  access: Extension
  language: Extension
  history: Extension
  scheme: Extension
}

export function codeEditorExtensions(slots: CodeEditorSlots, onSave: () => void): Extension {
  const save = () => {
    onSave()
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

export const scheme = (isDark: boolean): Extension => EditorView.darkTheme.of(isDark)
