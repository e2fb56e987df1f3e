/** Which of a plugin's renderers and viewers takes a file, by its name and what it begins with. */
import type { PluginCardRenderer, PluginFileViewer } from './types.ts'

/** Units of a file in which a card looks for its text. */
const LOOKED_AT = 65_536

/** Lowercase; a name without a point is an extension itself, as in `makefile`. */
const lastPart = (fileName: string) => fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase()

export function pluginCardMatches(
  { match }: Pick<PluginCardRenderer, 'match'>,
  fileName: string,
  content: string,
): boolean {
  if (!match?.extensions.includes(lastPart(fileName))) return false
  const { contentIncludes } = match
  return (
    contentIncludes === undefined ||
    content.slice(0, LOOKED_AT).toLowerCase().includes(contentIncludes.toLowerCase())
  )
}

export function pluginFileViewerMatches(
  { extensions }: Pick<PluginFileViewer, 'extensions'>,
  fileName: string,
): boolean {
  return fileName.includes('.') && extensions.includes(lastPart(fileName))
}
