/**
 * Notes as they are drawn, without an editor for each: a canvas shows hundreds of them. One editor
 * outside of the page loads them in turn, and what it drew is kept for as long as the note holds it.
 */
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { createDocumentEditor, type DocumentEditor } from '@zarvo/ui/document'

const drawn = new WeakMap<RichDocument, DocumentFragment>()
let editor: DocumentEditor | undefined
let root: HTMLElement | undefined

/** Nothing for a document that can't be read. */
export function stillNote(document: RichDocument): Node | undefined {
  let still = drawn.get(document)
  if (!still) {
    still = window.document.createDocumentFragment()
    try {
      root ??= window.document.createElement('div')
      editor ??= createDocumentEditor({ element: root, editable: false, onError: () => {} })
      editor.load({ body: '', bodyEditorState: document.editorState })
      still.append(...root.cloneNode(true).childNodes)
    } catch {
      return undefined
    }
    drawn.set(document, still)
  }
  return still.cloneNode(true)
}
