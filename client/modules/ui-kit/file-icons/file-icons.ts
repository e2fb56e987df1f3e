/** The icon for a file or a folder, by its name. */
import { parseIconLines } from '@zarvo/ui/icons'
import type { FileIconSource } from '@zarvo/ui/mention'
import { fileExtensions } from './generated/file-extensions.ts'
import { fileNames } from './generated/file-names.ts'
import { folderNames } from './generated/folder-names.ts'
import { lightVariants } from './generated/light-variants.ts'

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

const withLightVariant = new Set(lightVariants.split('\n'))

/** Read when the first icon is asked for. */
let tables: Record<'files' | 'extensions' | 'folders', Map<string, string>> | undefined

function icons() {
  tables ??= {
    files: iconsByName(fileNames),
    extensions: iconsByName(fileExtensions),
    folders: iconsByName(folderNames),
  }
  return tables
}

/** A file's icon; `known` when it was chosen by the name, and is not the one for any file. */
export function fileIconMatch(name: string, light = true): ReturnType<FileIconSource['get']> {
  const lower = name.toLowerCase()
  const icon = icons().files.get(lower) ?? iconOfExtension(lower)
  return { src: address(icon ?? 'file', light), known: icon !== undefined }
}

/** The icon of anything in a folder's listing. */
export function fileIconUrl(entry: FileIconEntry, light = true): string {
  const { name, kind, expanded, root, folderIcon } = entry
  if (kind !== 'directory') return fileIconMatch(name, light).src
  const icon =
    folderIcon ?? (root ? 'folder-root' : (icons().folders.get(name.toLowerCase()) ?? 'folder'))
  return address(expanded ? `${icon}-open` : icon, light)
}

/** The longest extension first: `tar.gz` before `gz`. */
function iconOfExtension(name: string): string | undefined {
  const { extensions } = icons()
  for (let dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1)) {
    const icon = extensions.get(name.slice(dot + 1))
    if (icon) return icon
  }
  return undefined
}

function address(icon: string, light: boolean): string {
  return `/file-icons/${icon}${light && withLightVariant.has(icon) ? '_light' : ''}.svg`
}

function iconsByName(lines: string): Map<string, string> {
  const table = new Map<string, string>()
  for (const [icon, names] of parseIconLines(lines)) {
    for (const name of names) table.set(name, icon)
  }
  return table
}
