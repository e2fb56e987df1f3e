import { relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import { FileRefusal, namesOf } from '../files/index.ts'

/** The path of a file within the folder, by the whole path that the folder's listings give. */
export function pathIn(root: string, file: string): string {
  const path = relativeEntry(file, root)
  if (path === null) throw new FileRefusal('outside')
  return namesOf(path).join('/')
}
