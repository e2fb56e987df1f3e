/** Paths of a server, whose system may be another than this one. */

/** A path without slashes that has backslashes is written with those. */
const separatorOf = (path: string) => (path.includes('\\') && !path.includes('/') ? '\\' : '/')
const withoutEnd = (path: string) => path.replace(/[\\/]+$/, '')

function joined(folder: string, names: readonly string[]): string {
  const separator = separatorOf(folder)
  return [withoutEnd(folder), ...names].join(separator)
}

/** The full path of what lies in a folder, where `/` parts names everywhere. */
export function absolutePath(folder: string, path: string): string {
  return path === '' ? folder : joined(folder, path.split('/'))
}

/** The last name of a path. */
export function baseName(path: string): string {
  return withoutEnd(path).split(/[\\/]/).at(-1) || path
}

/** A folder that is written from `~` as a full path. */
export function fromHome(directory: string, home: string): string {
  if (directory !== '~' && !directory.startsWith('~/')) return directory
  const names = directory.slice(2).split('/').filter(Boolean)
  return names.length === 0 ? home : joined(home, names)
}
