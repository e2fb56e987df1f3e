/**
 * The icon for a file or a folder, by its name. An icon's address holds the drawing itself: rows show
 * it with their first paint, and sandboxed views, which load no pictures, can show it too.
 */
import { parseIconLines } from '@zarvo/ui/icons'
import type { FileIconSource } from '@zarvo/ui/mention'
import { watch } from 'vue'
import { drawings } from './generated/drawings.ts'
import { fileExtensions } from './generated/file-extensions.ts'
import { fileNames } from './generated/file-names.ts'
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

const svgs = parseIconLines(drawings)
const iconsOfFiles = iconsByName(fileNames)
const iconsOfExtensions = iconsByName(fileExtensions)
const iconsOfFolders = iconsByName(folderNames)
const addresses = new Map<string, string>()

/** A file's icon; `known` when it was chosen by the name, and is not the one for any file. */
export function fileIconMatch(name: string, light = true): ReturnType<FileIconSource['get']> {
  const lower = name.toLowerCase()
  const icon = iconsOfFiles.get(lower) ?? iconOfExtension(lower)
  return { src: address(light, icon, 'file'), known: icon !== undefined }
}

/** The icon of anything in a folder's listing. */
export function fileIconUrl(entry: FileIconEntry, light = true): string {
  const { name, kind, expanded, root, folderIcon } = entry
  if (kind !== 'directory') return fileIconMatch(name, light).src
  const state = expanded ? '-open' : ''
  const icon = folderIcon ?? (root ? undefined : iconsOfFolders.get(name.toLowerCase()))
  return address(light, icon && icon + state, (root ? 'folder-root' : 'folder') + state)
}

/** What the component kit shows files with. */
export function clientFileIcons(light: () => boolean): FileIconSource {
  return {
    get: (name) => fileIconMatch(name, light()),
    onChange: (listener) => watch(light, () => listener()),
  }
}

/** The longest extension first: `tar.gz` before `gz`. */
function iconOfExtension(name: string): string | undefined {
  for (let dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1)) {
    const icon = iconsOfExtensions.get(name.slice(dot + 1))
    if (icon) return icon
  }
  return undefined
}

/** The address of the first of these icons that the set has, in its light variant where it has one. */
function address(light: boolean, ...icons: (string | undefined)[]): string {
  const icon = icons
    .filter((wanted) => wanted !== undefined)
    .flatMap((wanted) => (light ? [`${wanted}_light`, wanted] : wanted))
    .find((wanted) => svgs.has(wanted))
  if (!icon) throw new Error('The icon data are incomplete. Write them again.')
  const known = addresses.get(icon)
  if (known) return known
  const [svg = ''] = svgs.get(icon) ?? []
  const src = `data:image/svg+xml,${encodeURIComponent(svg)}`
  addresses.set(icon, src)
  return src
}

function iconsByName(lines: string): Map<string, string> {
  const icons = [...parseIconLines(lines)]
  return new Map(icons.flatMap(([icon, names]) => names.map((name) => [name, icon] as const)))
}
