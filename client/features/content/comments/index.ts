/** Comments on shared content: where they stand in a page, and the state that pages share with their panel. */
export { useCommentsStore } from './comments-store.ts'
export { type CommentsPanel, commentsPanelKey } from './panel.ts'
export { useDocumentComments } from './use-document-comments.ts'
export { useResourceComments } from './use-resource-comments.ts'
