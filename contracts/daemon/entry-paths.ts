/**
 * Operations on the paths of the person's folders, which may lie on a computer of another system. Only
 * a path that is written as one of Windows has backslashes for separators; elsewhere a backslash is a
 * character like any other. Letter case always matters.
 */

const windowsPath = /^(?:[A-Za-z]:[\\/]|\\\\)/

/** The path with slashes only. */
export function entryPath(file: string): string {
  return windowsPath.test(file) ? file.replaceAll('\\', '/') : file
}

/** The path of a file within an entry: empty for the entry itself, null for a file elsewhere. */
export function relativeEntry(file: string, entry: string): string | null {
  const path = entryPath(file)
  const root = entryPath(entry)
  if (path === root) return ''
  const prefix = root.endsWith('/') ? root : `${root}/`
  return path.startsWith(prefix) ? path.slice(prefix.length) : null
}

export function withinEntry(file: string, entry: string): boolean {
  return relativeEntry(file, entry) !== null
}

export function joinEntry(directory: string, path: string): string {
  if (path === '') return directory
  const separator = windowsPath.test(directory) && directory.includes('\\') ? '\\' : '/'
  const ended = directory.endsWith(separator) || directory.endsWith('/')
  const parent = ended ? directory.slice(0, -1) : directory
  return parent + separator + path.replaceAll('/', separator)
}

/** The folder that holds an entry, as the path itself writes it; a root keeps its separator. */
export function parentEntry(file: string): string {
  const path = entryPath(file)
  const end = path.lastIndexOf('/')
  const isRoot = end === 0 || (end === 2 && /^[A-Za-z]:/.test(path))
  return file.slice(0, isRoot ? end + 1 : Math.max(end, 0))
}
