/**
 * Puts a new content in the place of a file's old one. Nobody ever reads half of it, a change that
 * another program made in the meantime is not overwritten, and a process that is killed in the middle
 * leaves enough behind to tell afterwards whether it was done.
 */

import { randomBytes } from 'node:crypto'
import { constants, type BigIntStats } from 'node:fs'
import { access, lstat, open, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import { takeLock } from '@zarvo/sqlite/lock'
import { moveEntry } from './move.ts'
import type { Place } from './place.ts'
import { type DiskFile, DRAFT_NAME, exists, readFile } from './read.ts'
import { errorCode } from './refusal.ts'

export interface Replacement {
  place: Place
  name: string
  /** What the new content was made from; nothing when there was no file. */
  was?: DiskFile
  bytes: Buffer
  /** Held while the file is touched: a file of its own, shared by all processes of the service. */
  lock: string
  /**
   * Keeps the plan where it outlives this process, right before the file is touched; and forgets it
   * with nothing, when the file was not changed after all.
   */
  note(plan?: WritePlan): void
}

/**
 * How a file is written: by a draft beside it that takes its place. Without one it is written over its
 * old content, where a new file would cut it off from its owner or from its other names.
 */
export interface WritePlan {
  draft?: string
}

const LOCK_PATIENCE = 10_000

/** The lock of a file's path. Few paths share one, and then only wait for a moment. */
export function lockOf(locks: string, file: string): string {
  return join(locks, digestOf(file).slice(0, 2))
}

/** Answers false, and has changed nothing, when the file is not as it was any more. */
export async function replaceFile(replacement: Replacement): Promise<boolean> {
  const { place, name, was, bytes } = replacement
  try {
    // Taking its place would get around the protection of a file that nobody may write.
    if (was) await access(place.at(name), constants.W_OK)
    const draft = await writeDraft(place, bytes, was?.stats)
    return await (draft ? moveOver(replacement, draft) : writeOver(replacement))
  } catch (failure) {
    // Someone removed the file, or tidied up the draft, at this very moment.
    if (errorCode(failure) === 'ENOENT') return false
    throw failure
  }
}

async function moveOver(replacement: Replacement, draft: string): Promise<boolean> {
  const { place, name, was, note } = replacement
  let isPlanned = false
  let isDone = false
  try {
    await locked(replacement, async () => {
      note({ draft })
      isPlanned = true
      if (!(await isAsBefore(replacement))) return
      if (was) await rename(place.at(draft), place.at(name))
      else if (!(await moveEntry(place, draft, name))) return
      isDone = true
      await syncFolder(place)
    })
    return isDone
  } finally {
    // A planned draft that is gone tells that it has taken the file's place.
    if (isPlanned && !isDone) note()
    await rm(place.at(draft), { force: true })
  }
}

/** Answers its name, or nothing when a draft could not stand for the file. */
async function writeDraft(
  place: Place,
  bytes: Buffer,
  was?: BigIntStats,
): Promise<string | undefined> {
  if (was && was.nlink > 1n) return undefined
  const draft = `.zarvo-${randomBytes(8).toString('hex')}`
  let file
  try {
    file = await open(place.at(draft), 'wx', was ? 0o600 : 0o666)
  } catch (failure) {
    // The folder takes no new file; the one that is there may still be written.
    if (was && ['EACCES', 'EPERM'].includes(errorCode(failure) ?? '')) return undefined
    throw failure
  }
  try {
    if (was) {
      const mine = await file.stat({ bigint: true })
      if (mine.uid !== was.uid || mine.gid !== was.gid) {
        await file.chown(Number(was.uid), Number(was.gid))
      }
      await file.chmod(Number(was.mode & 0o7777n))
    }
    await file.writeFile(bytes)
    await file.sync()
    return draft
  } catch (failure) {
    await rm(place.at(draft), { force: true })
    if (errorCode(failure) === 'EPERM') return undefined
    throw failure
  } finally {
    await file.close()
  }
}

/** Makes a file that is whole from its first moment; answers false when the name is taken. */
export async function makeFile(place: Place, name: string, bytes: Buffer): Promise<boolean> {
  const draft = (await writeDraft(place, bytes)) ?? ''
  try {
    return await moveEntry(place, draft, name)
  } finally {
    await rm(place.at(draft), { force: true })
  }
}

async function writeOver(replacement: Replacement): Promise<boolean> {
  const { place, name, was, bytes, note } = replacement
  const old = was?.bytes
  if (!old) return false
  return locked(replacement, async () => {
    note({})
    const isFree = await isAsBefore(replacement)
    try {
      if (isFree) await overwrite(place, name, bytes)
    } catch (failure) {
      await overwrite(place, name, old)
      note()
      throw failure
    }
    if (!isFree) note()
    return isFree
  })
}

async function overwrite(place: Place, name: string, bytes: Buffer): Promise<void> {
  const file = await open(place.at(name), constants.O_WRONLY | constants.O_NOFOLLOW)
  try {
    await file.writeFile(bytes)
    await file.truncate(bytes.length)
    await file.sync()
  } finally {
    await file.close()
  }
}

async function locked<Result>(
  { lock: path }: Replacement,
  work: () => Promise<Result>,
): Promise<Result> {
  const lock = await takeLock(path, LOCK_PATIENCE)
  if (!lock) throw new Refusal('Something else has been writing this file for long. Try again.')
  try {
    return await work()
  } finally {
    lock.release()
  }
}

async function isAsBefore({ place, name, was }: Replacement): Promise<boolean> {
  if (!was) return !(await exists(place, name))
  const { stats } = was
  const now = await lstat(place.at(name), { bigint: true })
  return (['ino', 'size', 'mtimeNs', 'ctimeNs'] as const).every((key) => now[key] === stats[key])
}

async function syncFolder(place: Place): Promise<void> {
  // Windows keeps names safe by itself and opens no folder.
  if (process.platform === 'win32') return
  const folder = await open(place.at())
  try {
    await folder.sync()
  } finally {
    await folder.close()
  }
}

/** A write of which only the plan is known. */
export interface CutOffWrite extends WritePlan {
  bytes: Buffer
  /** What was there before, and its revision. */
  old: Buffer
  before: string
}

/**
 * Whether a write that was cut off had put the new content in its place, whatever became of the file
 * since. One that had begun to write over the old content is brought to its end first.
 */
export async function wasWritten(
  place: Place,
  name: string,
  { draft, bytes, old, before }: CutOffWrite,
): Promise<boolean> {
  // The draft stays until its plan is forgotten: without it, the file would pass for written.
  if (draft !== undefined && (await exists(place, draft))) return false
  const disk = await readFile(place, name, Math.max(bytes.length, old.length))
  if (draft !== undefined) return disk.revision !== before
  if (!disk.bytes || !isHalfWritten(disk.bytes, bytes, old)) return false
  await overwrite(place, name, bytes)
  return true
}

/** Whether a content is the new one up to some byte, and the old one from there on. */
function isHalfWritten(disk: Buffer, bytes: Buffer, old: Buffer): boolean {
  let same = 0
  while (same < disk.length && disk[same] === bytes[same]) same += 1
  return disk.subarray(same).equals(old.subarray(same))
}

/** Removes what killed processes left in a folder. One that is still needed is written again. */
export async function removeDrafts(place: Place): Promise<void> {
  for (const name of await readdir(place.at())) {
    if (DRAFT_NAME.test(name)) await rm(place.at(name), { force: true })
  }
}
