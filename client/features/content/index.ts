/**
 * Content for other features: the window's store of it, the navigation that reads and writes it, and
 * the services that stand on them.
 */
export { followComments } from './comments/follow-comments.ts'
export { useCommentsStore } from './comments/comments-store.ts'
export { type CommentsPanel, commentsPanelKey } from './comments/panel.ts'
export { type EventTarget, useEventNotesStore } from './event-notes/event-notes-store.ts'
export { type ContentExtensions, contentExtensionsKey } from './extensions.ts'
export * from './files/index.ts'
export { type ActiveView, lookOf, useContentFocus } from './focus.ts'
export * from './icons/index.ts'
export * from './mentions/index.ts'
export { contentMessages } from './messages/index.ts'
export {
  ContentMoveConfirm,
  ContentMoveDialog,
  ContentPaste,
  useContentClipboardStore,
} from './moves/index.ts'
export * from './navigation/index.ts'
export { CONTENT_RESOURCE_DRAG } from './resource-drag.ts'
export * from './queries/index.ts'
export { ContentSaveStatus } from './save-status/index.ts'
export { newViewId, savedViewsKey, useSavedViews } from './saved-views.ts'
export { type SearchAnswer, type SearchResult, useContentSearch } from './search/index.ts'
export { type ContentStore, useContentStore } from './store/index.ts'
export * from './tree/index.ts'
export * from './uploads/index.ts'
export { contentUsage } from './usage/index.ts'
export { useDeskFolders } from './use-desk-folders.ts'
export { useInlineTitle, useTitleFocus } from './document/use-inline-title.ts'
export { type PageToSave, useWebLinkSavesStore, WebLinkDialog } from './web-links/index.ts'
export { ContentPanel, FirstDesk } from './panel/index.ts'
export * from './work-content/index.ts'
export * from './workspace/index.ts'
