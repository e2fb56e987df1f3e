/** The rows behind every search: an item's title and whatever text it holds. */

import type { ContentResource } from '@zarvo/content-domain/resources'
import { decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import type { StoreFile } from '../store/file.ts'
import { findItem, findItems } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import type { Derivation } from './index.ts'
import { searchableText, type SearchLookups } from './searchable-text.ts'
import { forgetText, forgetTexts, indexText } from './text-index.ts'

/** Bytes of the largest file that searches look into. */
const LARGEST_TEXT = 1024 * 1024

export const searchRows: Derivation = {
  write(file, item, position) {
    indexText(file.database, position, item.title, searchableText(item, lookupsIn(file)))
    // The records did not change themselves, so nothing else would index them again when a field
    // or an option gets another name.
    if (item.kind === 'ruzavure') rewriteRecords(file, item)
  },
  erase: ({ database }, position) => forgetText(database, position),
  clear: ({ database }) => forgetTexts(database),
}

/** Which values of a record read as text, and the names of its options, only its Ruzavure knows. */
export function rewriteRecords(
  file: StoreFile,
  ruzavure: Pick<ContentResource, 'id' | 'workId'>,
): void {
  const { database, storeId } = file
  const lookups = lookupsIn(file)
  const inBase = `WHERE workId = ? AND kind = 'page'`
  // Read to the end before the loop, so that no query over the items is still open while their
  // texts are written.
  const records = [...findItems(database, storeId, inBase, ruzavure.workId)]
  for (const { item, position } of records) {
    const carries = item.kind === 'page' && item.ruzavures?.includes(ruzavure.id)
    if (carries) indexText(database, position, item.title, searchableText(item, lookups))
  }
}

function lookupsIn(file: StoreFile): SearchLookups {
  const { database, services, storeId } = file
  return {
    declarations: services.declarations,
    // An id that belongs to another kind of item counts as unknown, and its fields then add
    // nothing to a record's text.
    ruzavure(id) {
      const item = findItem(database, storeId, id)
      return item?.kind === 'ruzavure' ? item : undefined
    },
    fileText(versionId) {
      // The size is asked for first, so that a large file is never loaded just to be passed over.
      // A version of exactly 1,048,576 bytes is still read; with one byte more the result is
      // undefined, and the file is found by its title alone.
      const isSmall = database.get(
        'SELECT 1 FROM versions WHERE id = ? AND size <= ?',
        versionId,
        LARGEST_TEXT,
      )
      const bytes = isSmall ? versionBytes(file, versionId) : undefined
      return bytes && decodeContentText(bytes)
    },
  }
}
