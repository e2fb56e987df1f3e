/**
 * Folders that a request names, and what is done in them. Whoever can write into a folder may swap
 * part of it for a link at any moment, so a path is not checked first and used later: the folder is
 * opened, what was opened is checked, and everything then happens through that.
 */

import { constants } from 'node:fs'
import { type FileHandle, lstat, open, readlink, realpath } from 'node:fs/promises'
import { join, sep } from 'node:path'
import { errorCode, FileRefusal } from './refusal.ts'

/** An opened folder. */
export interface Place {
  /** Where the file system finds an entry of it; without a name, the folder itself. */
  at(name?: string): string
}

const DEVICES = /^(con|prn|aux|nul|com\d|lpt\d)(\.|$)/i

/** Whether something may have this name in a folder that people share with other programs. */
export function isEntryName(name: string): boolean {
  if (name === '' || name === '.' || name === '..' || /[/\0]/.test(name)) return false
  // What Git keeps there names programs that it starts.
  if (name.toLowerCase() === '.git') return false
  return process.platform !== 'win32' || !(/[\\:]|[. ]$/.test(name) || DEVICES.test(name))
}

/** The names along a path with `/` as separator; an empty path has none. */
export function namesOf(path: string): string[] {
  const names = path === '' ? [] : path.split('/')
  if (!names.every(isEntryName)) throw new FileRefusal('outside')
  return names
}

/** Works in a folder below `root`, which has to be a real path. Links on the way lead nowhere. */
export async function inFolder<Result>(
  root: string,
  path: string,
  work: (place: Place) => Promise<Result>,
): Promise<Result> {
  const folder = join(root, ...namesOf(path))
  return opened(folder, async (place) => {
    const there = process.platform === 'linux' ? await readlink(place.at()) : await realpath(folder)
    if (there !== folder) throw new FileRefusal('outside')
    return work(place)
  })
}

/** Works in the folder that has this path at this moment, unless it is a link. */
export async function opened<Result>(
  folder: string | Buffer,
  work: (place: Place) => Promise<Result>,
): Promise<Result> {
  // Elsewhere the system lets no path begin at an opened folder.
  if (process.platform !== 'linux') return work(placeAt(String(folder)))
  const handle = await openFolder(folder)
  try {
    return await work(placeAt(`/proc/self/fd/${handle.fd}`))
  } finally {
    await handle.close()
  }
}

async function openFolder(folder: string | Buffer): Promise<FileHandle> {
  const { O_RDONLY, O_DIRECTORY, O_NOFOLLOW } = constants
  try {
    return await open(folder, O_RDONLY | O_DIRECTORY | O_NOFOLLOW)
  } catch (failure) {
    // So the system calls every link, wherever it leads.
    const isLink = errorCode(failure) === 'ENOTDIR' && (await lstat(folder)).isSymbolicLink()
    throw isLink ? new FileRefusal('outside') : failure
  }
}

function placeAt(folder: string): Place {
  return { at: (name) => (name === undefined ? folder : folder + sep + name) }
}

/** Works where an entry lies: `name` is its name there. The root itself is nobody's entry. */
export function atEntry<Result>(
  root: string,
  path: string,
  work: (place: Place, name: string) => Promise<Result>,
): Promise<Result> {
  const names = namesOf(path)
  const name = names.pop()
  if (name === undefined) throw new FileRefusal('not-a-file')
  return inFolder(root, names.join('/'), (place) => work(place, name))
}
