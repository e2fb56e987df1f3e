/** The texts of files as shared documents. */

import { applyTextDiff, TEXT_ROOT } from '@zarvo/content-domain/shared-text'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { writeAs } from './encoding.ts'
import type { Shared, Updated } from './index.ts'

function opened(state: Uint8Array | undefined): Doc {
  const doc = new Doc()
  if (state) applyUpdate(doc, state)
  return doc
}

function contentOf(doc: Doc): Shared {
  return { state: encodeStateAsUpdate(doc), content: doc.getText(TEXT_ROOT).toString() }
}

/** What a document says. */
export function read(state: Uint8Array): string {
  return contentOf(opened(state)).content
}

/** Takes in what somebody wrote elsewhere. */
export function update(state: Uint8Array, change: Uint8Array): Updated {
  const doc = opened(state)
  const before = contentOf(doc).content
  applyUpdate(doc, change)
  const shared = contentOf(doc)
  const lacks = doc.store.pendingStructs !== null
  return { ...shared, isNew: shared.content !== before, lacks }
}

/** Writes a whole text into a document, or into a new one. */
export function write(itemId: string, state: Uint8Array | undefined, text: string): Shared {
  const doc = opened(state)
  writeAs(doc, itemId, text)
  applyTextDiff(doc.getText(TEXT_ROOT), text, undefined)
  return contentOf(doc)
}
