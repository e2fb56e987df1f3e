export type { DocumentCollaboration, DocumentPresence } from './collaboration.ts'
export type { ComposerContent } from './content.ts'
export type { Dictation } from './dictation.ts'
export { default as DocumentComposer } from './DocumentComposer.vue'
export { createDocumentEditor, type DocumentEditor, type DocumentEditorOptions } from './editor.ts'
export { isAllowedLinkUrl, mentionAtClick, type MentionClick } from './links.ts'
export { decorateMentions } from './mention-marks.ts'
export { documentMessages } from './messages.ts'
export { default as ResourceComposer } from './ResourceComposer.vue'
export { createTitleEditor, type TitleEditor, type TitleValue } from './title-editor.ts'
export { default as TitleComposer } from './TitleComposer.vue'
export {
  type ConfirmMention,
  type MentionMenuOwner,
  type MentionMenuState,
  useMentionMenu,
} from './use-mention-menu.ts'
export {
  type MentionSearch,
  type MentionSearchAnswer,
  type MentionSearchSettings,
  useMentionSearch,
} from './use-mention-search.ts'
