/** Editors of single files, for whoever holds them: a folder's tab, Notes & Files, or a canvas. */
import { defineAsyncComponent } from 'vue'

export {
  type FileEditorServices,
  fileEditorsKey,
  type FileViewer,
  type SourceDraft,
  type SourceFile,
} from './file-editors.ts'
export { default as FileEditor } from './FileEditor.vue'
export * from './anchors/index.ts'
export { default as MarkdownCard } from './markdown-card/MarkdownCard.vue'
/** It comes with a library for diagrams, so that those who show none can do without. */
export const MermaidCard = defineAsyncComponent(() => import('./mermaid-card/MermaidCard.vue'))
export type { CardAnchor, CardRect } from './markdown-card/use-card-measuring.ts'
