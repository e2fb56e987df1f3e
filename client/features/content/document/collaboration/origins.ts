/**
 * Where a change of a shared document comes from. All changes but these were made in this view, which
 * alone tells the others of them and saves them.
 */
import type { Doc, Transaction } from 'yjs'

/** What the document holds when it opens. The editor that shows it applies this under the same name. */
export const LOAD = 'load'
/** Another view, in this window or another one. */
export const PEER = Symbol('peer')
/** The store. */
export const STORE = Symbol('store')

function isOwn(origin: unknown): boolean {
  return origin !== LOAD && origin !== PEER && origin !== STORE
}

/**
 * Hears what is written here. Whoever listens has every change packed, and what a long document opens with
 * takes a while: it begins with the first change after that.
 */
export function onWritten(doc: Doc, listener: (update: Uint8Array) => void): void {
  const begin = ({ origin }: Transaction) => {
    if (origin === LOAD) return
    doc.off('beforeObserverCalls', begin)
    doc.on('update', (update: Uint8Array, from: unknown) => void (isOwn(from) && listener(update)))
  }
  doc.on('beforeObserverCalls', begin)
}
