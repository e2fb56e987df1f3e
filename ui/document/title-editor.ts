/** The editor of titles: one line of plain text in which people and content can be mentioned. */
import { $createMentionNode, $isMentionNode, MentionNode } from '@zarvo/content-domain/mention-node'
import { isLowSurrogate } from '@zarvo/content-domain/shared-text'
import { isTitleMentionHref, placeTitleMentions } from '@zarvo/contracts/daemon'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { registerRichText } from '@lexical/rich-text'
import { $trimTextContentFromAnchor } from '@lexical/selection'
import {
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  $getSelection,
  $isElementNode,
  $isLineBreakNode,
  $isRangeSelection,
  $isTextNode,
  COMMAND_PRIORITY_HIGH,
  createEditor,
  FORMAT_TEXT_COMMAND,
  HISTORY_MERGE_TAG,
  INSERT_LINE_BREAK_COMMAND,
  INSERT_PARAGRAPH_COMMAND,
  KEY_ENTER_COMMAND,
  type LexicalEditor,
  mergeRegister,
  PASTE_COMMAND,
  type PasteCommandType,
  SKIP_DOM_SELECTION_TAG,
  RootNode,
} from 'lexical'
import type { FileIconSource, MentionKindSource } from '../mention/index.ts'
import { EDITOR_NAME, pastedData, UNDO_PAUSE } from './common.ts'
import { decorateMentions } from './mention-marks.ts'
import { registerMentionCaret } from './typing.ts'

/**
 * Makes a Lexical editor for one line of text and exchanges its content as a plain string with a
 * list of mentions and their start offsets. load builds the line from such a value, read gives it
 * back from the committed state, and an update listener hands edits to onChange. Commands for
 * breaks and formats are refused and pasted text is flattened, while a transform on the root joins
 * lines that come in another way and cuts the text to its length. destroy takes the listeners off
 * and lets go of the element.
 */
export interface TitleValue {
  title: string
  titleMentions: TitleMention[]
}

export interface TitleEditorOptions {
  element?: HTMLElement
  editable: boolean
  /** The most characters that a title holds. */
  maxLength: number
  fileIcons?: FileIconSource
  mentionKinds?: Partial<MentionKindSource>
  /**
   * Called after an edit with the new value, but not for load or a mere move of the caret.
   */
  onChange: (value: TitleValue) => void
  onSubmit: () => void
  onError: (error: Error) => void
}

export interface TitleEditor {
  editor: LexicalEditor
  /** Shows a title. That is no change. */
  load: (value: TitleValue) => void
  read: () => TitleValue
  destroy: () => void
}

/** Marks updates that show what was given. */
const LOAD_TAG = 'zarvo-title-load'

