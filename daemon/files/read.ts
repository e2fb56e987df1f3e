/** Reads single files and folders without being held up by what only looks like one. */

import { type BigIntStats, constants, type Dirent, type Stats } from 'node:fs'
import { type FileHandle, lstat, open, readdir } from 'node:fs/promises'
import { digestOf } from '@zarvo/basics/node/digest'
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'
import { isEntryName, type Place } from './place.ts'
import { errorCode, FileRefusal } from './refusal.ts'

/** A file as it lay on disk at one moment. */
export interface DiskFile {
  /** From before its content was read: a later state of the file has others. */
  stats: BigIntStats
  /** Names its content; that of a file that is too large, its size and age. */
  revision: string
  /** Absent when there are more than were asked for. */
  bytes?: Buffer
}

const PIECE = 256 * 1024

/** Reads a file of at most so many bytes whole. */
export async function readFile(place: Place, name: string, limit: number): Promise<DiskFile> {
  // Merely opening a device may do something.
  const found = await lstat(place.at(name))
  if (!found.isFile()) throw new FileRefusal(found.isSymbolicLink() ? 'outside' : 'not-a-file')
  const { O_RDONLY, O_NOFOLLOW, O_NONBLOCK } = constants
  // A named pipe that took the file's place meanwhile would keep its opener waiting for ever.
  const file = await open(place.at(name), O_RDONLY | O_NOFOLLOW | O_NONBLOCK)
  try {
    const stats = await file.stat({ bigint: true })
    if (!stats.isFile()) throw new FileRefusal('not-a-file')
    const bytes = stats.size > limit ? undefined : await readAtMost(file, limit)
    const revision = digestOf(bytes ?? `${stats.size} ${stats.mtimeNs}`)
    return { stats, revision, ...(bytes && { bytes }) }
  } finally {
    await file.close()
  }
}

/** The size that a file tells may be wrong by the time that it is read, and some have none. */
async function readAtMost(file: FileHandle, limit: number): Promise<Buffer | undefined> {
  const pieces: Buffer[] = []
  let total = 0
  while (total <= limit) {
    const { bytesRead, buffer } = await file.read(Buffer.allocUnsafe(PIECE), 0, PIECE, total)
    if (bytesRead === 0) return Buffer.concat(pieces, total)
    pieces.push(buffer.subarray(0, bytesRead))
    total += bytesRead
  }
  return undefined
}

/** A new file lies under such a name beside the one whose place it is about to take. */
export const DRAFT_NAME = /^\.zarvo-[0-9a-f]{16}$/

export interface ListedEntry {
  name: string
  kind: ProjectEntry['kind']
}

/** What lies in a folder, without what belongs to Git or to the service itself. */
export async function readFolder(place: Place): Promise<ListedEntry[]> {
  const found: ListedEntry[] = []
  for (const entry of await readdir(place.at(), { withFileTypes: true })) {
    const kind = kindOf(entry)
    if (!kind || !isEntryName(entry.name) || DRAFT_NAME.test(entry.name)) continue
    // A name in another encoding than ours was read wrong, and leads to nothing.
    if (entry.name.includes('\ufffd') && !(await exists(place, entry.name))) continue
    found.push({ name: entry.name, kind })
  }
  return found
}

let collator: Intl.Collator | undefined

/** The first comparison takes the system some milliseconds, which can pass before anyone waits for it. */
export function prepareOrder(): void {
  collator ??= new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })
}

/** Folders first, then by name as people read them. */
export function inOrder(one: ListedEntry, other: ListedEntry): number {
  prepareOrder()
  return (
    Number(other.kind === 'directory') - Number(one.kind === 'directory') ||
    collator?.compare(one.name, other.name) ||
    (one.name < other.name ? -1 : 1)
  )
}

/** Pipes, sockets and devices have no content to show. */
export function kindOf(entry: Dirent | Stats): ProjectEntry['kind'] | undefined {
  if (entry.isDirectory()) return 'directory'
  if (entry.isFile()) return 'file'
  return entry.isSymbolicLink() ? 'symlink' : undefined
}

export async function exists(place: Place, name: string): Promise<boolean> {
  try {
    await lstat(place.at(name))
    return true
  } catch (failure) {
    if (errorCode(failure) === 'ENOENT') return false
    throw failure
  }
}
