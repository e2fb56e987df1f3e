/**
 * The live Markdown editor: a text editor whose only content is the document's source, one paragraph
 * a line. The block that holds the caret shows its source, every other block shows rendered.
 */
import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { registerRichText } from '@lexical/rich-text'
import {
  $getRoot,
  $getSelection,
  $isRangeSelection,
  $isRootNode,
  $setSelection,
  COMMAND_PRIORITY_CRITICAL,
  createEditor,
  mergeRegister,
  ParagraphNode,
  REDO_COMMAND,
  SELECTION_CHANGE_COMMAND,
  SKIP_DOM_SELECTION_TAG,
  SKIP_SCROLL_INTO_VIEW_TAG,
  UNDO_COMMAND,
  type LexicalEditor,
} from 'lexical'
import { mergeTexts } from '@zarvo/content-domain/merge-texts'
import type { CodeCollaboration } from '../code/index.ts'
import { markdownCursors } from './cursors.ts'
import type { CellField } from './cell-field.ts'
import { lineBreakOf, withFileBreaks } from './line-breaks.ts'
import { lineDisplay, type LineRange } from './line-display.ts'
import { lineWindow } from './line-window.ts'
import { MarkdownLineNode } from './line-node.ts'
import { documentText, type LinePosition } from './lines.ts'
import { registerArrows } from './live-arrows.ts'
import { previewedCells } from './live-cells.ts'
import { registerJumps } from './live-jumps.ts'
import { registerPointer } from './live-pointer.ts'
import { liveTables } from './live-tables.ts'
import { $loadLines, LOAD_TAG } from './loading.ts'
import { registerPlainText } from './plain-text.ts'
import { registerTableKeys } from './table-keys.ts'

/** Changes that follow one another faster than this are undone together. */
const UNDO_STEP_MS = 300

export interface LiveMarkdownEditor {
  readonly editor: LexicalEditor
  /** Shows another text. The one that was reported last is no news. */
  load(text: string): void
  /** Puts the caret at a line and a column, both counted from 1. */
  reveal(line: number, column: number): void
  insertTable(): void
  /** Draws the text anew, once it can be edited or no longer. */
  refresh(): void
  /** Undo and the others' carets come from a shared text; without one the editor has its own undo. */
  collaborate(collaboration: CodeCollaboration | undefined): void
  destroy(): void
}

