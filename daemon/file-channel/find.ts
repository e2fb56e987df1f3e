/** The paths below a folder, for a search that goes on by itself: what lies near the top comes first. */

import type { RemoteFileSnapshot } from '@zarvo/contracts/daemon/content/file-channel'
import { relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { System } from '../base/context.ts'
import { inFolder, readFolder } from '../files/index.ts'
import { type GitProgram, openGit, repositoryAround } from '../git/index.ts'

type Entry = RemoteFileSnapshot['entries'][number]

const MOST_ENTRIES = 50_000
/** A search may not keep anyone waiting. */
const PATIENCE = 3000

export async function find(
  directory: string,
  system: System,
  program?: GitProgram,
): Promise<RemoteFileSnapshot> {
  const known = program && (await knownToGit(directory, system, program))
  const { entries, isCut } = known ?? (await walk(directory))
  return {
    directory,
    entries: entries.slice(0, MOST_ENTRIES),
    truncated: isCut || entries.length > MOST_ENTRIES,
  }
}

interface Found {
  entries: Entry[]
  isCut: boolean
}

/** Without what the repository ignores. Nothing where it ignores, or lacks, the whole folder. */
async function knownToGit(
  directory: string,
  system: System,
  program: GitProgram,
): Promise<Found | undefined> {
  const repository = await repositoryAround(directory)
  if (!repository) return undefined
  const scope = relativeEntry(directory, repository.workTree) ?? ''
  const git = await openGit(repository, program, system)
  const words = ['ls-files', '-z', '--cached', '--others', '--exclude-standard', '--']
  const { output, isCut } = await git([...words, ...(scope ? [scope] : [])])
  const start = scope === '' ? 0 : scope.length + 1
  // A file in conflict is named once for each side.
  const paths = new Set<string>()
  for (const path of output.split('\0').slice(0, -1)) paths.add(path.slice(start))
  if (paths.size === 0) return undefined
  const folders = new Set<string>()
  for (const path of paths) {
    for (let end = path.lastIndexOf('/'); end > 0; end = path.lastIndexOf('/', end - 1)) {
      const folder = path.slice(0, end)
      if (folders.has(folder)) break
      folders.add(folder)
    }
  }
  // A repository in the repository is named as a folder, and tells nothing of what is in it.
  const files = [...paths].filter((path) => !path.endsWith('/'))
  const entries = [
    ...[...folders].map((path): Entry => ({ path, kind: 'directory' })),
    ...files.map((path): Entry => ({ path, kind: 'file' })),
  ]
  return { entries: nearestFirst(entries), isCut }
}

function nearestFirst(entries: Entry[]): Entry[] {
  const levels: Entry[][] = []
  for (const entry of entries) {
    const level = entry.path.split('/').length
    ;(levels[level] ??= []).push(entry)
  }
  return levels.flat()
}

/** Level by level, without what nobody looks for: packages, and folders that hide. */
async function walk(directory: string): Promise<Found> {
  const end = performance.now() + PATIENCE
  const entries: Entry[] = []
  let folders = ['']
  while (folders.length > 0) {
    const inner: string[] = []
    for (const folder of folders) {
      if (entries.length > MOST_ENTRIES || performance.now() > end) return { entries, isCut: true }
      // One that cannot be read is as good as empty.
      const found = await inFolder(directory, folder, readFolder).catch(() => [])
      for (const { name, kind } of found) {
        const path = folder === '' ? name : `${folder}/${name}`
        if (kind === 'symlink') continue
        entries.push({ path, kind })
        if (kind === 'directory' && name !== 'node_modules' && !name.startsWith('.')) {
          inner.push(path)
        }
      }
    }
    folders = inner
  }
  return { entries, isCut: false }
}
