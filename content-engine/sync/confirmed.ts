import type { StoreFile } from '../store/file.ts'
import { itemHere } from './rows.ts'

/** Keeps items as the origin has them, before the first change here that it does not have. */
export function keepConfirmed(file: StoreFile, ids: readonly string[]): void {
  const { database } = file
  for (const id of ids) {
    if (database.get('SELECT 1 FROM confirmed WHERE id = ?', id)) continue
    const item = itemHere(file, id)
    database.run(
      `INSERT INTO confirmed (id, item, isUntold) VALUES (?, ?,
        coalesce((SELECT changed < 0 FROM items WHERE id = ?), 0))`,
      id,
      item ? JSON.stringify(item) : null,
      id,
    )
  }
}