export function liveMarkdownEditor(
  root: HTMLElement,
  onChange: (text: string) => void,
  onError: (error: Error) => void,
  locale: () => string,
  {
    save,
    embedded = false,
    readOnly = () => false,
  }: { save?(): void; embedded?: boolean; readOnly?(): boolean } = {},
): LiveMarkdownEditor {
  /** The text as it was last loaded or reported, in its own line endings. */
  let lastText = ''
  let lineEnding = '\n'
  let isActive = false
  let isComposing = false
  /**
   * The newest text from outside while an input method writes. What that works on must not change
   * under it: it would write its words once more.
   */
  let waiting: string | undefined
  /** The focus comes with a change that puts the caret somewhere. */
  let isChanging = false
  /** The shared text's own undo comes back as a load, which the caret then follows. */
  let isUndoing = false

  const editor = createEditor({
    namespace: 'zarvo-markdown',
    editable: false,
    nodes: [
      MarkdownLineNode,
      { replace: ParagraphNode, with: () => new MarkdownLineNode(), withKlass: MarkdownLineNode },
    ],
    onError,
  })
  const host = root.parentElement
  const window =
    host && !embedded ? lineWindow(root, host, readOnly, () => isComposing || refresh()) : undefined
  const display = lineDisplay({
    editor,
    locale,
    isActive: () => isActive,
    window,
    editedTable: () => cells?.editing?.table,
  })
  const canWrite = () => editor.isEditable() && !isComposing
  const tables = liveTables(editor, display, () => isActive && canWrite())
  const cells: CellField | null =
    host && previewedCells({ editor, display, host, locale, reveal: placeCaret, save })

  function refresh(open?: LineRange): void {
    editor.getEditorState().read(() => display.$refresh(open))
    cells?.place()
  }

  function change($change: () => void): void {
    isChanging = true
    root.focus({ preventScroll: true })
    isChanging = false
    isActive = true
    editor.update($change, { discrete: true })
  }

  /** Whoever comes by key finds the caret where it was, or at the start. */
  function $restoreCaret(): void {
    const selection = $getSelection()
    if ($isRangeSelection(selection)) $setSelection(selection.clone())
    else display.$moveCaret({ line: 0, column: 0 })
  }

  function placeCaret(place: LinePosition, extend = false): void {
    change(() => display.$moveCaret(place, extend))
  }

  /** Draws the lines that a selection is about to end in: the browser would look long for them. */
  function $drawSelected(): false {
    const selection = $getSelection()
    if (!$isRangeSelection(selection)) return false
    const isFar = [selection.anchor, selection.focus].some((point) => {
      const line = $isRootNode(point.getNode())
        ? $getRoot().getChildAtIndex(point.offset)
        : point.getNode().getTopLevelElement()
      return line && editor.getElementByKey(line.getKey())?.dataset.state === 'far'
    })
    if (isFar) display.$refresh()
    return false
  }

  const writtenText = () =>
    withFileBreaks(documentText(editor.getEditorState()), lastText, lineEnding)

  function report(): void {
    const text = writtenText()
    // What came meanwhile is in neither of the two texts, and would be taken back.
    if (text === lastText || waiting !== undefined) return
    lastText = text
    onChange(text)
  }

  function show(text: string): void {
    lastText = text
    lineEnding = lineBreakOf(text) ?? lineEnding
    const lines = text.replaceAll('\r\n', '\n').split('\n')
    const hasFocus = document.activeElement === root
    // What others write moves neither the focus nor the view.
    const quiet = hasFocus && isUndoing ? [] : [SKIP_SCROLL_INTO_VIEW_TAG]
    const tag = [LOAD_TAG, ...quiet, ...(hasFocus ? [] : [SKIP_DOM_SELECTION_TAG])]
    editor.update(() => $loadLines(lines, isUndoing), { discrete: true, tag })
    startHistory()
  }

  /** Shows what came while an input method wrote, with what that has written. */
  function showWaiting(): void {
    if (isComposing || waiting === undefined) return
    const text = mergeTexts(lastText, writtenText(), waiting)
    const isNew = text !== waiting
    waiting = undefined
    show(text)
    if (isNew) onChange(text)
  }

  const events = new AbortController()
  const listen = (
    name: 'focus' | 'blur' | 'compositionstart' | 'compositionend',
    act: () => void,
  ) => root.addEventListener(name, act, { signal: events.signal })
  listen('focus', () => {
    isActive = true
    refresh()
    if (isChanging || !editor.isEditable()) return
    editor.update($restoreCaret, { discrete: true, tag: SKIP_SCROLL_INTO_VIEW_TAG })
  })
  listen('blur', () => {
    isActive = false
    if (isComposing) return
    refresh()
    tables.follow()
  })
  listen('compositionstart', () => {
    isComposing = true
  })
  listen('compositionend', () => {
    isComposing = false
    refresh()
    // The editor takes in the last words after this.
    setTimeout(showWaiting)
  })

  editor.setRootElement(root)
  const unregister = mergeRegister(
    registerRichText(editor),
    registerPlainText(editor, () => lineEnding),
    registerArrows(editor, display),
    registerJumps(editor, display),
    registerPointer({ editor, root, cells, canWrite, open: refresh, placeCaret }),
    registerTableKeys(editor, tables),
    editor.registerCommand(SELECTION_CHANGE_COMMAND, $drawSelected, COMMAND_PRIORITY_CRITICAL),
    ...[UNDO_COMMAND, REDO_COMMAND].map((command) =>
      editor.registerCommand(
        command,
        () => {
          isUndoing = true
          return false
        },
        COMMAND_PRIORITY_CRITICAL,
      ),
    ),
    editor.registerUpdateListener(({ tags, dirtyElements, dirtyLeaves }) => {
      const isUndone = isUndoing && document.activeElement === root
      isUndoing = false
      if (!isComposing) {
        refresh()
        tables.follow()
        // The lines above the caret may have taken their room only now.
        if (isUndone) getSelection()?.focusNode?.parentElement?.scrollIntoView({ block: 'nearest' })
      }
      const isChange = dirtyElements.size > 0 || dirtyLeaves.size > 0
      if (isChange && !tags.has(LOAD_TAG)) report()
    }),
  )
  const history = createEmptyHistoryState()
  /** Whatever was written before the text as it is now cannot be undone. */
  const startHistory = () =>
    Object.assign(history, createEmptyHistoryState(), {
      current: { editor, editorState: editor.getEditorState() },
    })
  const ownUndo = () => registerHistory(editor, startHistory(), UNDO_STEP_MS)
  let stopUndo = ownUndo()

  return {
    editor,

    load(text) {
      const isEmpty = editor.getEditorState().read(() => $getRoot().isEmpty())
      if (isComposing) waiting = text
      else if (text !== lastText || isEmpty) show(text)
    },

    reveal(line, column) {
      const last = editor.getEditorState().read(() => $getRoot().getChildrenSize()) - 1
      placeCaret({
        line: Math.max(0, Math.min(line - 1, last)),
        column: Math.max(0, column - 1),
      })
    },

    refresh,

    insertTable() {
      if (editor.isEditable()) change(tables.$insert)
    },

    collaborate(collaboration) {
      stopUndo()
      stopUndo = collaboration ? markdownCursors(editor, root, collaboration) : ownUndo()
    },

    destroy() {
      stopUndo()
      unregister()
      events.abort()
      cells?.destroy()
      window?.destroy()
      editor.setRootElement(null)
    },
  }
}
