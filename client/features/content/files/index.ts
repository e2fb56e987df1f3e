export { type ContentFileActions, contentFileActions } from './file-actions.ts'
export { type ContentFilePreview, contentFilePreview } from './file-preview.ts'
export type { Picture } from './pictures.ts'
