/**
 * The open folder, for plugins to read. They name files by their place in it, and read a text in parts:
 * the whole text is kept from its opening on, so that the parts belong together whatever happens to the
 * file.
 */
import { jsonBytes } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { joinEntry, relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import { pluginCardPath } from '@zarvo/contracts/daemon/primitives'
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'
import type { FolderEntries } from '@zarvo/plugin-sdk/answers'
import type { Broker } from '../plugins/index.ts'
import { anything, createBroker, isString, takes } from './broker.ts'

/** All but that of paths are for plugins from elsewhere. */
const LIMITS = {
  pathUnits: 2048,
  entries: 100,
  /** Of a page of entries, as JSON. */
  pageBytes: 49_152,
  texts: 4,
  textUnits: 16_777_216,
  sliceUnits: 8000,
} as const

/**
 * A broker compares the ID, generation and root with those it opened with. The name is not
 * compared, so a new name alone doesn't end its access.
 */
export interface FolderIdentity {
  id: string
  /** Another one each time that the folder is opened. */
  generation: string
  root: string
  name: string
}

/**
 * Both `list` and `read` get paths that start with the root, joined by the broker from what the
 * plugin named.
 */
export interface BrokerFolder {
  identity(): FolderIdentity | undefined
  list(path: string): Promise<readonly ProjectEntry[]>
  /** Fails for a file without text. */
  read(path: string): Promise<string>
}

/**
 * The identity is taken once, at opening, and `request` compares it before each method runs. Kept
 * texts belong to this broker alone. A core plugin is spared the limits on pages, texts and
 * slices, but not the path check.
 */
export function openPluginFolder(folder: BrokerFolder, isCore: boolean): Broker {
  const opened = folder.identity()
  if (!opened) throw new Error('Open a project first.')
  const { id, name, root, generation } = opened
  const texts = new Map<string, string>()
  let lastHandle = 0
  // Reads under way. With three texts kept and one being read, a further `openText` is refused,
  // although the map holds only three.
  let opening = 0
  let isDisposed = false

  /** What was read of one folder is never given out as another's. */
  function check(): void {
    const now = folder.identity()
    const isSame = now?.id === id && now.generation === generation && now.root === root
    if (isSame && !isDisposed) return
    texts.clear()
    throw new Error('Folder changed. Reload the plugin to read this folder.')
  }

  function pathOf(path: unknown): string {
    if (pluginCardPath(path, LIMITS.pathUnits)) return joinEntry(root, path)
    throw new Error('Use a project-relative path without traversal or Git metadata.')
  }

  async function list(path: unknown, offset: unknown) {
    const directory = path === '' ? root : pathOf(path)
    const from = offsetFrom(offset)
    const all = await folder.list(directory)
    // The folder may have changed while the list was awaited, so the check before the request is
    // not enough.
    check()
    const rest = all.slice(from)
    const entries: FolderEntries['entries'] = []
    let room: number = LIMITS.pageBytes
    for (const { file, name: shown, kind } of isCore ? rest : rest.slice(0, LIMITS.entries)) {
      const place = relativeEntry(file, root)
      if (!place) throw new Error('Directory entry escaped the project.')
      const entry = { path: place, name: shown, kind }
      // The extra byte is for the comma between entries in JSON.
      room -= jsonBytes(entry) + 1
      if (room < 0 && !isCore) break
      entries.push(entry)
    }
    // Without this error, `next` would equal the offset asked for, and a reader following it would
    // ask for the same page forever. An offset at or beyond the end leaves `rest` empty and gives
    // an empty page with `next` null.
    if (entries.length === 0 && rest.length > 0) {
      throw new Error('Directory entry exceeds the plugin message budget.')
    }
    const end = from + entries.length
    return { entries, next: end < all.length ? end : null }
  }

  async function openText(path: unknown) {
    const file = pathOf(path)
    if (!isCore && texts.size + opening >= LIMITS.texts) {
      throw new Error('Close a plugin text handle before opening another.')
    }
    opening += 1
    try {
      const text = await folder.read(file)
      // Also stops a text from being kept when the broker was disposed of during the read, as the
      // map has already been cleared by then.
      check()
      if (!isCore && text.length > LIMITS.textUnits) {
        throw new Error('Plugin text reads support up to 16 Mi characters per file.')
      }
      lastHandle += 1
      const handle = `text-${lastHandle}`
      texts.set(handle, text)
      return { id: handle, length: text.length }
    } finally {
      // A failed read gives its place back. After a good one the text is already in the map, so it
      // is counted without a gap.
      opening -= 1
    }
  }

  function readText(handle: unknown, offset: unknown): string {
    const text = isString(handle) ? texts.get(handle) : undefined
    if (text === undefined) {
      throw new Error('Text handle is closed or belongs to another activation.')
    }
    const from = offsetFrom(offset)
    // An offset beyond the end gives an empty string. The offset counts UTF-16 units, as does the
    // `length` that `openText` returned.
    return text.slice(from, isCore ? undefined : from + LIMITS.sliceUnits)
  }

  const broker = createBroker<'daemon.folder'>({
    unsupported: 'Unsupported daemon folder read operation.',
    methods: {
      info: takes([], () => ({ id, name })),
      list: takes([anything, anything], list),
      openText: takes([anything], openText),
      readText: takes([anything, anything], readText),
      closeText: takes([isString], (handle) => void texts.delete(handle)),
    },
  })
  return {
    async request(method, args) {
      check()
      return broker.request(method, args)
    },
    dispose() {
      // The flag comes on top of clearing, since reads still under way would otherwise put their
      // texts into the emptied map.
      isDisposed = true
      texts.clear()
    },
  }
}

function offsetFrom(offset: unknown): number {
  if (!isWhole(offset, 0)) throw new Error('Invalid text or directory offset.')
  return offset
}
