/**
 * A server's folders as a tree that is read as it opens: where agents work, what the person pinned,
 * and the home folder, from which every other one is reached. A server tells of no changes, so all
 * that is open is read again from time to time; what was read before stays in sight meanwhile.
 */

import type {
  RemoteFileListing,
  RemoteFilePlaces,
} from '@zarvo/contracts/daemon/content/file-channel'
import { onPageSeen } from '@zarvo/ui/page-seen'
import type { OutlineRow } from '@zarvo/ui/tree'
import { computed, onMounted, onScopeDispose, shallowReactive, shallowRef, watch } from 'vue'
import type { ScreenTexts } from '../messages/screens/index.ts'
import { absolutePath, baseName } from './paths.ts'
import type { ServerFileAccess } from './server-files.ts'

/** By server, so that folders that are shown again show at once. */
const places = new Map<string, RemoteFilePlaces>()

interface Listing extends RemoteFileListing {
  problem?: string
}

export interface FolderRow extends OutlineRow {
  kind: 'root' | 'directory' | 'file' | 'note'
  /** The folder that the tree started from, and the path in it. */
  folder: string
  path: string
  isAgentsFolder?: boolean
}

export interface FoldersOptions {
  environmentId: () => string
  access: () => ServerFileAccess
  /** Full paths, in their order. */
  pins: () => readonly string[]
  /** Lists files too. */
  files: () => boolean
  /** The level of the folders that the tree starts with. */
  level: () => number
  texts: () => ScreenTexts['files']
  /** Words why a read failed. */
  describe: (failure: unknown) => string
}

/** No path has this character. */
const keyOf = (folder: string, path: string) => `${folder}\0${path}`

export function useFolders(options: FoldersOptions) {
  const { environmentId, access, texts, describe } = options
  const start = shallowRef(places.get(environmentId()))
  const problem = shallowRef('')
  const expanded = shallowReactive(new Map<string, { folder: string; path: string }>())
  const listings = shallowReactive(new Map<string, Listing>())
  /** What was asked for before the last reload comes too late. */
  let generation = 0

  /** What the folder showed before stays until the answer is there. */
  async function list(folder: string, path: string): Promise<void> {
    const own = generation
    const key = keyOf(folder, path)
    const listing = await access()
      .list({ folder, path })
      .catch((failure: unknown): Listing => {
        return { entries: listings.get(key)?.entries ?? [], problem: describe(failure) }
      })
    if (own === generation) listings.set(key, listing)
  }

  async function reload(): Promise<void> {
    const own = ++generation
    try {
      const read = await access().places()
      if (own !== generation) return
      places.set(environmentId(), read)
      start.value = read
      problem.value = ''
    } catch (failure) {
      if (own !== generation) return
      if (!start.value) problem.value = describe(failure)
    }
    for (const { folder, path } of expanded.values()) void list(folder, path)
  }

  function toggle({ folder, path }: Pick<FolderRow, 'folder' | 'path'>): void {
    const key = keyOf(folder, path)
    if (expanded.delete(key)) return
    expanded.set(key, { folder, path })
    void list(folder, path)
  }

  const roots = computed(() => {
    const { agents, home } = start.value ?? {}
    const all = [
      ...(agents === undefined ? [] : [{ folder: agents, label: texts().agentsFolder }]),
      ...options.pins().map((folder) => ({ folder, label: baseName(folder) })),
      ...(home === undefined ? [] : [{ folder: home, label: texts().home }]),
    ]
    return all.filter(
      ({ folder }, place) => all.findIndex((other) => other.folder === folder) === place,
    )
  })

  function noteOf({ entries, truncated, problem }: Listing): string | undefined {
    if (problem) return problem
    if (truncated) return texts().truncated
    return entries.length === 0 ? texts().emptyFolder : undefined
  }

  const rows = computed(() => {
    const shown: FolderRow[] = []

    function add(row: Omit<FolderRow, 'id'>) {
      const id = keyOf(row.folder, row.path)
      const isOpen = expanded.has(id)
      shown.push({ ...row, id, expanded: row.kind === 'file' ? undefined : isOpen })
      const listing = isOpen ? listings.get(id) : undefined
      if (!listing) return
      const { folder } = row
      const level = row.level + 1
      for (const { kind, name, path } of listing.entries) {
        if (kind === 'file' && !options.files()) continue
        add({ kind, folder, path, level, label: name, parent: id, detail: path })
      }
      const label = noteOf(listing)
      if (label === undefined) return
      const note = { kind: 'note' as const, iconless: true, className: 'server-files-note' }
      shown.push({ ...note, id: `${id}\0note`, folder, path: row.path, level, label, parent: id })
    }

    const agents = start.value?.agents
    for (const { folder, label } of roots.value) {
      const isAgentsFolder = folder === agents
      add({
        kind: 'root',
        folder,
        path: '',
        level: options.level(),
        label,
        detail: folder,
        isAgentsFolder,
      })
    }
    return shown
  })

  const byId = computed(() => new Map(rows.value.map((row) => [row.id, row])))

  onMounted(() => reload())
  onScopeDispose(onPageSeen(() => void reload()))
  watch(environmentId, (id) => {
    start.value = places.get(id)
    expanded.clear()
    listings.clear()
    void reload()
  })
  onScopeDispose(() => {
    generation += 1
  })

  return {
    rows,
    rowOf: (id: string) => byId.value.get(id),
    /** Why there is nothing to show. */
    problem,
    reload,
    toggle,
    pathOf: ({ folder, path }: Pick<FolderRow, 'folder' | 'path'>) => absolutePath(folder, path),
  }
}
