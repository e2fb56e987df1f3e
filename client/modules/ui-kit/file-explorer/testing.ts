/** A folder in memory that answers the explorer as the service does, for the gallery and the tests. */
import { joinEntry, parentEntry, relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectEntry, ProjectFileMutation } from '@zarvo/contracts/daemon/project-files'

/**
 * `paths` are relative to the root; those of folders end in `/`, those of symbolic links in `@`.
 * Folders above a file need not be named.
 */
export function memoryFolder(root: string, paths: readonly string[]) {
  const kinds = new Map<string, ProjectEntry['kind']>()

  function add(file: string, kind: ProjectEntry['kind']) {
    if (file === root || kinds.has(file)) return
    kinds.set(file, kind)
    add(parentEntry(file), 'directory')
  }

  for (const path of paths) {
    const kind = path.endsWith('/') ? 'directory' : path.endsWith('@') ? 'symlink' : 'file'
    add(joinEntry(root, path.replace(/[/@]$/, '')), kind)
  }

  function entryOf(file: string): ProjectEntry {
    const name = relativeEntry(file, parentEntry(file)) ?? file
    return { file, name, kind: kinds.get(file) ?? 'file' }
  }

  /** Folders first, each kind by name. */
  function list(directory: string): ProjectEntry[] {
    return [...kinds.keys()]
      .filter((file) => parentEntry(file) === directory)
      .map(entryOf)
      .toSorted(
        (a, b) =>
          Number(b.kind === 'directory') - Number(a.kind === 'directory') ||
          a.name.localeCompare(b.name),
      )
  }

  function remove(entry: string) {
    for (const file of kinds.keys()) {
      if (relativeEntry(file, entry) !== null) kinds.delete(file)
    }
  }

  function rename(from: string, to: string) {
    for (const [file, kind] of kinds) {
      const path = relativeEntry(file, from)
      if (path === null) continue
      kinds.delete(file)
      kinds.set(joinEntry(to, path), kind)
    }
  }

  async function mutate(mutation: ProjectFileMutation): Promise<ProjectEntry> {
    await answering()
    if (mutation.action === 'delete') {
      const entry = entryOf(mutation.file)
      remove(mutation.file)
      return entry
    }
    const { directory = 'file' in mutation ? parentEntry(mutation.file) : root } = mutation
    const file = joinEntry(directory, mutation.name.trim())
    if (kinds.has(file)) throw new Error(`There already is a “${mutation.name.trim()}” here.`)
    if (mutation.action === 'rename') rename(mutation.file, file)
    else kinds.set(file, mutation.action === 'create' ? mutation.kind : 'file')
    return entryOf(file)
  }

  return {
    add,
    remove,
    mutate,
    bridge: {
      async listDirectory(directory: string) {
        await answering()
        return { ok: true as const, value: list(directory) }
      },
    },
  }
}

/** Answers of a service never come at once. */
const answering = () => new Promise((resolve) => setTimeout(resolve, 5))
