/** Writing together: single changes of the shared document of a note, an Overview or a text file. */

import { upload as checkUpload } from '@zarvo/contracts/daemon/content/canvas'
import type { CommandHandlers } from '../apply/transaction.ts'
import { RICH_KINDS, updateRichDocument, updateText } from '../documents/index.ts'
import { checked } from '../refusal.ts'
import { keepText } from './files.ts'
import { keepDocument } from './notes.ts'

export const documentCommands: CommandHandlers<'update-document'> = {
  'update-document'(transaction, { id, update }) {
    // A file is admitted beside the rich kinds, and the two part ways below.
    const item = transaction.editText(id, ...RICH_KINDS, 'file')
    const change = Buffer.from(update, 'base64')
    if (item.kind === 'file') {
      // The result is the whole text after the change, as a version holds a full file.
      const text = Buffer.from(updateText(transaction.documents, item, change))
      const { mediaType } = item.currentVersion
      // The check needs the merged text, because a change alone doesn't show what the file
      // becomes.
      checked(() => checkUpload({ mediaType, base64: text.toString('base64') }))
      keepText(transaction, item, text)
      return
    }
    const document = updateRichDocument(transaction.documents, item, change)
    // Without a resulting document there is nothing to store.
    if (!document) return
    // A work keeps its document as its overview.
    if (item.kind === 'work') item.overview = document
    else keepDocument(item, document)
  },
}
