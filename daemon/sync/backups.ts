/** Copies of stores that would otherwise be lost, each with the bytes of its files. */

import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { type Bytes, namedBytes, type Store } from '@zarvo/content-engine'

/** A moment as a part of a file's name, on every system. */
export const nameOf = (moment: Date): string => moment.toISOString().replace(/[:.]/g, '-')

export function keepStore(folder: string, store: Store, bytes: Bytes, now: Date): void {
  const { storeId } = store.identity
  const place = join(folder, `${nameOf(now)}-${storeId}`)
  mkdirSync(place, { recursive: true, mode: 0o700 })
  const path = join(place, `${storeId}.sqlite`)
  store.copyTo(path)
  bytes.copyInto(join(place, 'bytes'), namedBytes(path))
}
