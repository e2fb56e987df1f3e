/** A rich text as it is stored: the editor's serialized state in a versioned record. */
export interface RichDocument {
  version: 1
  editorState: string
}
