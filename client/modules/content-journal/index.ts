/**
 * What the window keeps on this device until the local service has it: operations on their way,
 * unsaved drafts, the last selection, and document updates that were not confirmed.
 */
export {
  type ContentJournal,
  contentDraftsFormat,
  IndexedContentJournal,
  pageJournal,
} from './journal.ts'
export { DiskFull } from '../recovery-storage/index.ts'
export { contentOperationKey, ContentOutbox } from './outbox.ts'
