/**
 * What the versions of files hold. Bytes that somebody brought lie outside of the store, under what
 * they are, and never change. A text that is being typed is another one with every pause, and each
 * takes the place of the last: it lies in the store itself.
 */

import { constants, deflateRawSync, inflateRawSync } from 'node:zlib'
import { identityOf, type StoreFile } from './file.ts'

/** Nothing when the bytes are not on this device. */
export function versionBytes(
  { database, services }: StoreFile,
  versionId: string,
): Uint8Array | undefined {
  const version = database.get<{ digest: string; typed: Uint8Array | null }>(
    `SELECT digest, typed.bytes AS typed FROM versions LEFT JOIN typed ON versionId = id
      WHERE id = ?`,
    versionId,
  )
  return version?.typed ? inflateRawSync(version.typed) : services.bytes.get(version?.digest ?? '')
}

export function keepTyped({ database }: StoreFile, versionId: string, bytes: Uint8Array): void {
  const deflated = deflateRawSync(bytes, { level: constants.Z_BEST_SPEED })
  database.run('INSERT INTO typed (versionId, bytes) VALUES (?, ?)', versionId, deflated)
}

/**
 * Removes a version that came from typing; answers whether this one did. A copy that follows an origin
 * keeps what that has.
 */
export function dropTyped({ database }: StoreFile, versionId: string): boolean {
  const dropped = database.run(
    `DELETE FROM versions WHERE id IN (SELECT versionId FROM typed WHERE versionId = ?)
      AND (changed = 0 OR ?)`,
    versionId,
    Number(identityOf(database).role === 'origin'),
  )
  return dropped > 0
}
