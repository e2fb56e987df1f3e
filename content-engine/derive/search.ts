/** The rows behind every search: an item's title and whatever text it holds. */

import type { ContentResource } from '@zarvo/content-domain/resources'
import { decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import type { StoreFile } from '../store/file.ts'
import { findItem, findItems } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import { foldText } from './fold.ts'
import type { Derivation } from './index.ts'
import { searchableText, type SearchLookups } from './searchable-text.ts'

/** Bytes of the largest file that searches look into. */
const LARGEST_TEXT = 1024 * 1024

export const searchRows: Derivation = {
  write(file, item, position) {
    writeRows(file, item, position, lookupsIn(file))
    if (item.kind === 'ruzavure') rewriteRecords(file, item.workId, item.id)
  },
  erase({ database }, position) {
    database.run('DELETE FROM search WHERE rowid = ?', position)
    database.run('DELETE FROM titles WHERE position = ?', position)
  },
  clear({ database }) {
    database.exec('DELETE FROM search; DELETE FROM titles')
  },
}

function writeRows(
  file: StoreFile,
  item: ContentResource,
  position: number,
  lookups: SearchLookups,
): void {
  const { database } = file
  const { title } = item
  const text = searchableText(item, lookups)
  const present = database.get<{ title: string; text: string }>(
    'SELECT title, text FROM search WHERE rowid = ?',
    position,
  )
  // Most changes leave the text alone, and indexing it is the dearest part of saving them.
  if (present?.title === title && present.text === text) return
  searchRows.erase(file, position)
  database.run('INSERT INTO search (rowid, title, text) VALUES (?, ?, ?)', position, title, text)
  database.run('INSERT INTO titles (position, folded) VALUES (?, ?)', position, foldText(title))
}

/** Records are found by the names of their options, which their Ruzavure holds. */
function rewriteRecords(file: StoreFile, baseId: string, ruzavureId: string): void {
  const { database, storeId } = file
  const lookups = lookupsIn(file)
  const records = [...findItems(database, storeId, `WHERE workId = ? AND kind = 'page'`, baseId)]
  for (const { item, position } of records) {
    const carries = item.kind === 'page' && item.ruzavures?.includes(ruzavureId)
    if (carries) writeRows(file, item, position, lookups)
  }
}

function lookupsIn(file: StoreFile): SearchLookups {
  const { database, services, storeId } = file
  return {
    declarations: services.declarations,
    ruzavure(id) {
      const item = findItem(database, storeId, id)
      return item?.kind === 'ruzavure' ? item : undefined
    },
    fileText(versionId) {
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
