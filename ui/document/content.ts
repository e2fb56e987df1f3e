/** A rich document as its editor gives and takes it. */
import { DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { $convertToMarkdownString } from '@lexical/markdown'
import { $getRoot, $isParagraphNode, type EditorState } from 'lexical'

export interface ComposerContent {
  /** The document as Markdown; empty for an empty document. */
  body: string
  /** The editor's own state as JSON text. Where it is present it is the document. */
  bodyEditorState?: string
}

/**
 * What a state holds. Writing out a long document takes a moment, so each text is written when it is
 * first read: who only keeps the record while somebody types pays nothing for it.
 */
export function contentOf(state: EditorState): Required<ComposerContent> {
  let body: string | undefined
  let bodyEditorState: string | undefined
  return {
    get body() {
      return (body ??= state.read(() => $convertToMarkdownString(DOCUMENT_TRANSFORMERS)))
    },
    get bodyEditorState() {
      return (bodyEditorState ??= JSON.stringify(state))
    },
  }
}

/** Whether nothing is written in a document, as its Markdown would tell, without writing that. */
export function isBlank(state: EditorState): boolean {
  return state.read(() => {
    let block = $getRoot().getFirstChild()
    while ($isParagraphNode(block) && block.getTextContent().trim() === '') {
      block = block.getNextSibling()
    }
    return block === null
  })
}
