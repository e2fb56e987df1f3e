/**
 * Where a change of a shared document comes from. All changes but these were made in this view, which
 * alone tells the others of them and saves them.
 */

/** What the document holds when it opens. The editor that shows it applies this under the same name. */
export const LOAD = 'load'
/** Another view, in this window or another one. */
export const PEER = Symbol('peer')
/** The store. */
export const STORE = Symbol('store')

export function isOwn(origin: unknown): boolean {
  return origin !== LOAD && origin !== PEER && origin !== STORE
}
