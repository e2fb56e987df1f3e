/** Reading single items, and the files that some of them are. */

import type { FileVersion } from '@zarvo/content-domain/resources'
import { CONTENT_FILE_ELSEWHERE } from '@zarvo/contracts/daemon/content/identity'
import { ContentRefusal, invalid } from '../refusal.ts'
import { findItem, findNode } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import { goneSince, mayRead, type Queries, readable } from './reading.ts'

/**
 * Reads one item, tells what a reference leads to, and lists or hands out the versions of a file.
 * All but `resolve` put the reference through `readable` first; `resolve` answers with a status
 * instead, so a caller can tell a missing item from a hidden or deleted one.
 */
export const itemQueries: Queries<'read' | 'resolve' | 'versions' | 'download'> = {
  read(reading, { reference }) {
    const item = readable(reading, reference)
    const deletedAt = goneSince(reading, item)
    return deletedAt === undefined ? item : { ...item, deletedAt }
  },

  resolve(reading, { reference }) {
    const { database, storeId } = reading.file
    const found = findNode(database, storeId, reference.resourceId)
    if (!found) return { status: 'unavailable' }
    // Access is tested before deletion, so a viewer without access hears 'hidden' for a deleted
    // item too.
    if (!mayRead(reading, found.node)) return { status: 'hidden' }
    const isGone = goneSince(reading, found.node) !== undefined
    const resource = isGone ? undefined : findItem(database, storeId, reference.resourceId)
    return resource ? { status: 'readable', resource } : { status: 'deleted' }
  },

  versions(reading, { reference }) {
    readable(reading, reference)
    return reading.file.database.all<FileVersion>(
      `SELECT id, number, mediaType, size, createdAt FROM versions
        WHERE itemId = ? ORDER BY number DESC`,
      reference.resourceId,
    )
  },

  download(reading, { reference }) {
    readable(reading, reference)
    // The version must belong to the item that was just checked; an id alone could name a version
    // of some other item.
    const version = reading.file.database.get<FileVersion>(
      `SELECT id, number, mediaType, size, createdAt FROM versions
        WHERE id = ? AND itemId = ?`,
      reference.versionId,
      reference.resourceId,
    )
    if (!version) throw invalid('This file version isn’t here any more.')
    // A version can be listed while its bytes are not to be had here, which is refused as 'busy'
    // and not as invalid.
    const bytes = versionBytes(reading.file, version.id)
    if (!bytes) throw new ContentRefusal('busy', CONTENT_FILE_ELSEWHERE)
    return { version, base64: Buffer.from(bytes).toString('base64') }
  },
}
