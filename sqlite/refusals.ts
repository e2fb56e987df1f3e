/**
 * Why a file takes or gives nothing although neither the program nor what was asked of it is wrong.
 * The person can often do something about it, so each reason has its sentence.
 */

import { constants } from 'node:os'
import { Refusal } from '@zarvo/basics/refusal'

/** A file whose format is newer than this program knows; it is refused and left as it is. */
export class NewerFormatError extends Refusal {
  constructor() {
    super('This data was saved by a newer version of Zarvo. Update Zarvo to open it.')
    this.name = 'NewerFormatError'
  }
}

export class MissingFileError extends Refusal {
  constructor() {
    super('A file of Zarvo is missing. Put it back in its place, and Zarvo opens it.')
  }
}

const SQLITE_READONLY = 8
const SQLITE_CORRUPT = 11
const SQLITE_FULL = 13
const SQLITE_NOTADB = 26

/** The runtime's codes and the systems' numbers for a disk without room; the last one is Windows’. */
const NO_ROOM: unknown[] = ['ENOSPC', 'EDQUOT', constants.errno.ENOSPC, constants.errno.EDQUOT, 112]

/** SQLite's own code for a failure, without the details that it adds above. */
export function sqliteCodeOf(failure: unknown): number | undefined {
  const { sqliteCode } = Object(failure) as { sqliteCode?: number }
  return sqliteCode === undefined ? undefined : sqliteCode & 0xff
}

/** What the person should hear of a failure that lies with a disk or a file; nothing for others. */
export function storageRefusal(failure: unknown): Refusal | undefined {
  const { code, systemErrno } = Object(failure) as Record<string, unknown>
  const sqliteCode = sqliteCodeOf(failure)
  const isFull = [code, systemErrno].some((sign) => sign !== undefined && NO_ROOM.includes(sign))
  const cause = { cause: failure }
  if (isFull || sqliteCode === SQLITE_FULL) {
    return new Refusal('The disk is full. Make some room on it.', cause)
  }
  if (sqliteCode === SQLITE_READONLY) return unwritable(failure)
  if (sqliteCode === SQLITE_CORRUPT || sqliteCode === SQLITE_NOTADB) {
    return new Refusal(
      'A file of Zarvo is damaged and can’t be read. Zarvo keeps it as it is.',
      cause,
    )
  }
  return undefined
}

export function unwritable(cause: unknown): Refusal {
  return new Refusal('Zarvo may not write in its own folder.', { cause })
}
