/** Makes folders, of which another program may have made some in the meantime. */

import { mkdir } from 'node:fs/promises'
import { atEntry, namesOf, type Place } from './place.ts'
import { errorCode } from './refusal.ts'

/** Answers false when the name is taken. */
export async function makeFolder(place: Place, name: string): Promise<boolean> {
  try {
    await mkdir(place.at(name))
    return true
  } catch (failure) {
    if (errorCode(failure) === 'EEXIST') return false
    throw failure
  }
}

/** Makes the folders of a path below `root` that are not there. */
export async function makeFolders(root: string, path: string): Promise<void> {
  const names = namesOf(path)
  for (const count of names.keys()) {
    const folder = names.slice(0, count + 1).join('/')
    await atEntry(root, folder, makeFolder)
  }
}
