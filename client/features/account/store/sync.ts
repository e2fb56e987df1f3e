/**
 * The commands about this device's sync. Sync moves on its own in the local service, so whatever is
 * asked, the answer brings the whole status.
 */
import type { JsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type { AccountAnswer, SyncAttention, SyncStatus } from '@zarvo/contracts/daemon/account'

/** The states in which this device's content syncs. */
export const SYNCING = ['synced', 'syncing', 'offline', 'needs-attention'] as const

export function isSyncing(status: SyncStatus | undefined): boolean {
  return isOneOf(SYNCING, status?.state)
}

export type EarlierContentChoice = 'join' | 'set-aside'
export type AttentionChoice = 'retry' | 'keep'

type SyncCommand = JsonObject & { type: string }

interface SyncRoad {
  isSignedIn(): boolean
  /** Sends a command; `keep` takes over what the answer says. */
  ask(sync: SyncCommand): Promise<{ answer: AccountAnswer; keep: () => void }>
}

export function createSyncCommands({ isSignedIn, ask }: SyncRoad) {
  let sent = 0
  let refreshing: Promise<void> | undefined
  let again = false

  async function run(command: SyncCommand): Promise<SyncStatus | undefined> {
    sent++
    const { answer, keep } = await ask(command)
    keep()
    return answer.sync
  }

  /**
   * For commands that change nothing: once a later command has been sent, the status that comes along
   * is the older one. What was asked for is in the answer all the same.
   */
  async function read(command: SyncCommand): Promise<SyncStatus | undefined> {
    const place = ++sent
    const { answer, keep } = await ask(command)
    if (!answer.sync || place === sent) keep()
    return answer.sync
  }

  async function exported(command: SyncCommand): Promise<string> {
    const text = (await read(command))?.exported
    if (text === undefined) throw new Error('Nothing was exported.')
    return text
  }

  /** Reads what shows beside the content. All who ask during a read cause one more together. */
  function refreshSync(): Promise<void> {
    if (!isSignedIn()) return Promise.resolve()
    if (refreshing) {
      again = true
      return refreshing
    }
    const end = () => {
      refreshing = undefined
      if (!again) return
      again = false
      void refreshSync()
    }
    refreshing = read({ type: 'status', devices: false }).then(end, end)
    return refreshing
  }

  return {
    refreshSync,
    loadSync: () => run({ type: 'status' }),
    /** Makes the account's content ready on this device, again after a failure. */
    prepareSync: () => run({ type: 'prepare' }),
    /** Says what becomes of content that was saved here before the person had an account. */
    answerEarlier: (action: EarlierContentChoice) => run({ type: 'earlier-content', action }),
    removeDevice: (deviceId: string) => run({ type: 'remove-device', deviceId }),
    /** Brings a workspace that was just created or joined to this device at once. */
    refreshWorkspaces: () => run({ type: 'refresh-workspaces' }),

    /** Answers whether the item no longer needs attention. */
    async resolveAttention(
      { id, commitId }: SyncAttention,
      action: AttentionChoice,
    ): Promise<boolean> {
      const status = await run({ type: 'resolve-attention', id, commitId, action })
      return !status?.attention.some((item) => item.id === id && item.commitId === commitId)
    },
    /** Gives both versions of an item as JSON. */
    exportAttention: ({ id, commitId }: SyncAttention) =>
      exported({ type: 'export-attention', id, commitId }),
    /** Gives everything on this device that the cloud has not accepted, as JSON. */
    exportUnsent: () => exported({ type: 'export-unsent' }),

    /** Downloads a version of a file that another device added. */
    async fetchFile(versionId: string): Promise<NonNullable<SyncStatus['fetched']>> {
      const status = await read({ type: 'fetch-file', versionId })
      return status?.fetched ?? { versionId, done: false, problem: 'not-syncing' }
    },
  }
}
