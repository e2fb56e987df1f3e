/**
 * The other views of a shared document, in this window and in the others. They hear of every letter at
 * once, and of where the cursor stands, without the store between them.
 */
import { applyAwarenessUpdate, type Awareness, encodeAwarenessUpdate } from 'y-protocols/awareness'
import { applyUpdate, type Doc, encodeStateAsUpdate, encodeStateVector } from 'yjs'
import { onWritten, PEER } from './origins.ts'
import { isEmptyUpdate } from './updates.ts'

type Message =
  /** Somebody new shows the document, and has what the vector says. */
  | { type: 'hello'; vector: Uint8Array }
  | { type: 'update'; update: Uint8Array }
  /** Somebody goes, and could not save this any more; it is in the journal under the key. */
  | { type: 'left'; update: Uint8Array; key: string }
  | { type: 'awareness'; update: Uint8Array }

export function joinPeers(
  name: string,
  doc: Doc,
  awareness: Awareness,
  /** Whoever stays saves what another one left. */
  onLeft: (update: Uint8Array, key: string) => void,
) {
  const channel = new BroadcastChannel(name)
  const post = (message: Message) => channel.postMessage(message)
  /** What came before the editor showed the document, which can follow changes only from then on. */
  let early: Uint8Array[] | undefined = []

  function hear(update: Uint8Array): void {
    if (early) early.push(update)
    else applyUpdate(doc, update, PEER)
  }

  function greet(vector: Uint8Array): void {
    if (early) return
    const missing = encodeStateAsUpdate(doc, vector)
    if (!isEmptyUpdate(missing)) post({ type: 'update', update: missing })
    if (awareness.getLocalState()) tellPresence([awareness.clientID])
  }

  function tellPresence(clients: number[]): void {
    post({ type: 'awareness', update: encodeAwarenessUpdate(awareness, clients) })
  }

  channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
    if (data.type === 'hello') greet(data.vector)
    else if (data.type === 'awareness') applyAwarenessUpdate(awareness, data.update, PEER)
    else hear(data.update)
    if (data.type === 'left') onLeft(data.update, data.key)
  })
  onWritten(doc, (update) => post({ type: 'update', update }))
  awareness.on(
    'update',
    ({ added, updated, removed }: Record<string, number[]>, origin: unknown) => {
      if (origin !== PEER) tellPresence([...added!, ...updated!, ...removed!])
    },
  )

  return {
    /** The document shows: from now on it follows the others, and asks them for what it lacks. */
    meet(): void {
      const waiting = early ?? []
      early = undefined
      for (const update of waiting) applyUpdate(doc, update, PEER)
      post({ type: 'hello', vector: encodeStateVector(doc) })
    },
    leave: (update: Uint8Array, key: string) => post({ type: 'left', update, key }),
    close: () => channel.close(),
  }
}
