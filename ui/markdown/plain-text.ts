/**
 * Holds the editor to plain lines of text: whatever is pasted, dropped or formatted comes in as
 * Markdown source, and goes out the same way.
 */
import {
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  CONTROLLED_TEXT_INSERTION_COMMAND,
  COPY_COMMAND,
  CUT_COMMAND,
  DRAGSTART_COMMAND,
  DROP_COMMAND,
  FORMAT_ELEMENT_COMMAND,
  FORMAT_TEXT_COMMAND,
  INDENT_CONTENT_COMMAND,
  INSERT_LINE_BREAK_COMMAND,
  INSERT_PARAGRAPH_COMMAND,
  INSERT_TAB_COMMAND,
  mergeRegister,
  OUTDENT_CONTENT_COMMAND,
  PASTE_COMMAND,
  SET_TEXT_FORMAT_COMMAND,
  type LexicalCommand,
  type LexicalEditor,
  type RangeSelection,
  type TextFormatType,
} from 'lexical'
import { $documentText, $insertLines, $pointOffset } from './lines.ts'

/** What stands on both sides of formatted text. */
const MARKS: Partial<Record<TextFormatType, string>> = {
  bold: '**',
  italic: '*',
  strikethrough: '~~',
  code: '`',
}

/** `lineEnding` is what copied lines end with. */
export function registerPlainText(editor: LexicalEditor, lineEnding: () => string): () => void {
  // A handler that returns true ends the command there; false hands it on to the handlers of lower
  // priority.
  const on = <Payload>(
    command: LexicalCommand<Payload>,
    $handle: (payload: Payload) => boolean,
  ): (() => void) => editor.registerCommand(command, $handle, COMMAND_PRIORITY_HIGH)
  // Claims a command and does nothing, so that no handler of lower priority can apply formatting
  // that Markdown source has no place for.
  const $ignore = () => true

  // Returns the selection only once its text is on the clipboard, so a cut never removes what was
  // not copied.
  function $copy(event: unknown): RangeSelection | undefined {
    const selection = $getSelection()
    if (!(event instanceof ClipboardEvent) || !event.clipboardData) return undefined
    // With nothing selected the clipboard keeps what it holds.
    if (!$isRangeSelection(selection) || selection.isCollapsed()) return undefined
    // Without this the browser would carry out its own copy and the data set below would be lost.
    event.preventDefault()
    // Line endings are exchanged after the slice, so the offsets need not allow for endings of two
    // characters.
    const text = $selectedText(selection).replaceAll('\n', lineEnding())
    event.clipboardData.setData('text/plain', text)
    return selection
  }

  return mergeRegister(
    on(COPY_COMMAND, (event) => {
      $copy(event)
      return true
    }),
    on(CUT_COMMAND, (event) => {
      const copied = $copy(event)
      // In an editor that is read-only, a cut does no more than a copy.
      if (editor.isEditable()) copied?.removeText()
      return true
    }),
    on(PASTE_COMMAND, (event) => {
      if (!(event instanceof ClipboardEvent) || !event.clipboardData) return false
      event.preventDefault()
      $insertLines(event.clipboardData.getData('text/plain'))
      return true
    }),
    on(CONTROLLED_TEXT_INSERTION_COMMAND, (input) => {
      const dropped = typeof input === 'string' ? undefined : input.dataTransfer
      const text = typeof input === 'string' ? input : (input.data ?? '')
      // Typing without a line break is left to the other handlers; dropped content and text of
      // several lines go in as source.
      if (!dropped && !text.includes('\n')) return false
      $insertLines(dropped?.getData('text/plain') ?? text)
      return true
    }),
    // The browser drags the selected text itself, and it arrives as an insertion.
    on(DRAGSTART_COMMAND, $ignore),
    on(DROP_COMMAND, (event) => {
      // A browser would open dropped files in place of the page. Dropped text keeps the default
      // action, which brings it in as an insertion.
      if (event.dataTransfer?.files.length) event.preventDefault()
      return true
    }),

    on(FORMAT_TEXT_COMMAND, (format) => {
      const selection = $getSelection()
      const mark = MARKS[format]
      // A format without a mark, such as underline, changes nothing but still counts as handled.
      if (mark !== undefined && $isRangeSelection(selection)) {
        // With `ab` selected, bold inserts `**ab**`; with a bare caret it inserts `****`.
        $insertLines(mark + $selectedText(selection) + mark)
      }
      return true
    }),
    on(SET_TEXT_FORMAT_COMMAND, $ignore),
    on(FORMAT_ELEMENT_COMMAND, $ignore),
    on(INDENT_CONTENT_COMMAND, $ignore),
    on(OUTDENT_CONTENT_COMMAND, $ignore),
    on(INSERT_TAB_COMMAND, () => {
      $insertLines('\t')
      return true
    }),
    on(INSERT_LINE_BREAK_COMMAND, () => editor.dispatchCommand(INSERT_PARAGRAPH_COMMAND)),
  )
}

function $selectedText({ anchor, focus }: RangeSelection): string {
  // In a selection made backwards the focus comes before the anchor: offsets 7 and 3 still give
  // the text from 3 to 7.
  const offsets = [$pointOffset(anchor), $pointOffset(focus)]
  return $documentText().slice(Math.min(...offsets), Math.max(...offsets))
}
