/** Writing together: single changes of the shared document of a note, an Overview or a text file. */

import { upload as checkUpload } from '@zarvo/contracts/daemon/content/canvas'
import type { CommandHandlers } from '../apply/transaction.ts'
import { RICH_KINDS, updateRichDocument, updateText } from '../documents/index.ts'
import { checked } from '../refusal.ts'
import { addVersion } from './files.ts'

export const documentCommands: CommandHandlers<'update-document'> = {
  'update-document'(transaction, { id, update }) {
    const item = transaction.editText(id, ...RICH_KINDS, 'file')
    const change = Buffer.from(update, 'base64')
    if (item.kind === 'file') {
      const text = updateText(transaction.file, item, change)
      if (text === undefined) return
      const { mediaType, number } = item.currentVersion
      const upload = { mediaType, base64: Buffer.from(text).toString('base64') }
      checked(() => checkUpload(upload))
      item.currentVersion = addVersion(transaction, id, number + 1, upload, true)
      return
    }
    const document = updateRichDocument(transaction.file, item, change)
    if (!document) return
    if (item.kind === 'work') item.overview = document
    else item.document = document
  },
}
