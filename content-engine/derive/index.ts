/**
 * Rows that follow from items: what searches, lists of tasks and links look at. They are rewritten
 * with their item, in the same transaction, whenever its title or a field of its kind changes, and
 * can be made again from the items at any time.
 *
 * Where an item lies, who may see it and whether it is deleted or archived stands in its own row:
 * derived rows never repeat that, and their readers join `items` by position instead.
 */

import type { ContentResource } from '@zarvo/content-domain/resources'
import type { StoreFile } from '../store/file.ts'
import { type ChangedItem, findItems } from '../store/items.ts'
import { eventRows } from './events.ts'
import { linkRows } from './links.ts'
import { occurrenceRows } from './occurrences.ts'
import { recordRows } from './records.ts'
import { searchRows } from './search.ts'
import { taskRows } from './tasks.ts'

export interface Derivation {
  /** Replaces the rows that follow from one item. */
  write(file: StoreFile, item: ContentResource, position: number): void
  /** Removes them, for an item that is erased for good. */
  erase(file: StoreFile, position: number): void
  /** Removes all of them, before they are made again. */
  clear(file: StoreFile): void
}

/** A family that keeps derived rows adds them here. */
const DERIVATIONS: readonly Derivation[] = [
  searchRows,
  taskRows,
  eventRows,
  occurrenceRows,
  recordRows,
  linkRows,
]

export function deriveFrom(file: StoreFile, changed: readonly ChangedItem[]): void {
  for (const { content, state } of changed) {
    if (!content) continue
    for (const rows of DERIVATIONS) rows.write(file, content, state.position)
  }
}

export function eraseDerived(file: StoreFile, position: number): void {
  for (const rows of DERIVATIONS) rows.erase(file, position)
}

export function clearDerived(file: StoreFile): void {
  for (const rows of DERIVATIONS) rows.clear(file)
}

/** Makes all derived rows again from the items. */
export function rebuildDerived(file: StoreFile): void {
  clearDerived(file)
  for (const { item, position } of findItems(file.database, file.storeId, 'ORDER BY position')) {
    for (const rows of DERIVATIONS) rows.write(file, item, position)
  }
}
