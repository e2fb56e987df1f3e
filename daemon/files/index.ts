/** The files of this computer, read and written so that nothing is lost and no folder is left. */

export { eachOf } from './at-once.ts'
export { folderAt } from './folder-at.ts'
export { makeFolder, makeFolders } from './make-folder.ts'
export { moveEntry, removeEntry } from './move.ts'
export { atEntry, inFolder, isEntryName, namesOf, opened, type Place } from './place.ts'
export {
  type DiskFile,
  DRAFT_NAME,
  exists,
  inOrder,
  kindOf,
  type ListedEntry,
  prepareOrder,
  readFile,
  readFolder,
} from './read.ts'
export { errorCode, explained, FileRefusal } from './refusal.ts'
export { lockOf, makeFile, removeDrafts, replaceFile, wasWritten } from './write.ts'
