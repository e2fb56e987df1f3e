/** Files and their versions. Bytes are stored once, under what they hold, whoever names them. */

import { digestOf } from '@zarvo/basics/node/digest'
import { MINUTE } from '@zarvo/basics/time'
import type { FileResource, FileVersion } from '@zarvo/content-domain/resources'
import type { SyncUpload } from '@zarvo/contracts/cloud/sync'
import type { FileUpload } from '@zarvo/contracts/daemon/content/canvas'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { rewriteText } from '../documents/index.ts'
import { dropTyped, keepTyped } from '../store/versions.ts'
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
    const text = rewriteText(transaction.documents, id, () => bytesOf(transaction, upload))
    if (text !== undefined) keepText(transaction, file, Buffer.from(text))
  },
}

/** An operation from another copy of the store names the bytes, which have come before it. */
type Upload = FileUpload | SyncUpload

function addVersion(
  transaction: Transaction,
  itemId: string,
  number: number,
  upload: Upload,
): FileVersion {
  if ('digest' in upload) return writeVersion(transaction, itemId, number, upload)
  const { mediaType } = upload
  const bytes = Buffer.from(upload.base64, 'base64')
  const digest = digestOf(bytes)
  transaction.file.services.bytes.put(digest, bytes)
  return writeVersion(transaction, itemId, number, { mediaType, size: bytes.byteLength, digest })
}

function bytesOf({ file }: Transaction, upload: Upload): Uint8Array | undefined {
  return 'digest' in upload
    ? file.services.bytes.get(upload.digest)
    : Buffer.from(upload.base64, 'base64')
}

/** Gives a file the text of its shared document, unless its last version already says the same. */
export function keepText(transaction: Transaction, file: FileResource, text: Uint8Array): void {
  const last = transaction.file.database.get<{ digest: string }>(
    'SELECT digest FROM versions WHERE id = ?',
    file.currentVersion.id,
  )
  if (last?.digest === digestOf(text)) return
  file.currentVersion = addTypedVersion(transaction, file.id, file.currentVersion, text)
}

/**
 * Typing saves with every pause: its version takes the place of the last one of the same minutes, or
 * a file's history would be all pauses.
 */
function addTypedVersion(
  transaction: Transaction,
  itemId: string,
  last: FileVersion,
  bytes: Uint8Array,
): FileVersion {
  const { file, at } = transaction
  const { mediaType } = last
  const replaces = minutesOf(last.createdAt) === minutesOf(at) && dropTyped(file, last.id)
  const number = replaces ? last.number : last.number + 1
  const written = { mediaType, size: bytes.byteLength, digest: digestOf(bytes) }
  const version = writeVersion(transaction, itemId, number, written)
  keepTyped(file, version.id, bytes)
  return version
}

const TYPED_TOGETHER = 10 * MINUTE

function minutesOf(time: string): number {
  return Math.floor(Date.parse(time) / TYPED_TOGETHER)
}

/**
 * Copies of a store may count the versions of a file differently until they meet, so the number says
 * nothing here; an operation may bring several.
 */
function newVersionId(transaction: Transaction, itemId: string): string {
  for (let nth = 1; ; nth += 1) {
    const id = transaction.derived('version', itemId, String(nth))
    const taken = transaction.file.database.get('SELECT 1 FROM versions WHERE id = ?', id)
    if (!taken) return id
  }
}

function writeVersion(
  transaction: Transaction,
  itemId: string,
  number: number,
  { mediaType, size, digest }: SyncUpload,
): FileVersion {
  const version: FileVersion = {
    id: newVersionId(transaction, itemId),
    number,
    mediaType,
    size,
    createdAt: transaction.at,
  }
  transaction.file.database.run(
    `INSERT INTO versions (id, itemId, number, digest, mediaType, size, createdAt)
      VALUES (?, ?, ?, ?, ?, ?, ?)`,
    version.id,
    itemId,
    number,
    digest,
    mediaType,
    size,
    version.createdAt,
  )
  return version
}
