/**
 * Where the window keeps what it knows of plugins: the installed ones, and small values by owner and
 * key. Everything is read once and then answered from here until something changes.
 */
import { fieldsOf, plainCopy } from '@zarvo/basics/json'
import { Listeners } from '@zarvo/basics/listeners'
import { Queues } from '@zarvo/basics/queue'
import { isBlank } from '@zarvo/basics/text'
import { MAX_CLIENT_PLUGIN_DATA_BYTES } from '@zarvo/contracts/daemon/bridge'
import type { PluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage'
import { pluginIdentity } from '@zarvo/contracts/daemon/primitives'
import type { ClientPluginBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import { isSameBundle, type PluginBundle, validateBundle } from '@zarvo/plugin-sdk/bundle'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'

export interface InstallRecord {
  bundle: PluginBundle
  enabled: boolean
}

/** An install that this build cannot load. It can only be removed, or replaced by one that works. */
export interface UnloadablePlugin {
  id: string
  name: string
  enabled: boolean
  /** What is wrong with it, in a sentence. */
  problem: string
}

export type SavedInstall = InstallRecord | UnloadablePlugin

const INSTALLS = 'installs'
const valueKey = (owner: string, key: string) => JSON.stringify([owner, key])

export class DaemonPluginStorage {
  readonly #bridge: ClientPluginBridge
  /** What was read or saved last, by its name here. */
  readonly #known = new Map<string, Promise<unknown>>()
  readonly #writes = new Queues()
  readonly #listeners = new Listeners<void>()
  #unfollow: (() => void) | undefined
  /** How often everything known became doubtful. */
  #doubts = 0
  /** As they were read last. Those that are still the same need no check: it takes long for large ones. */
  #checked: readonly InstallRecord[] = []

  constructor(bridge: ClientPluginBridge) {
    this.#bridge = bridge
  }

  /** Calls back whenever another client may have changed something. Answers how to stop. */
  subscribe(listener: () => void): () => void {
    const leave = this.#listeners.add(listener)
    this.#unfollow ??= this.#bridge.subscribe(() => this.invalidate())
    return () => {
      leave()
      if (this.#listeners.size > 0) return
      this.#unfollow?.()
      this.#unfollow = undefined
    }
  }

  invalidate(): void {
    this.#doubts += 1
    this.#known.clear()
    this.#listeners.tell()
  }

  async list(): Promise<SavedInstall[]> {
    const installs = await this.#read(INSTALLS, async () => {
      const records = (await this.#bridge.request({ method: 'list' })) as unknown[]
      const read = records.flatMap((record) => savedInstall(record, this.#checked) ?? [])
      this.#checked = read.filter((install) => 'bundle' in install)
      return read
    })
    return plainCopy(installs)
  }

  /** The bundle comes from anywhere and is checked. */
  async put({ bundle, enabled }: { bundle: unknown; enabled: boolean }): Promise<void> {
    const record = { bundle: validateBundle(bundle), enabled }
    const { id } = record.bundle.manifest
    await this.#write(id, { method: 'put', record }, INSTALLS, () =>
      this.#changeInstalls((installs) => [...withoutPlugin(installs, id), record]),
    )
  }

  /** The values that the plugin kept stay. */
  async remove(id: string): Promise<void> {
    await this.#write(id, { method: 'remove', id }, INSTALLS, () =>
      this.#changeInstalls((installs) => withoutPlugin(installs, id)),
    )
  }

  /** Null where nothing is kept. Only the application's own plugins may keep values of any size. */
  async get(owner: string, key: string, unbounded = false): Promise<unknown> {
    const value = await this.#read(valueKey(owner, key), async () => {
      const kept = await this.#bridge.request({ method: 'get', owner, key })
      return jsonValue(kept ?? null, unbounded ? Infinity : MAX_CLIENT_PLUGIN_DATA_BYTES)
    })
    return plainCopy(value)
  }

  async set(owner: string, key: string, given: unknown, unbounded = false): Promise<void> {
    const value = jsonValue(given, unbounded ? Infinity : MAX_CLIENT_PLUGIN_DATA_BYTES)
    const request = { method: 'set', owner, key, value, ...(unbounded && { unbounded }) } as const
    const name = valueKey(owner, key)
    await this.#write(owner, request, name, () => this.#known.set(name, Promise.resolve(value)))
  }

  /** Readers at the same time share one request; one that failed is asked again. */
  #read<Value>(name: string, ask: () => Promise<Value>): Promise<Value> {
    return (this.#known.get(name) as Promise<Value> | undefined) ?? this.#keep(name, ask())
  }

  #keep<Value>(name: string, value: Promise<Value>): Promise<Value> {
    this.#known.set(name, value)
    value.catch(() => {
      if (this.#known.get(name) === value) this.#known.delete(name)
    })
    return value
  }

  #changeInstalls(change: (installs: SavedInstall[]) => SavedInstall[]): void {
    const known = this.#known.get(INSTALLS) as Promise<SavedInstall[]> | undefined
    if (known) void this.#keep(INSTALLS, known.then(change))
  }

  /** Saves after the owner's earlier writes, and remembers what was saved. */
  #write(
    owner: string,
    request: PluginStorageRequest,
    name: string,
    remember: () => void,
  ): Promise<void> {
    return this.#writes.run(owner, async () => {
      const doubts = this.#doubts
      await this.#bridge.request(request)
      // Another client may have written after this one: then only a new read tells.
      if (doubts === this.#doubts) remember()
      else this.#known.delete(name)
    })
  }
}

export function storedPluginId(install: SavedInstall): string {
  return 'bundle' in install ? install.bundle.manifest.id : install.id
}

const withoutPlugin = (installs: SavedInstall[], id: string) =>
  installs.filter((install) => storedPluginId(install) !== id)

/**
 * A record as this build can use it; nothing when it could not even be removed. `checked` are records that
 * were read before.
 */
export function savedInstall(
  record: unknown,
  checked: readonly InstallRecord[] = [],
): SavedInstall | undefined {
  const { bundle, enabled: isEnabled } = fieldsOf(record)
  const enabled = isEnabled === true
  const { id, name } = fieldsOf(fieldsOf(bundle).manifest)
  const before = checked.find((install) => install.bundle.manifest.id === id)
  if (before && isSameBundle(before.bundle, bundle)) return { bundle: before.bundle, enabled }
  try {
    return { bundle: validateBundle(bundle), enabled }
  } catch (failure) {
    if (!pluginIdentity(id)) {
      // One such record must not take all the others with it.
      console.error('A stored plugin has no usable id.', failure)
      return undefined
    }
    const isNamed = typeof name === 'string' && !isBlank(name)
    return { id, name: isNamed ? name.slice(0, 120) : id, enabled, problem: errorMessage(failure) }
  }
}
