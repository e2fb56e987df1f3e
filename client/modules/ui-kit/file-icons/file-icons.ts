/** The icon for a file, by its name. */
import { parseIconLines } from '@zarvo/ui/icons'
import type { FileIconSource } from '@zarvo/ui/mention'
import { watch } from 'vue'
import { fileExtensions } from './generated/file-extensions.ts'
import { fileNames } from './generated/file-names.ts'
import { lightVariants } from './generated/light-variants.ts'

const withLightVariant = new Set(lightVariants.split('\n'))

/** Read when the first icon is asked for: the window starts without them. */
let tables: Record<'files' | 'extensions', Map<string, string>> | undefined

function icons() {
  tables ??= {
    files: iconsByName(fileNames),
    extensions: iconsByName(fileExtensions),
  }
  return tables
}

/** A file's icon; `known` when it was chosen by the name, and is not the one for any file. */
export function fileIconMatch(name: string, light = true): ReturnType<FileIconSource['get']> {
  const lower = name.toLowerCase()
  const icon = icons().files.get(lower) ?? iconOfExtension(lower)
  return { src: iconAddress(icon ?? 'file', light), known: icon !== undefined }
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
  const { extensions } = icons()
  for (let dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1)) {
    const icon = extensions.get(name.slice(dot + 1))
    if (icon) return icon
  }
  return undefined
}

export function iconAddress(icon: string, light: boolean): string {
  return `/file-icons/${icon}${light && withLightVariant.has(icon) ? '_light' : ''}.svg`
}

export function iconsByName(lines: string): Map<string, string> {
  const table = new Map<string, string>()
  for (const [icon, names] of parseIconLines(lines)) {
    for (const name of names) table.set(name, icon)
  }
  return table
}
