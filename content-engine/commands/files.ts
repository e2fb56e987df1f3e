/** Files and their versions. Bytes are stored once, under what they hold, whoever names them. */

import { digestOf } from '@zarvo/basics/node/digest'
import type { FileVersion } from '@zarvo/content-domain/resources'
import type { FileUpload } from '@zarvo/contracts/daemon/content/canvas'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { rewriteText } from '../documents/index.ts'
import { placeIn } from './places.ts'

export const fileCommands: CommandHandlers<'create-file' | 'replace-file'> = {
  'create-file'(transaction, { id, parentId, title, titleMentions, upload }) {
    transaction.create<'file'>({
      id,
      kind: 'file',
      ...placeIn(transaction, parentId, 'file'),
      ...storedTitle(title, titleMentions),
      currentVersion: addVersion(transaction, id, 1, upload),
    })
  },

  'replace-file'(transaction, { id, upload }) {
    const file = transaction.edit(id, 'file')
    file.currentVersion = addVersion(transaction, id, file.currentVersion.number + 1, upload)
    rewriteText(transaction.file, id, Buffer.from(upload.base64, 'base64'))
  },
}

/** `typed` marks one of the many versions that typing makes, which don't stay for long. */
export function addVersion(
  transaction: Transaction,
  itemId: string,
  number: number,
  { mediaType, base64 }: FileUpload,
  typed = false,
): FileVersion {
  const { database, services } = transaction.file
  const bytes = Buffer.from(base64, 'base64')
  const digest = digestOf(bytes)
  services.bytes.put(digest, bytes)
  const version: FileVersion = {
    id: transaction.derived('version', itemId, String(number)),
    number,
    mediaType,
    size: bytes.byteLength,
    createdAt: transaction.at,
  }
  database.run(
    `INSERT INTO versions (id, itemId, number, digest, mediaType, size, createdAt, typed)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    version.id,
    itemId,
    number,
    digest,
    mediaType,
    version.size,
    version.createdAt,
    Number(typed),
  )
  return version
}
