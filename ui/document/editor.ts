/** The rich text editor of documents: what they are made of, and everything that happens while typing. */
import { DOCUMENT_NODES, DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { ClipboardDOMImportExtension } from '@lexical/clipboard'
import { $isCodeNode, CodeExtension } from '@lexical/code'
import {
  $defaultShouldInsertAfter,
  buildEditorFromExtensions,
  ClickAfterLastBlockExtension,
} from '@lexical/extension'
import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { DOMImportExtension } from '@lexical/html'
import { LinkExtension } from '@lexical/link'
import { CheckListExtension, WordListImportExtension } from '@lexical/list'
import { $convertFromMarkdownString, registerMarkdownShortcuts } from '@lexical/markdown'
import { HeadingAnnounceExtension, RichTextExtension } from '@lexical/rich-text'
import { TableExtension } from '@lexical/table'
import {
  $createParagraphNode,
  $getRoot,
  CLEAR_HISTORY_COMMAND,
  configExtension,
  type LexicalEditor,
  type SerializedEditorState,
} from 'lexical'
import type { FileIconSource, MentionKindSource } from '../mention/index.ts'
import { registerCodeKeys } from './code-keys.ts'
import { type DocumentCollaboration, shareDocument } from './collaboration.ts'
import { EDITOR_NAME, UNDO_PAUSE } from './common.ts'
import { type ComposerContent, contentOf } from './content.ts'
import { mergeDocumentChildren } from './keep-blocks.ts'
import { isAllowedLinkUrl } from './links.ts'
import { registerListIndent } from './list-indent.ts'
import { documentLook } from './look.ts'
import { decorateMentions } from './mention-marks.ts'
import { registerDocumentPaste } from './paste.ts'
import { keepOwnLines } from './own-lines.ts'
import { partListsAtTables } from './pasted-lists.ts'
import { registerTableTools } from './tables.ts'
import { registerTaskRoles } from './task-roles.ts'
import { registerTypingAids } from './typing.ts'

export interface DocumentEditorOptions {
  element: HTMLElement
  /**
   * Only the state to start with: it is read once, while the editor is built.
   */
  editable: boolean
  /** Edits a document together with others. It cannot be changed later. */
  collaboration?: DocumentCollaboration
  fileIcons?: FileIconSource
  mentionKinds?: Partial<MentionKindSource>
  /** Turns pasted Markdown and table cells into what they mean. */
  pasteMarkdown?: boolean
  /**
   * Called after each committed update that touched a node, except loads. Changes by others in a
   * shared document count too.
   */
  onChange?: (content: Required<ComposerContent>) => void
  /**
   * Hears of an error before it is thrown on, so handling it here does not swallow it.
   */
  onError: (error: Error) => void
}

export interface DocumentEditor {
  editor: LexicalEditor
  collaborative: boolean
  /**
   * Shows a content; that is no change, and cannot be undone. `keep` leaves the blocks alone that are
   * the same in both. A shared document is never loaded.
   */
  load: (content: ComposerContent, options?: { keep?: boolean }) => void
  getContent: () => Required<ComposerContent>
  destroy: () => void
}

/** Marks updates that show what was saved. */
const LOAD_TAG = 'zarvo-document-load'

export function createDocumentEditor(options: DocumentEditorOptions): DocumentEditor {
  const { element, collaboration, onChange } = options
  // Made here and not inside registerHistory, because `load` has to set its `current` entry by
  // hand.
  const history = createEmptyHistoryState()
  const editor = buildEditorFromExtensions({
    name: 'zarvo-document',
    namespace: EDITOR_NAME,
    nodes: DOCUMENT_NODES,
    theme: documentLook,
    editable: options.editable,
    $initialEditorState: null,
    onError(error) {
      options.onError(error)
      throw error
    },
    dependencies: [
      RichTextExtension,
      // It speaks English only.
      configExtension(HeadingAnnounceExtension, { disabled: true }),
      CheckListExtension,
      configExtension(LinkExtension, { validateUrl: isAllowedLinkUrl }),
      CodeExtension,
      configExtension(TableExtension, { hasCellMerge: false }),
      configExtension(ClickAfterLastBlockExtension, {
        // Adds code blocks to the blocks after which a click below the last one starts a new
        // paragraph; otherwise a document ending in code would offer no such way out of it.
        $shouldInsertAfter: (block) => $defaultShouldInsertAfter(block) || $isCodeNode(block),
      }),
      ClipboardDOMImportExtension,
      configExtension(DOMImportExtension, { preprocess: [keepOwnLines, partListsAtTables] }),
      WordListImportExtension,
    ],
  })
  editor.setRootElement(element)

  // What is registered first acts first on the same keystroke.
  const endings = [
    ...(collaboration ? [shareDocument(editor, element, collaboration)] : []),
    decorateMentions(editor, options.fileIcons, options.mentionKinds),
    registerTaskRoles(editor),
    registerListIndent(editor),
    registerCodeKeys(editor),
    registerTableTools(editor),
    registerTypingAids(editor),
    ...(collaboration ? [] : [registerHistory(editor, history, UNDO_PAUSE)]),
    registerMarkdownShortcuts(editor, DOCUMENT_TRANSFORMERS),
    ...(options.pasteMarkdown ? [registerDocumentPaste(editor, DOCUMENT_TRANSFORMERS)] : []),
    editor.registerUpdateListener(({ editorState, dirtyElements, dirtyLeaves, tags }) => {
      // Moving the caret gives 0 + 0 dirty nodes and is no edit; typing a letter dirties at least
      // its text node and is one. The tag has to be checked as well, since a load dirties nodes
      // just as typing does.
      const isEdit = !tags.has(LOAD_TAG) && dirtyElements.size + dirtyLeaves.size > 0
      if (isEdit) onChange?.(contentOf(editorState))
    }),
  ]

  // `bodyEditorState` wins whenever it is given, and `body` is read only without it. `keep`
  // therefore has no effect on a load from Markdown.
  function load({ body, bodyEditorState }: ComposerContent, { keep = false } = {}): void {
    if (collaboration) return
    // Discrete, so that the update is committed before the history below takes the editor's state;
    // batched, it would leave the former content there as the state to undo to.
    const update = { discrete: true, tag: LOAD_TAG } as const
    if (bodyEditorState === undefined) editor.update(() => $showMarkdown(body), update)
    else if (keep) editor.update(() => $showKeeping(editor, bodyEditorState), update)
    else editor.setEditorState(editor.parseEditorState(bodyEditorState), { tag: LOAD_TAG })
    // The first change after this is undone to what was loaded, and nothing reaches back further.
    editor.dispatchCommand(CLEAR_HISTORY_COMMAND, undefined)
    // Has to follow the clearing, which also empties `current`. With no current entry the first
    // change would have nothing to push on the undo stack, and could not be undone. After loading
    // 'a' and typing 'b', one undo shows 'a' and a second does nothing.
    history.current = { editor, editorState: editor.getEditorState() }
  }

  return {
    editor,
    collaborative: collaboration !== undefined,
    load,
    // Reads the last committed state, so an update still waiting in its batch is not in it yet.
    getContent: () => contentOf(editor.getEditorState()),
    destroy() {
      // Undone in reverse, so whatever was registered first, such as the sharing, ends last, and
      // all of it while the editor still exists.
      for (const end of endings.toReversed()) end()
      editor.dispose()
    },
  }
}

/**
 * Replaces everything in the root; must run inside an update.
 */
function $showMarkdown(markdown: string): void {
  $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS)
  // Empty Markdown may leave no block at all, and the caret needs one to stand in.
  if ($getRoot().isEmpty()) $getRoot().append($createParagraphNode())
}

/**
 * Merges the wanted state into the present one, also inside an update. Only the root's children
 * are taken over, not properties of the root itself.
 */
function $showKeeping(editor: LexicalEditor, bodyEditorState: string): void {
  const next: SerializedEditorState = JSON.parse(bodyEditorState)
  // The merge pairs nodes, `current` and `next` by position, so this has to describe the children
  // that the root has now. It does not look for moved blocks: going from 'one', 'two' to 'zero',
  // 'one', 'two' rewrites the text of both paragraphs and appends a third.
  const current = editor.getEditorState().toJSON()
  mergeDocumentChildren($getRoot(), current.root.children, next.root.children)
}
