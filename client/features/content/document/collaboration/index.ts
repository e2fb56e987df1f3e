/**
 * Items that several views, windows and devices write in at once: the documents of notes, folders and
 * Desks, and the texts of files.
 */
export {
  type CollaborationState,
  type SharedItem,
  useDocumentCollaboration,
} from './use-document-collaboration.ts'
