import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { applyTextDiff } from './shared-text.ts'

/** The text that two changes of a text give together. Where they meet, the first one comes first. */
export function mergeTexts(base: string, ...changed: [string, string]): string {
  const docs = changed.map((text, index) => {
    const doc = new Doc()
    doc.clientID = 1
    doc.getText().insert(0, base)
    doc.clientID = 2 + index
    applyTextDiff(doc.getText(), text, undefined)
    return doc
  })
  const merged = new Doc()
  for (const doc of docs) applyUpdate(merged, encodeStateAsUpdate(doc))
  return merged.getText().toString()
}
