/** One item's shared document for as long as one view shows it. */
import type { DocumentState } from '@zarvo/content-domain/answers'
import { Pauses } from '@zarvo/basics/pauses'
import { bytesBase64, contentBytes } from '@zarvo/modules/file-data'
import { Awareness, removeAwarenessStates } from 'y-protocols/awareness'
import { applyUpdate, Doc, encodeStateVector, type Transaction } from 'yjs'
import type { DocumentChanges } from '../../navigation/index.ts'
import { LOAD, onWritten, STORE } from './origins.ts'
import { joinPeers } from './peers.ts'
import { createUnsaved, type UnsavedOptions } from './unsaved.ts'
import { merged } from './updates.ts'

/** The store takes no longer description of what somebody has; without one it answers the whole document. */
const MAX_VECTOR_BYTES = 64 * 1024

/** Others see a person's cursor in one of these; white text on it can be read. */
const COLORS = [
  '#c4314b',
  '#b4540a',
  '#4d7c0f',
  '#0f766e',
  '#0369a1',
  '#4f46e5',
  '#9333ea',
  '#be185d',
] as const

export interface OpenDocumentOptions extends Omit<UnsavedOptions, 'onSent' | 'navigation'> {
  navigation: UnsavedOptions['navigation'] & Pick<DocumentChanges, 'documentState'>
  /** Joins the views of this item. */
  channel: string
  saved: DocumentState
  /** What views that are gone left in the journal. */
  kept: readonly [key: string, update: string][]
  /** The item's newest revision that this window knows. */
  revision: () => number
}

export type OpenDocument = ReturnType<typeof openDocument>

export function openDocument(options: OpenDocumentOptions) {
  const { id, navigation, channel, saved, kept, revision } = options
  const doc = new Doc()
  const awareness = new Awareness(doc)
  const unsaved = createUnsaved({ ...options, onSent: () => void follow() })
  const peers = joinPeers(channel, doc, awareness, (update, key) => unsaved.adopt(key, update))
  const left = kept.map(([key, update]) => [key, contentBytes(update)] as const)

  /** The editor shows the document; before that it can follow no change. */
  let isShown = false
  let isClosed = false
  let known = saved.revision
  let isReading = false
  const pauses = new Pauses(1000, 30_000)
  let timer: ReturnType<typeof setTimeout> | undefined

  onWritten(doc, unsaved.add)
  doc.on('afterAllTransactions', (_, transactions: Transaction[]) => {
    if (isShown || !transactions.some(({ origin }) => origin === LOAD)) return
    isShown = true
    peers.meet()
    void follow()
  })

  /** Reads what the store has and this view lacks, such as what an agent wrote. */
  async function follow(): Promise<void> {
    const newest = revision()
    // A view's own save raises the revision too; what is on its way is looked at when it has come.
    if (!isShown || isClosed || isReading || unsaved.isSending() || newest <= known) return
    clearTimeout(timer)
    isReading = true
    try {
      const vector = encodeStateVector(doc)
      const answer = await navigation.documentState(
        id,
        vector.length <= MAX_VECTOR_BYTES ? bytesBase64(vector) : undefined,
      )
      if (isClosed) return
      applyUpdate(doc, contentBytes(answer.state), STORE)
      known = Math.max(known, newest, answer.revision)
      pauses.reset()
    } catch {
      if (!isClosed) timer = setTimeout(() => void follow(), pauses.next())
      return
    } finally {
      isReading = false
    }
    void follow()
  }

  function flush(): void {
    const left = unsaved.flush()
    if (left) peers.leave(left.update, left.key)
  }

  for (const [key, update] of left) unsaved.adopt(key, update)

  return {
    doc,
    awareness,
    format: saved.format,
    /** The document as one update, with what was not saved before. */
    initial: merged([contentBytes(saved.state), ...left.map(([, update]) => update)])!,
    color: COLORS[doc.clientID % COLORS.length]!,
    follow,
    schedule: unsaved.schedule,
    save: unsaved.send,
    saveAll: unsaved.sendAll,
    keepNow: unsaved.keepNow,
    flush,
    close(): void {
      clearTimeout(timer)
      // The others hear that the cursor is gone.
      removeAwarenessStates(awareness, [doc.clientID], 'closed')
      flush()
      isClosed = true
      unsaved.close()
      awareness.destroy()
      peers.close()
      doc.destroy()
    },
  }
}
