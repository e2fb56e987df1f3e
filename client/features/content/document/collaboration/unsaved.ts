/**
 * What was written in one view of a shared document and is not saved yet. The journal has all of it
 * under a key of this view, and the store gets it once the person pauses.
 */
import { errorMessage } from '@zarvo/modules/errors'
import { bytesBase64 } from '@zarvo/modules/file-data'
import type { ShallowRef } from 'vue'
import type { DocumentChanges } from '../../navigation/index.ts'
import { merged } from './updates.ts'

export type CollaborationState = 'loading' | 'saving' | 'retained' | 'saved' | 'attention'

/** How long the person pauses before what they wrote is saved, in milliseconds. */
const PAUSE_MS = 650
/** The waits after saves that failed one after the other. */
const RETRY_MS = [1000, 2000, 5000, 15_000, 30_000]

export interface UnsavedOptions {
  id: string
  navigation: Pick<
    DocumentChanges,
    'documentUpdateKey' | 'keepDocumentUpdate' | 'releaseDocumentUpdate' | 'updateDocument'
  >
  state: ShallowRef<CollaborationState>
  /** Whether anything may be sent now. Call `schedule` when that changes. */
  mayStart: () => boolean
  /** Hears of every save that ended, whichever way. */
  onSent: () => void
  onError: (message: string) => void
}

export type Unsaved = ReturnType<typeof createUnsaved>

export function createUnsaved({
  id,
  navigation,
  state,
  mayStart,
  onSent,
  onError,
}: UnsavedOptions) {
  const key = navigation.documentUpdateKey(id, crypto.randomUUID())
  /** Written since the running save began, in order. */
  let waiting: Uint8Array[] = []
  let sending: Uint8Array | undefined
  /** By journal key: what gone views left there. Its updates are among those of this view. */
  const adopted = new Map<string, string>()
  let failures = 0
  let isClosed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function unconfirmed(): Uint8Array | undefined {
    // Each further letter then costs no more than the one before.
    const written = merged(waiting)
    if (written) waiting = [written]
    return merged([sending, written].filter((update) => update !== undefined))
  }

  let isKept = true
  let isKeeping = false
  /** While an entry is being written, one more write is enough for all that follows. */
  async function keep(): Promise<void> {
    isKept = false
    if (isKeeping) return
    isKeeping = true
    while (!isKept) {
      isKept = true
      const update = unconfirmed()
      await navigation
        .keepDocumentUpdate(key, update && bytesBase64(update))
        .catch((failure: unknown) => onError(errorMessage(failure)))
    }
    isKeeping = false
  }

  /** Entries that a save made superfluous. What their views wrote there since stays. */
  function release(entries: Iterable<[key: string, value: string]>): void {
    for (const [entry, value] of entries) {
      if (adopted.get(entry) === value) adopted.delete(entry)
      navigation.releaseDocumentUpdate(entry, value).catch(() => undefined)
    }
  }

  function schedule(pause = PAUSE_MS): void {
    clearTimeout(timer)
    if (!isClosed && waiting.length > 0 && mayStart()) timer = setTimeout(() => void send(), pause)
  }

  let running: Promise<void> | undefined
  const send = (): Promise<void> => (running ??= sendOnce().finally(() => (running = undefined)))

  async function sendOnce(): Promise<void> {
    clearTimeout(timer)
    const update = merged(waiting)
    if (isClosed || sending || !update) return
    sending = update
    waiting = []
    const carried = [...adopted]
    state.value = 'saving'
    const isSaved = await navigation.updateDocument(id, bytesBase64(update)).catch(() => false)
    // Whoever closes hands on what was on its way.
    if (isClosed) return
    sending = undefined
    if (isSaved) {
      failures = 0
      release(carried)
      state.value = waiting.length > 0 ? 'retained' : 'saved'
      void keep()
      schedule()
    } else {
      waiting.unshift(update)
      state.value = 'attention'
      const pause = RETRY_MS[failures]
      failures += 1
      if (pause !== undefined) schedule(pause)
    }
    onSent()
  }

  function add(update: Uint8Array): void {
    waiting.push(update)
    failures = 0
    if (state.value !== 'saving') state.value = 'retained'
    void keep()
    schedule()
  }

  return {
    add,
    /** Takes over what another view left in the journal. */
    adopt(entry: string, update: Uint8Array): void {
      adopted.set(entry, bytesBase64(update))
      add(update)
    },
    /** Writes all of it down again at once: the page may end before the running write does. */
    async keepNow(): Promise<void> {
      const update = unconfirmed()
      if (update) {
        await navigation.keepDocumentUpdate(key, bytesBase64(update)).catch(() => undefined)
      }
    },
    schedule,
    send,
    /** Saves all that is written by now. Answers whether that worked. */
    async sendAll(): Promise<boolean> {
      while (!isClosed && (sending || waiting.length > 0)) {
        await send()
        if (state.value === 'attention') return false
      }
      return true
    },
    isSending: () => sending !== undefined,

    /**
     * Saves without waiting for an answer, since the page may end first. Answers what that was: others
     * can save it too.
     */
    flush(): { update: Uint8Array; key: string } | undefined {
      const update = unconfirmed()
      if (!update) return undefined
      const value = bytesBase64(update)
      void navigation.updateDocument(id, value).then(
        (isSaved) => isSaved && release([[key, value], ...adopted]),
        () => undefined,
      )
      return { update, key }
    },
    close(): void {
      isClosed = true
      clearTimeout(timer)
    },
  }
}
