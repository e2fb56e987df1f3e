/** A rich text as it is stored: the editor's own state, as JSON text, in a versioned record. */
export interface RichDocument {
  version: 1
  editorState: string
}
