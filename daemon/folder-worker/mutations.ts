/** What the person does in the folder's tree. */

import { lstat } from 'node:fs/promises'
import { Refusal } from '@zarvo/basics/refusal'
import { joinEntry, parentEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectEntry, ProjectFileMutation } from '@zarvo/contracts/daemon/project-files'
import {
  atEntry,
  FileRefusal,
  inFolder,
  isEntryName,
  kindOf,
  makeFile,
  makeFolder,
  moveEntry,
  type Place,
  removeEntry,
} from '../files/index.ts'
import { pathIn } from './paths.ts'

/**
 * Counted in bytes of UTF-8, not in characters: 128 letters of two bytes each make 256 and are
 * refused.
 */
const LONGEST_NAME = 255

/** Answers the entry as it is after the change, or as it was before it was deleted. */
export async function mutate(root: string, mutation: ProjectFileMutation): Promise<ProjectEntry> {
  // Compared as an exact string, before anything on disk is touched.
  if (mutation.project !== root) throw new FileRefusal('outside')
  switch (mutation.action) {
    case 'create':
    case 'upload':
      return add(root, mutation)
    case 'rename':
      return renameEntry(root, mutation)
    case 'delete':
      return atEntry(root, pathIn(root, mutation.file), async (place, name) => {
        // Looked up before the removal, since lstat would fail on an entry that is gone.
        const entry = await entryOf(place, mutation.file, name)
        await removeEntry(place, name)
        return entry
      })
  }
}

async function add(
  root: string,
  mutation: Extract<ProjectFileMutation, { directory: string }>,
): Promise<ProjectEntry> {
  const { directory } = mutation
  const name = newName(mutation.name)
  const isFolder = mutation.action === 'create' && mutation.kind === 'directory'
  // Without `data` this is an empty buffer, so a newly created file starts empty; a folder ignores
  // it.
  const bytes = Buffer.from('data' in mutation ? mutation.data : '', 'base64')
  const isFree = await inFolder(root, pathIn(root, directory), (place) =>
    isFolder ? makeFolder(place, name) : makeFile(place, name, bytes),
  )
  if (!isFree) throw taken(name)
  return { file: joinEntry(directory, name), name, kind: isFolder ? 'directory' : 'file' }
}

function renameEntry(
  root: string,
  mutation: Extract<ProjectFileMutation, { action: 'rename' }>,
): Promise<ProjectEntry> {
  // Without a `directory` the entry stays beside its siblings and only its name changes; with
  // another one it moves there.
  const { file, directory = parentEntry(file) } = mutation
  const to = newName(mutation.name)
  const isSameFolder = pathIn(root, directory) === pathIn(root, parentEntry(file))
  return atEntry(root, pathIn(root, file), (place, name) =>
    inFolder(root, pathIn(root, directory), async (target) => {
      // An unchanged name in the same folder counts as done without a move, so “a.txt” given as “
      // a.txt ” is not refused as taken by itself.
      const isDone =
        (isSameFolder && name === to) ||
        (await moveEntry(place, name, to, isSameFolder ? place : target))
      if (!isDone) throw taken(to)
      // The new path matters to the caller too, which passes it to the journal so that waiting
      // texts follow the renamed entry.
      return entryOf(target, joinEntry(directory, to), to)
    }),
  )
}

async function entryOf(place: Place, file: string, name: string): Promise<ProjectEntry> {
  // lstat does not follow a symbolic link, so the link itself is judged; whatever `kindOf` has no
  // kind for is told as a file.
  return { file, name, kind: kindOf(await lstat(place.at(name))) ?? 'file' }
}

/** The name without blanks around it, which nobody sees. */
function newName(given: string): string {
  const name = given.trim()
  const isUsable =
    isEntryName(name) && !/[\\\x00-\x1f\x7f]/.test(name) && Buffer.byteLength(name) <= LONGEST_NAME
  if (!isUsable) throw new Refusal(`“${name}” can’t be the name of a file or folder.`)
  return name
}

function taken(name: string): Refusal {
  return new Refusal(`There already is a “${name}” here.`)
}
