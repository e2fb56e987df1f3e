/** The icon for anything in a folder's listing. Nothing that shows files alone loads the names of folders. */
import { fileIconMatch, iconAddress, iconsByName } from './file-icons.ts'
import { folderNames } from './generated/folder-names.ts'

export interface FileIconEntry {
  name: string
  kind: 'file' | 'directory' | 'symlink'
  /** The folder is open. */
  expanded?: boolean
  /** The folder is the one that a tree begins with. */
  root?: boolean
  /** The folder's icon, whatever its name. */
  folderIcon?: string
}

/** Read when the first folder shows. */
let folders: Map<string, string> | undefined

export function fileIconUrl(entry: FileIconEntry, light = true): string {
  const { name, kind, expanded, root, folderIcon } = entry
  if (kind !== 'directory') return fileIconMatch(name, light).src
  folders ??= iconsByName(folderNames)
  const icon = folderIcon ?? (root ? 'folder-root' : (folders.get(name.toLowerCase()) ?? 'folder'))
  return iconAddress(expanded ? `${icon}-open` : icon, light)
}
