/** How shared documents are written down. */

import { createHash } from 'node:crypto'
import {
  applyUpdate,
  diffUpdate,
  Doc,
  encodeSnapshot,
  encodeStateAsUpdate,
  encodeStateVectorFromUpdate,
  snapshot,
} from 'yjs'

/**
 * Raise it whenever the packages of the editor change what they write. Documents that were made
 * apart from one another have to be equal to the last byte, or merging them doubles their text.
 */
const SEED_VERSION = '1'

/**
 * Makes the next changes of a document those of a writer who follows from the document and from
 * what is written: the same change to the same document then gives the same bytes in every process
 * and on every device, and no other change is ever taken for it.
 */
export function writeAs(doc: Doc, itemId: string, written: string | Uint8Array): void {
  const digest = createHash('sha256')
  for (const part of [SEED_VERSION, itemId, encodeSnapshot(snapshot(doc)), written]) {
    digest.update(`${part.length}:`).update(part)
  }
  doc.clientID = digest.digest().readUInt32BE()
}

export function merged(state: Uint8Array, change: Uint8Array): Uint8Array {
  const doc = new Doc()
  applyUpdate(doc, state)
  applyUpdate(doc, change)
  return encodeStateAsUpdate(doc)
}

export function vectorOf(state: Uint8Array): Uint8Array {
  return encodeStateVectorFromUpdate(state)
}

/** What was added to a document between two of its states. */
export function addedSince(before: Uint8Array, state: Uint8Array): Uint8Array {
  return diffUpdate(state, encodeStateVectorFromUpdate(before))
}

/** What somebody lacks of a document who has what their state vector says. */
export function missingIn(stateVector: Uint8Array, state: Uint8Array): Uint8Array {
  return diffUpdate(state, stateVector)
}
