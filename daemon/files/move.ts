/** Renames, moves and removes entries of a folder. Nothing that is there is replaced, and no link followed. */

import { link, lstat, mkdir, readdir, rename, rmdir, unlink } from 'node:fs/promises'
import { eachOf } from './at-once.ts'
import { opened, type Place } from './place.ts'
import { exists } from './read.ts'
import { errorCode } from './refusal.ts'

/** An entry, and where it goes: `to` is its name there. */
interface Move {
  place: Place
  from: string
  target: Place
  to: string
}

/** Answers false, and has changed nothing, when the new name is taken. */
export async function moveEntry(
  place: Place,
  from: string,
  to: string,
  target = place,
): Promise<boolean> {
  const move = { place, from, target, to }
  const entry = await lstat(place.at(from))
  if (target === place && (await isSameEntry(place, from, to))) {
    await rename(place.at(from), place.at(to))
    return true
  }
  // The system itself would replace a file, and an empty folder, without a word.
  if (entry.isFile()) return moveFile(move)
  if (entry.isDirectory() && process.platform !== 'win32') return moveFolder(move)
  return moveIfFree(move)
}

/** Whether the names differ only to us: many systems take both letter cases for one name. */
async function isSameEntry(place: Place, from: string, to: string): Promise<boolean> {
  if (from.toLowerCase() !== to.toLowerCase()) return false
  const names = await readdir(place.at())
  return !names.includes(to) && (await exists(place, to))
}

async function moveFile(move: Move): Promise<boolean> {
  const { place, from, target, to } = move
  try {
    await link(place.at(from), target.at(to))
  } catch (failure) {
    if (errorCode(failure) === 'EEXIST') return false
    // Not every disk lets a file have two names.
    return moveIfFree(move)
  }
  await unlink(place.at(from))
  return true
}

async function moveFolder({ place, from, target, to }: Move): Promise<boolean> {
  try {
    // The one folder that it may replace.
    await mkdir(target.at(to))
  } catch (failure) {
    if (errorCode(failure) === 'EEXIST') return false
    throw failure
  }
  try {
    await rename(place.at(from), target.at(to))
    return true
  } catch (failure) {
    await rmdir(target.at(to))
    throw failure
  }
}

async function moveIfFree({ place, from, target, to }: Move): Promise<boolean> {
  if (await exists(target, to)) return false
  await rename(place.at(from), target.at(to))
  return true
}

/** Removes an entry, a folder with all that lies in it. */
export function removeEntry(place: Place, name: string): Promise<void> {
  return remove(Buffer.from(place.at(name)))
}

/** By bytes, since a name in another encoding than ours would keep all that it lies in. */
async function remove(path: Buffer): Promise<void> {
  if (!(await lstat(path)).isDirectory()) return unlink(path)
  await opened(path, async (place) => {
    const inner = Buffer.from(place.at(''))
    const entries = await readdir(place.at(), { withFileTypes: true, encoding: 'buffer' })
    const pathOf = ({ name }: { name: Buffer }) => Buffer.concat([inner, name])
    for (const entry of entries) if (entry.isDirectory()) await remove(pathOf(entry))
    const others = entries.filter((entry) => !entry.isDirectory())
    await eachOf(others, (entry) => unlink(pathOf(entry)))
  })
  await rmdir(path)
}
