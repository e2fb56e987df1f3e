/**
 * Hears of changes in the folders that windows have seen. Nothing else is watched: a folder may hold a
 * million files that nobody ever looks at, and the system has only so many watches for all programs.
 */

import { type FSWatcher, watch } from 'node:fs'
import { lstat, statfs } from 'node:fs/promises'
import { sep } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import type { Log } from '@zarvo/basics/log'
import { joinEntry, parentEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { FileChanges, FileWatching } from '@zarvo/contracts/daemon/workspace-events'
import { within } from '../base/within.ts'
import {
  DRAFT_NAME,
  errorCode,
  FileRefusal,
  inFolder,
  isEntryName,
  type ListedEntry,
  readFolder,
} from '../files/index.ts'

/** How long changes are gathered, and how long while they go on, in milliseconds. */
const MOMENT = 100
const WHILE = 500

/** When there are more events, the system may have left some out without a word. */
const MOST_EVENTS = 5000
/** When more files have changed, everything is simply looked at again. */
const MOST_FILES = 1000
const MOST_FOLDERS = 2000

/** Kinds of disks that other computers write to as well, of which this one hears nothing. */
const SHARED_DISKS = new Set([
  0x6969, 0x517b, 0xff534d42, 0xfe534d42, 0x01021997, 0x5346414f, 0x00c36400, 0x65735546,
])
const DISK_PATIENCE = 1000

/** Why a folder may have to go without a watch: the system has none left, or does not let it be read. */
const UNWATCHED = ['ENOSPC', 'EMFILE', 'EACCES']

/** Elsewhere the system watches a folder with all that lies in it, at no cost. */
const watchesSingly = process.platform === 'linux'

export class Shown {
  readonly #root: string
  readonly #tell: (changes: Omit<FileChanges, 'project'>) => void
  readonly #log: Log
  /** By their paths in the folder; those seen last come last. */
  readonly #watches = new Map<string, FSWatcher>()
  /** What stood in the folders that were listed. */
  readonly #names = new Map<string, string>()
  #git: FSWatcher | undefined
  #mode: FileWatching['mode']

  /** Tells the folder from another that has taken its place. */
  #id: number | undefined

  #events = 0
  #changed = new Set<string>()
  /** Names that came or went. */
  #moved = new Set<string>()
  #gathering: NodeJS.Timeout | undefined
  #toldAt = -Infinity

  constructor(root: string, tell: (changes: Omit<FileChanges, 'project'>) => void, log: Log) {
    this.#root = root
    this.#tell = tell
    this.#log = log
  }

  get watching(): FileWatching {
    return { state: 'ready', ...(this.#mode && { mode: this.#mode }) }
  }

  /** Finds out whether this disk tells of changes at all. */
  async start(): Promise<void> {
    let kind: number | undefined
    const look = async () => {
      this.#id = (await lstat(this.#root)).ino
      kind = (await statfs(this.#root)).type
    }
    // A disk at the other end of a broken line never answers.
    const isThere = await within(
      DISK_PATIENCE,
      look().catch(() => undefined),
    )
    if (!isThere || kind === undefined || SHARED_DISKS.has(kind)) this.#mode = 'off'
  }

  /**
   * Hears of a folder from now on, and of all above it, which may be moved away with it. To miss
   * nothing, call this before the folder is read.
   */
  async see(path: string): Promise<void> {
    if (this.#mode === 'off') return
    const folders = watchesSingly ? lineage(path) : ['']
    for (const folder of folders) {
      if (this.#watches.has(folder)) continue
      try {
        await inFolder(this.#root, folder, async (place) => this.#watch(folder, place.at()))
      } catch (failure) {
        if (!UNWATCHED.includes(errorCode(failure) ?? '')) throw failure
        this.#setMode('partial')
      }
    }
    for (const folder of folders.toReversed()) {
      const watcher = this.#watches.get(folder)
      this.#watches.delete(folder)
      if (watcher) this.#watches.set(folder, watcher)
    }
  }

  /** Notes what stands in a folder, so that windows need not list it again while only files change. */
  listed(path: string, entries: readonly ListedEntry[]): void {
    this.#names.set(path, digestOfNames(entries))
  }

  /** Hears from now on when other files are staged, or another commit is checked out. */
  seeGit(folder: string): void {
    if (this.#git || this.#mode === 'off') return
    const hear = (_: string, name: string | null) => {
      if (name === 'HEAD' || name === 'index') this.#gather()
    }
    try {
      this.#git = watch(folder, hear).on('error', () => undefined)
    } catch {
      // Whoever shows changes asks for them now and then as well.
    }
  }

  /** Tells of a file that changed unseen. */
  changed(path: string): void {
    this.#changed.add(path)
    this.#gather()
  }

  close(): void {
    clearTimeout(this.#gathering)
    this.#git?.close()
    this.#drop([...this.#watches.keys()])
  }

  #watch(folder: string, at: string): void {
    if (this.#watches.has(folder)) return
    const watcher = watch(at, { recursive: !watchesSingly }, (event, name) =>
      this.#hear(event, joinPath(folder, name?.replaceAll(sep, '/') ?? '')),
    )
    // It is gone, as the folder above it tells too.
    watcher.on('error', () => this.#drop([folder]))
    this.#watches.set(folder, watcher)

    const [oldest] = this.#watches.keys()
    if (this.#watches.size <= MOST_FOLDERS || oldest === undefined) return
    this.#drop([oldest])
    this.changed(oldest)
  }

  #setMode(mode: FileWatching['mode']): void {
    if (this.#mode === mode) return
    this.#mode = mode
    this.#tell({ files: [], fileWatching: this.watching })
  }

  #drop(folders: readonly string[]): void {
    for (const folder of folders) {
      this.#watches.get(folder)?.close()
      this.#watches.delete(folder)
    }
  }

  #hear(event: string, path: string): void {
    this.#events += 1
    const names = path.split('/')
    if (!names.every(isEntryName) || DRAFT_NAME.test(names.at(-1) ?? '')) return
    this.#changed.add(path)
    if (event === 'rename') this.#moved.add(path)
    this.#gather()
  }

  #gather(): void {
    const isGoingOn = performance.now() - this.#toldAt < WHILE
    this.#gathering ??= setTimeout(
      () => {
        this.#gathering = undefined
        this.#toldAt = performance.now()
        this.#pass().catch(this.#log.fault)
      },
      isGoingOn ? WHILE : MOMENT,
    )
  }

  /** Tells what was gathered, once all that was moved is watched again. */
  async #pass(): Promise<void> {
    const [events, changed, moved] = [this.#events, this.#changed, this.#moved]
    this.#events = 0
    this.#changed = new Set()
    this.#moved = new Set()
    if (!(await this.#isThere())) {
      this.#drop([...this.#watches.keys()])
      this.#names.clear()
      // Whoever opens the folder again means the one that is there by then.
      this.#id = undefined
      return this.#tell({ files: null, tree: true, error: new FileRefusal('not-found').message })
    }

    const isMuch = events > MOST_EVENTS || changed.size > MOST_FILES
    const isLost = (folder: string) => isMuch || lineage(folder).some((each) => moved.has(each))
    const lost = [...this.#watches.keys()].filter(isLost)
    this.#drop(lost)
    for (const folder of lost) await this.see(folder).catch(() => undefined)
    if (isMuch) {
      this.#names.clear()
      return this.#tell({ files: null, tree: true })
    }
    const tree = await this.#areOthersThere(new Set([...moved].map(parentEntry)))
    const files = [...changed].map((path) => joinEntry(this.#root, path))
    this.#tell({ files, ...(tree && { tree }) })
  }

  /** Whether the folder is still the one that was opened. */
  async #isThere(): Promise<boolean> {
    const now = await lstat(this.#root).catch(() => undefined)
    this.#id ??= now?.ino
    return now !== undefined && now.ino === this.#id
  }

  /** Whether the names in one of the listed folders are others than before. */
  async #areOthersThere(folders: Iterable<string>): Promise<boolean> {
    let areOthers = false
    for (const folder of folders) {
      const before = this.#names.get(folder)
      if (before === undefined) continue
      const entries = await inFolder(this.#root, folder, readFolder).catch(() => [])
      this.listed(folder, entries)
      areOthers ||= this.#names.get(folder) !== before
    }
    return areOthers
  }
}

/** The folders that lead to a path, the root first and the path itself last. */
function lineage(path: string): string[] {
  const names = path === '' ? [] : path.split('/')
  return [...names.keys(), names.length].map((count) => names.slice(0, count).join('/'))
}

const joinPath = (folder: string, name: string) => [folder, name].filter(Boolean).join('/')

function digestOfNames(entries: readonly ListedEntry[]): string {
  return digestOf(
    entries
      .map(({ kind, name }) => `${kind} ${name}`)
      .sort()
      .join('/'),
  )
}
