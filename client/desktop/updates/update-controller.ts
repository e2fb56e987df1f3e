/**
 * Keeps the application current: follows the chosen release channel, downloads what it finds, and
 * installs it when the person says so. Everything it knows is one state that the page shows.
 */
import type { AppUpdater } from 'electron-updater'
import { Listeners } from '@zarvo/basics/listeners'
import type { AppUpdateState } from '@zarvo/contracts/daemon/shell'
import { readUpdateChannel, updateChannel, writeUpdateChannel } from './update-channel.ts'

const FIRST_CHECK = 10_000
const NEXT_CHECK = 4 * 60 * 60 * 1000

/** The updater's codes for a channel on which nothing has been published yet. */
const NO_RELEASE = [
  'ERR_UPDATER_CHANNEL_FILE_NOT_FOUND',
  'ERR_UPDATER_LATEST_VERSION_NOT_FOUND',
  'ERR_UPDATER_NO_PUBLISHED_VERSIONS',
]

/** The part of the platform's updater that is used here. */
export type Updater = Pick<
  AppUpdater,
  | 'allowDowngrade'
  | 'autoDownload'
  | 'autoInstallOnAppQuit'
  | 'channel'
  | 'checkForUpdates'
  | 'logger'
  | 'on'
  | 'quitAndInstall'
>

export interface UpdateOptions {
  version: string
  channelFile: string
  /** Why this application gets no updates, if it gets none. */
  unavailable: AppUpdateState['reason']
  createUpdater: () => Promise<Updater>
}

export class UpdateController {
  readonly #options: UpdateOptions
  readonly #listeners = new Listeners<AppUpdateState>()
  #state: AppUpdateState
  #updater: Updater | undefined

  constructor(options: UpdateOptions) {
    this.#options = options
    this.#state = { version: options.version, channel: 'stable', status: 'unavailable' }
  }

  async start(): Promise<void> {
    const { channelFile, version, unavailable, createUpdater } = this.#options
    this.#set({ channel: readUpdateChannel(channelFile, version) })
    if (unavailable) return this.#set({ reason: unavailable })
    const updater = await createUpdater()
    updater.autoDownload = true
    updater.autoInstallOnAppQuit = false
    updater.logger = null
    this.#updater = updater
    this.#followChannel()
    this.#followEvents(updater)
    this.#set({ status: 'idle' })
    this.#checkAfter(FIRST_CHECK)
  }

  state(): AppUpdateState {
    return this.#state
  }

  onState(listener: (state: AppUpdateState) => void): () => void {
    return this.#listeners.add(listener)
  }

  /** Looks for an update, unless one is being looked for, downloaded or ready. */
  async check(): Promise<AppUpdateState> {
    const busy = ['checking', 'downloading', 'ready'].includes(this.#state.status)
    if (!this.#updater || busy) return this.#state
    try {
      const found = await this.#updater.checkForUpdates()
      // A download that fails is told by the updater's own event as well.
      found?.downloadPromise?.catch(() => undefined)
    } catch (failure) {
      this.#fail(failure, 'error')
    }
    return this.#state
  }

  async setChannel(value: unknown): Promise<AppUpdateState> {
    const channel = updateChannel(value)
    if (!channel) throw new Error('Choose the stable or beta channel.')
    await writeUpdateChannel(this.#options.channelFile, channel)
    this.#set({ channel })
    this.#followChannel()
    return this.check()
  }

  /** Quits, installs the downloaded version and starts it. */
  install(): void {
    if (!this.#updater || this.#state.status !== 'ready') {
      throw new Error('No update is ready to install.')
    }
    this.#updater.quitAndInstall(false, true)
  }

  #followChannel(): void {
    if (!this.#updater) return
    this.#updater.channel = this.#state.channel === 'beta' ? 'beta' : 'latest'
    // The updater allows downgrades whenever a channel is set.
    this.#updater.allowDowngrade = false
  }

  #followEvents(updater: Updater): void {
    const now = () => new Date().toISOString()
    updater.on('checking-for-update', () => this.#set({ status: 'checking', failure: undefined }))
    updater.on('update-not-available', () =>
      this.#set({ status: 'idle', available: undefined, percent: undefined, checkedAt: now() }),
    )
    updater.on('update-available', ({ version: available }) =>
      this.#set({ status: 'downloading', available, percent: 0, checkedAt: now() }),
    )
    updater.on('download-progress', ({ percent }) =>
      this.#set({ status: 'downloading', percent: Math.floor(percent) }),
    )
    updater.on('update-downloaded', ({ version: available }) =>
      this.#set({ status: 'ready', available, percent: 100 }),
    )
    updater.on('error', (failure) =>
      this.#fail(failure, this.#state.status === 'ready' ? 'ready' : 'error'),
    )
  }

  #fail(failure: unknown, status: 'ready' | 'error'): void {
    const { code = '', message = String(failure) } = failure as { code?: string; message?: string }
    this.#set({
      status,
      failure: NO_RELEASE.includes(code) ? { kind: 'no-release' } : { kind: 'updater', message },
      checkedAt: new Date().toISOString(),
    })
  }

  #checkAfter(delay: number): void {
    const again = () => this.#checkAfter(NEXT_CHECK)
    setTimeout(() => void this.check().then(again), delay).unref()
  }

  #set(patch: Partial<AppUpdateState>): void {
    this.#state = { ...this.#state, ...patch }
    this.#listeners.tell(this.#state)
  }
}
