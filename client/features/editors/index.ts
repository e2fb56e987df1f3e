/** Editors of single files, for whoever holds them: a folder's tab, Notes & Files, or a canvas. */
export {
  type FileEditorServices,
  fileEditorsKey,
  type SourceDraft,
  type SourceFile,
} from './file-editors.ts'
export { default as FileEditor } from './FileEditor.vue'
export * from './anchors/index.ts'
export { default as MarkdownCard } from './markdown-card/MarkdownCard.vue'
export type { CardAnchor, CardRect } from './markdown-card/use-card-measuring.ts'
