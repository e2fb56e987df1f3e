import { entryPath } from '@zarvo/contracts/daemon/entry-paths'

/** What a file or a folder is called; a root, which has no name, keeps its path. */
export function nameOf(path: string): string {
  return entryPath(path).replace(/\/+$/, '').split('/').at(-1) || path
}
