/** How the shared documents of items are told apart by what they hold. */

/** The text of a file. */
export const SHARED_TEXT_FORMAT = 'text-1'
/** A rich document. */
export const SHARED_PAGE_FORMAT = 'page-1'

export type SharedDocumentFormat = typeof SHARED_TEXT_FORMAT | typeof SHARED_PAGE_FORMAT
