/**
 * What the library's undo gets wrong in a shared document, set right around it. It writes anew what it
 * brings back. In a block that comes back too, words would be missing without this, or stand in another
 * order for everybody else.
 */
import {
  createID,
  type Doc,
  getItemCleanEnd,
  getItemCleanStart,
  Item,
  type Transaction,
  type UndoManager,
} from 'yjs'

export function repairUndo(doc: Doc, undoManager: UndoManager): () => void {
  const ofUndo = (repair: (transaction: Transaction) => void) => (transaction: Transaction) => {
    if (transaction.origin === undoManager) repair(transaction)
  }
  const before = ofUndo(partAlike)
  // The others are told only after this.
  const after = ofUndo(nameNeighbours)
  doc.on('beforeTransaction', before)
  doc.on('afterTransaction', after)
  return () => {
    doc.off('beforeTransaction', before)
    doc.off('afterTransaction', after)
  }
}

/**
 * Parts every run of letters that an undo brought back where the run is parted from which it came, and
 * the other way round. The library takes a whole run for the place of any letter in it, and overlooks
 * what it parts itself while it goes through them.
 */
function partAlike(transaction: Transaction): void {
  const { store } = transaction.doc
  const runs = () => [...store.clients.values()].flat()
  let count: number
  do {
    const present = runs()
    count = present.length
    for (const run of present) {
      if (!(run instanceof Item) || !run.redone) continue
      const { id, length, redone } = run
      getItemCleanEnd(transaction, store, createID(redone.client, redone.clock + length - 1))
      for (let at = 0; at < length;) {
        getItemCleanStart(transaction, createID(id.client, id.clock + at))
        at += getItemCleanStart(transaction, createID(redone.client, redone.clock + at)).length
      }
    }
  } while (runs().length > count)
}

/**
 * Names for all that a transaction wrote the neighbours that it had when it was written. The library may
 * name one on the right that stands on the left.
 */
function nameNeighbours({ doc: { clientID, store }, beforeState }: Transaction): void {
  const start = beforeState.get(clientID) ?? 0
  // The last one goes first, and is left out for those before it.
  const lefts = new Map<Item | null, Item | null>()
  const rights = new Map<Item | null, Item | null>()
  for (const item of (store.clients.get(clientID) ?? []).toReversed()) {
    if (item.id.clock < start) break
    // Properties have no place among their neighbours.
    if (!(item instanceof Item) || item.parentSub !== null) continue
    const left = lefts.has(item) ? (lefts.get(item) ?? null) : item.left
    const right = rights.has(item) ? (rights.get(item) ?? null) : item.right
    item.origin = left && left.lastId
    item.rightOrigin = right && right.id
    rights.set(left, right)
    lefts.set(right, left)
  }
}
