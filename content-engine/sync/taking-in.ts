/** Writes down what the origin of a store tells of it, page by page. */

import { digestOf } from '@zarvo/basics/node/digest'
import { isOneOf } from '@zarvo/basics/values'
import type { ContentKind } from '@zarvo/content-domain/resources'
import type { SyncDocuments, SyncItem, SyncPage, SyncVersion } from '@zarvo/contracts/cloud/sync'
import {
  documentText,
  eraseSharedDocument,
  hasSharedDocument,
  isBlank,
  RICH_KINDS,
  takeInDocument,
} from '../documents/index.ts'
import type { StoreFile } from '../store/file.ts'
import { findNode, findNodes } from '../store/items.ts'
import { keepTyped, versionBytes } from '../store/versions.ts'
import type { Arrivals } from './arrivals.ts'
import { itemHere, textField } from './rows.ts'

/** Writes one page of the origin's log down. */
export class PageTaking {
  /** What shared documents say that changed. */
  readonly #texts = new Map<string, string>()

  constructor(
    readonly file: StoreFile,
    readonly arrivals: Arrivals,
  ) {}

  take(page: SyncPage, documents: SyncDocuments): void {
    const kinds = new Map(page.items.map(({ id, kind }) => [id, kind as ContentKind]))
    for (const [id, change] of Object.entries(documents)) this.#merge(id, change, kinds.get(id))
    // Searches look into files as their items are written.
    for (const version of page.versions) this.#keepVersion(version)
    for (const [id, text] of this.#texts) if (kinds.get(id) === 'file') this.#keepTyped(id, text)
    for (const item of page.items) {
      if (confirm(this.file, item.id, item)) continue
      this.arrivals.write(withText(this.file, item, this.#texts.get(item.id)))
    }
    for (const id of page.gone) if (!confirm(this.file, id, undefined)) this.arrivals.remove(id)
    for (const [id, text] of this.#texts) this.#keepText(id, text)
  }

  /** The same for documents alone. */
  takeDocuments(documents: SyncDocuments): void {
    for (const [id, change] of Object.entries(documents)) this.#merge(id, change)
    for (const [id, text] of this.#texts) this.#keepText(id, text)
  }

  #merge(id: string, change: string, told?: ContentKind): void {
    const { database, storeId } = this.file
    const kind = told ?? findNode(database, storeId, id)?.node.kind
    if (!kind) return
    if (isOutdated(this.file, id)) eraseSharedDocument(this.file, id)
    this.#texts.set(id, takeInDocument(this.file, { id, kind }, Buffer.from(change, 'base64')))
  }

  #keepVersion({ id, itemId, number, changed, digest, mediaType, size, createdAt }: SyncVersion) {
    const { database } = this.file
    // Versions that only this copy has are counted anew.
    database.run(
      `UPDATE versions SET number = 1 + (SELECT max(number) FROM versions WHERE itemId = ?)
        WHERE itemId = ? AND number = ? AND changed = 0 AND id <> ?`,
      itemId,
      itemId,
      number,
      id,
    )
    database.run(
      `DELETE FROM versions WHERE itemId = ?
        AND ((number = ? AND id <> ?) OR (id = ? AND digest <> ?))`,
      itemId,
      number,
      id,
      id,
      digest,
    )
    database.run(
      `INSERT INTO versions (id, itemId, number, digest, mediaType, size, createdAt, changed)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)
        ON CONFLICT (id) DO UPDATE SET number = excluded.number, changed = excluded.changed`,
      id,
      itemId,
      number,
      digest,
      mediaType,
      size,
      createdAt,
      changed,
    )
  }

  /** A text that people write together is in its document, wherever else it is kept. */
  #keepText(id: string, text: string): void {
    const item = itemHere(this.file, id)
    if (!item) return
    if (isOneOf(RICH_KINDS, item.kind)) {
      this.arrivals.write(withText(this.file, item, text))
    } else this.#keepTyped(id, text)
  }

  /** What is typed into a file lies in the store itself, once some version says just that. */
  #keepTyped(id: string, text: string): void {
    const bytes = Buffer.from(text)
    const version = this.file.database.get<{ id: string }>(
      'SELECT id FROM versions WHERE itemId = ? AND digest = ? ORDER BY number DESC',
      id,
      digestOf(bytes),
    )
    if (version && !versionBytes(this.file, version.id)) keepTyped(this.file, version.id, bytes)
  }
}

/** An item that changed here too is only put in its place once all has been read. */
function confirm({ database }: StoreFile, id: string, item: SyncItem | undefined): boolean {
  const sql = 'UPDATE confirmed SET item = ?, isUntold = 0 WHERE id = ?'
  return database.run(sql, item ? JSON.stringify(item) : null, id) > 0
}

/** Whether a document says what the origin never took, and has to be read whole. */
export function isOutdated({ database }: StoreFile, id: string): boolean {
  const sql = 'SELECT 1 FROM documents WHERE itemId = ? AND changed = -1'
  return database.get(sql, id) !== undefined
}

/** The item with what its shared document says here, which may be more than the origin knows. */
export function withText(file: StoreFile, item: SyncItem, told?: string): SyncItem {
  const { isShared, ...whole } = item
  if (!isOneOf(RICH_KINDS, item.kind)) return whole
  if (!isShared && told === undefined && !hasSharedDocument(file, item.id)) return item
  const field = textField(item.kind)
  const present = told === undefined ? itemHere(file, item.id)?.fields[field] : undefined
  const editorState = told ?? documentText(file, { id: item.id, kind: item.kind })
  if (item.kind === 'folder' && editorState !== undefined && isBlank(editorState)) {
    const { [field]: _blank, ...fields } = item.fields
    return { ...whole, fields }
  }
  const text = present ?? (editorState !== undefined && { version: 1, editorState })
  return { ...whole, fields: { ...item.fields, ...(text && { [field]: text }) } }
}

/** What a store that starts over did not tell of is not in it any more. */
export function dropUntold(file: StoreFile, arrivals: Arrivals): void {
  const { database, storeId } = file
  database.run('UPDATE confirmed SET item = NULL, isUntold = 0 WHERE isUntold = 1')
  const untold = findNodes(
    database,
    storeId,
    'WHERE changed < 0 AND erased = 0 AND id NOT IN (SELECT id FROM confirmed)',
  )
  for (const { node } of untold) arrivals.remove(node.id)
}

/** What lies under policies that the person may no longer read, but for what other items carry. */
export function dropUnreadable(
  file: StoreFile,
  arrivals: Arrivals,
  { policies, carried = [] }: SyncPage,
): void {
  if (policies === 'all') return
  const { database, storeId } = file
  const readable = JSON.stringify(policies)
  // Where an item lies that changed here too, the origin says.
  database.run(
    `UPDATE confirmed SET item = NULL
      WHERE item ->> 'policyId' NOT IN (SELECT value FROM json_each(?))`,
    readable,
  )
  const hidden = findNodes(
    database,
    storeId,
    `WHERE erased = 0 AND policyId NOT IN (SELECT value FROM json_each(?))
      AND id NOT IN (SELECT id FROM confirmed)`,
    readable,
  )
  const kept = new Set(carried.map(({ id }) => id))
  for (const { node } of hidden) if (!kept.has(node.id)) arrivals.remove(node.id)
  for (const item of carried) {
    // Of a Desk that was readable before, the text has to go.
    eraseSharedDocument(file, item.id)
    if (!confirm(file, item.id, item)) arrivals.write(item)
  }
}