export function createTitleEditor(options: TitleEditorOptions): TitleEditor {
  const { element, maxLength, onChange, onSubmit } = options
  const editor = createEditor({
    namespace: EDITOR_NAME,
    nodes: [MentionNode],
    theme: { paragraph: 'title-composer-paragraph' },
    editable: options.editable,
    onError(error) {
      options.onError(error)
      throw error
    },
  })
  if (element) editor.setRootElement(element)

  // True marks a command as handled, so handlers of lower priority, those of the rich text among
  // them, do not carry it out.
  const refuse = () => true
  const read = () => editor.getEditorState().read(readTitle)
  const stop = mergeRegister(
    decorateMentions(editor, options.fileIcons, options.mentionKinds),
    registerRichText(editor),
    registerHistory(editor, createEmptyHistoryState(), UNDO_PAUSE),
    registerMentionCaret(editor),
    editor.registerCommand(
      KEY_ENTER_COMMAND,
      (event) => {
        // During composition Enter belongs to the input method, which uses it to confirm a word,
        // and must not submit the title.
        if (event?.isComposing) return false
        event?.preventDefault()
        onSubmit()
        return true
      },
      COMMAND_PRIORITY_HIGH,
    ),
    editor.registerCommand(INSERT_PARAGRAPH_COMMAND, refuse, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(INSERT_LINE_BREAK_COMMAND, refuse, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(FORMAT_TEXT_COMMAND, refuse, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(PASTE_COMMAND, $pasteLine, COMMAND_PRIORITY_HIGH),
    editor.registerNodeTransform(RootNode, () => {
      $joinLines()
      if (!editor.isComposing()) $cutToLength(editor, maxLength)
    }),
    editor.registerUpdateListener(({ dirtyElements, dirtyLeaves, tags }) => {
      // An update that only moves the caret leaves no node dirty and is no edit.
      const isEdit = !tags.has(LOAD_TAG) && dirtyElements.size + dirtyLeaves.size > 0
      if (isEdit) onChange(read())
    }),
  )

  return {
    editor,
    load(value) {
      const hasFocus = editor.getRootElement()?.contains(document.activeElement)
      // A new name that comes from elsewhere must not take the focus from where the person types.
      const quiet = hasFocus ? [] : [SKIP_DOM_SELECTION_TAG]
      // The merge tag keeps the load from becoming an undo step of its own.
      const tag = [LOAD_TAG, HISTORY_MERGE_TAG, ...quiet]
      editor.update(() => loadTitle(value), { discrete: true, tag })
    },
    read,
    destroy() {
      stop()
      editor.setRootElement(null)
    },
  }
}

function loadTitle({ title, titleMentions }: TitleValue): void {
  const line = $createParagraphNode()
  let end = 0
  // Needs the places in ascending order and without overlap, as "end" moves past each label. For
  // "Ask Plan now" with "Plan" at 4 it adds "Ask ", then the mention, and after the loop " now"
  // from 8 on.
  for (const { start, label, href, kind } of placeTitleMentions(title, titleMentions)) {
    if (start > end) line.append($createTextNode(title.slice(end, start)))
    line.append($createMentionNode({ href, label, kind }))
    end = start + label.length
  }
  if (end < title.length) line.append($createTextNode(title.slice(end)))
  // An empty title still gets its paragraph, so the caret has a line to stand in.
  $getRoot().clear().append(line)
}

/** Mentions of what a title cannot name, such as files, stay as their words. */
function readTitle(): TitleValue {
  let title = ''
  const titleMentions: TitleMention[] = []
  for (const node of $getRoot().getAllTextNodes()) {
    const label = node.getTextContent()
    const { href, kind } = $isMentionNode(node) ? node.reference : {}
    if (isTitleMentionHref(href) && label.trim() !== '') {
      // The start is the length of the title so far, so this has to come before the label is
      // added: after "Ask " it is 4.
      titleMentions.push({ start: title.length, label, href, ...(kind && { kind }) })
    }
    title += label
  }
  return { title, titleMentions }
}

function $pasteLine(event: PasteCommandType): boolean {
  event.preventDefault()
  const text = pastedData(event)?.getData('text/plain')
  const selection = $getSelection()
  // Takes a break together with the blanks around it as one space: "one \r\n\n two" becomes "one
  // two". The lookbehind lets a match begin only at the start of a run of blanks; blanks without a
  // break stay as they are.
  if (text && selection) selection.insertRawText(text.replace(/(?<!\s)\s*[\r\n]\s*/g, ' '))
  return true
}

/** What is dropped into a title may have several lines. */
function $joinLines(): void {
  const [first, ...others] = $getRoot().getChildren()
  if (!$isElementNode(first)) return
  for (const line of others) {
    // The children move to the first line before their own line is removed, or they would go with
    // it.
    if ($isElementNode(line)) first.append($createTextNode(' '), ...line.getChildren())
    line.remove()
  }
  // Comes after the joining, so that breaks from the other lines are replaced too.
  for (const child of first.getChildren()) {
    if ($isLineBreakNode(child)) child.replace($createTextNode(' '))
  }
}

/** Takes the excess away right before the caret, where it has just been written. */
function $cutToLength(editor: LexicalEditor, maxLength: number): void {
  const selection = $getSelection()
  const excess = $getRoot().getTextContentSize() - maxLength
  // Without a collapsed caret there is no place to cut at, and a title that is too long stays
  // whole.
  if (excess <= 0 || !$isRangeSelection(selection) || !selection.isCollapsed()) return
  const { anchor } = selection
  const node = anchor.getNode()
  // Looks at the character where the cut would begin. For nine digits and an emoji with a maximum
  // of ten, the excess is 1 and the caret is at 11; position 10 holds the emoji's second half, so
  // two are taken.
  const cut = $isTextNode(node) ? node.getTextContent().charCodeAt(anchor.offset - excess) : 0
  // Half of an emoji is none.
  $trimTextContentFromAnchor(editor, anchor, isLowSurrogate(cut) ? excess + 1 : excess)
}
