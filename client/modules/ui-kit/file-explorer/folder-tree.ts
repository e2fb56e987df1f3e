/**
 * What the explorer knows of its folder: which folders are open, and what has been listed of them, one
 * folder at a time. Answers that a refresh has overtaken are dropped, and a refresh shows as a whole.
 */
import { joinEntry, relativeEntry, withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { SourceBridge } from '../../daemon-bridge/index.ts'
import { errorMessage } from '../../errors/index.ts'
import { treeRows, type Listings } from './rows.ts'

export type FolderBridge = Pick<SourceBridge, 'listDirectory'>

export type FolderTree = ReturnType<typeof useFolderTree>

export function useFolderTree(options: {
  /** The root as an entry. */
  root: () => ProjectEntry
  /** Whether the root is open to begin with. */
  opensRoot: boolean
  bridge: () => FolderBridge
}) {
  const initiallyExpanded = () => new Set(options.opensRoot ? [options.root().file] : [])

  const listings = shallowRef<Listings>(new Map())
  const expanded = shallowRef<ReadonlySet<string>>(initiallyExpanded())
  /** The folders that are being listed. */
  const loading = shallowRef<ReadonlySet<string>>(new Set())
  const error = ref('')
  const rows = computed(() => treeRows(options.root(), listings.value, expanded.value))

  const pending = new Map<string, Promise<void>>()
  /** Goes up with every refresh: what was asked for before it no longer counts. */
  let generation = 0
  /** Goes up with every reveal and refresh: an earlier reveal stops. */
  let revelation = 0

  async function read(directory: string): Promise<ProjectEntry[]> {
    const answer = await options.bridge().listDirectory(directory)
    if (!answer.ok) throw new Error(answer.error)
    return answer.value
  }

  /** Lists a folder that has not been listed yet. */
  function load(directory: string): Promise<void> {
    return listings.value.has(directory) ? Promise.resolve() : list(directory)
  }

  /** Whoever asks for a folder while it is being listed gets the same listing. */
  function list(directory: string): Promise<void> {
    const running = pending.get(directory)
    if (running) return running
    const asked = generation
    loading.value = new Set(loading.value).add(directory)
    const listing = read(directory).then(
      (entries) => {
        if (asked !== generation) return
        listings.value = new Map(listings.value).set(directory, entries)
        finish(directory)
      },
      (failure: unknown) => {
        if (asked !== generation) return
        error.value = errorMessage(failure)
        finish(directory)
      },
    )
    pending.set(directory, listing)
    return listing
  }

  function finish(directory: string) {
    pending.delete(directory)
    loading.value = new Set([...loading.value].filter((other) => other !== directory))
  }

  /**
   * Lists all open folders again. `settle` changes what has to change in the same instant as the rows.
   */
  async function refresh(settle?: () => void): Promise<void> {
    const asked = ++generation
    revelation++
    pending.clear()
    loading.value = new Set()
    error.value = ''
    const listed = new Map<string, ProjectEntry[]>()
    const failed = new Map<string, string>()

    // Goes on until nothing is left, because the person may open folders meanwhile.
    for (;;) {
      const due = openFolders(listed).filter(
        (directory) => !listed.has(directory) && !failed.has(directory),
      )
      if (due.length === 0 || asked !== generation) break
      await Promise.all(
        due.map((directory) =>
          read(directory).then(
            (entries) => listed.set(directory, entries),
            (failure: unknown) => failed.set(directory, errorMessage(failure)),
          ),
        ),
      )
    }

    if (asked === generation) {
      // A folder that cannot be read stays as it was, and keeps no other one from being up to date.
      listings.value = failed.size > 0 ? new Map([...listings.value, ...listed]) : listed
      error.value = [...failed.values()][0] ?? ''
    }
    settle?.()
  }

  /** The open folders that can be reached from the root through `listed` ones. */
  function openFolders(listed: Listings): string[] {
    const found = [options.root().file].filter((root) => expanded.value.has(root))
    for (const directory of found) {
      for (const { file, kind } of listed.get(directory) ?? []) {
        if (kind === 'directory' && expanded.value.has(file)) found.push(file)
      }
    }
    return found
  }

  /** Opens the folders down to a file; whether it was found, and nothing else came in between. */
  async function reveal(file: string): Promise<boolean> {
    const asked = ++revelation
    const root = options.root().file
    const path = relativeEntry(file, root)
    if (path === null) return false
    await load(root)
    if (path === '') return false

    let folder = root
    for (const name of path.split('/').slice(0, -1)) {
      if (asked !== revelation) return false
      const next = listings.value
        .get(folder)
        ?.find((entry) => entry.kind === 'directory' && entry.name === name)
      if (!next) return false
      expand(folder)
      folder = next.file
      await load(folder)
    }
    if (asked !== revelation) return false
    expand(folder)
    // The file may be newer than what is known of its folder, whose rows stay until the answer.
    if (!listings.value.get(folder)?.some((entry) => entry.file === file)) await list(folder)
    return asked === revelation
  }

  function expand(directory: string) {
    if (!expanded.value.has(directory)) expanded.value = new Set(expanded.value).add(directory)
  }

  function collapse(directory: string) {
    expanded.value = new Set([...expanded.value].filter((other) => other !== directory))
  }

  function collapseAll() {
    expanded.value = initiallyExpanded()
  }

  /** A renamed folder is as open as it was, and so is everything in it. */
  function expandAs(former: string, renamed: string) {
    const moved = [...expanded.value].flatMap((directory) => {
      const path = relativeEntry(directory, former)
      return path === null ? [] : joinEntry(renamed, path)
    })
    expanded.value = new Set([...expanded.value, ...moved])
  }

  /** Forgets what was open in an entry that is no more. */
  function forget(entry: string) {
    expanded.value = new Set([...expanded.value].filter((file) => !withinEntry(file, entry)))
  }

  onScopeDispose(() => {
    generation++
    revelation++
  })

  return {
    rows,
    expanded,
    loading,
    error,
    load,
    refresh,
    reveal,
    expand,
    collapse,
    collapseAll,
    expandAs,
    forget,
  }
}
