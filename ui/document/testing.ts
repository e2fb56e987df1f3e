/** Editors for tests, and their documents as Markdown. */
import { DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { $convertFromMarkdownString } from '@lexical/markdown'
import { onTestFinished } from 'vitest'
import { createDocumentEditor, type DocumentEditor, type DocumentEditorOptions } from './editor.ts'

/** Without a text the editor shows what its options give it. */
export function openDocument(
  markdown?: string,
  options: Partial<DocumentEditorOptions> = {},
): DocumentEditor {
  const element = document.createElement('div')
  document.body.append(element)
  const handle = createDocumentEditor({
    element,
    editable: true,
    onError(error) {
      throw error
    },
    ...options,
  })
  if (markdown !== undefined) {
    const write = () => $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS)
    handle.editor.update(write, { discrete: true })
  }
  onTestFinished(() => {
    handle.destroy()
    element.remove()
  })
  return handle
}
