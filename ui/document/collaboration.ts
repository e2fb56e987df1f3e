/** A document that several editors share: each has its own undo, and sees where the others are. */
import { bindPageEditor, type PageBinding } from '@zarvo/content-domain/page-binding'
import {
  initLocalState,
  type ProviderAwareness,
  setLocalStateFocus,
  syncCursorPositions,
} from '@lexical/yjs'
import {
  BLUR_COMMAND,
  COMMAND_PRIORITY_EDITOR,
  FOCUS_COMMAND,
  type LexicalEditor,
  mergeRegister,
} from 'lexical'
import { Awareness } from 'y-protocols/awareness'
import { applyUpdate, type Doc } from 'yjs'
import { followMovedText } from './follow-caret.ts'
import { createSharedUndo } from './shared-undo.ts'

export interface DocumentPresence {
  awareness: Awareness
  /** What others read at this editor's cursor. */
  name: string
  color: string
}

export interface DocumentCollaboration {
  doc: Doc
  /** The saved document as one update, applied once the editor follows the shared document. */
  initial: Uint8Array
  presence?: DocumentPresence
}

/** The origin of `initial`: by it the document's owner knows that the editor shows the document. */
const LOAD_ORIGIN = 'load'

/** Ties an editor to its shared document and fills it. The document and the presence stay the caller's. */
export function shareDocument(
  editor: LexicalEditor,
  element: HTMLElement,
  { doc, initial, presence }: DocumentCollaboration,
): () => void {
  // The framework keeps the caret's place in a presence, and so the caret stays there while others
  // write around it. Where nobody is told of it, this window has a presence of its own.
  const awareness = presence?.awareness ?? new Awareness(doc)
  // Undo hears of every change before the binding writes it into the shared document.
  const undo = createSharedUndo(editor)
  // What the framework expects of a state is what it writes into it itself.
  const bound = bindPageEditor(editor, doc, awareness as object as ProviderAwareness)
  if (!presence) initLocalState(bound.provider, '', '', false, {})
  const leave = presence
    ? showRemoteCursors(editor, element, bound, presence)
    : () => awareness.destroy()
  applyUpdate(doc, initial, LOAD_ORIGIN)
  undo.follow(bound)
  return mergeRegister(bound.unbind, leave, undo.close, followMovedText(editor))
}

/** Draws the others' cursors over the document, and tells them whether somebody is in this one. */
function showRemoteCursors(
  editor: LexicalEditor,
  element: HTMLElement,
  { binding, provider }: PageBinding,
  { name, color }: DocumentPresence,
): () => void {
  const container = document.createElement('div')
  container.className = 'zarvo-document-cursors'
  element.after(container)
  binding.cursorsContainer = container

  const setFocusing = (focusing: boolean) => () => {
    setLocalStateFocus(provider, name, color, focusing, {})
    return false
  }
  initLocalState(provider, name, color, element.ownerDocument.activeElement === element, {})

  // Lines wrap anew when the document's width changes, and the cursors have to follow them.
  const resizes = new ResizeObserver(() => syncCursorPositions(binding, provider))
  resizes.observe(element)

  return mergeRegister(
    editor.registerCommand(FOCUS_COMMAND, setFocusing(true), COMMAND_PRIORITY_EDITOR),
    editor.registerCommand(BLUR_COMMAND, setFocusing(false), COMMAND_PRIORITY_EDITOR),
    () => {
      resizes.disconnect()
      binding.cursorsContainer = null
      container.remove()
    },
  )
}
