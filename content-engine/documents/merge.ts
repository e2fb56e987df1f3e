/** Bringing together two documents that were written apart from one common earlier one. */

import { canonical } from '@zarvo/basics/json'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { differences } from './differences.ts'

/** A run of the earlier document's blocks, and what stands in its place. */
interface Change {
  at: number
  count: number
  blocks: string[]
}

/**
 * Merges by whole blocks. Where both sides changed the same block both of theirs stand, the other
 * side's first: words are rather doubled than lost.
 */
export function mergeDocuments(
  base: RichDocument,
  ours: RichDocument,
  theirs: RichDocument,
): RichDocument {
  const before = blocksOf(base)
  const blocks = merged(before, changesOf(before, ours), changesOf(before, theirs))
  const children = blocks.map((block) => JSON.parse(block))
  const editorState = JSON.stringify({ root: { ...rootOf(theirs), children } })
  return { version: 1, editorState }
}

function rootOf({ editorState }: RichDocument): { children: unknown[] } {
  return JSON.parse(editorState).root
}

function blocksOf(document: RichDocument): string[] {
  return rootOf(document).children.map(canonical)
}

/** Blocks that were changed one for one are changes of their own, each met by its counterpart. */
function changesOf(before: string[], document: RichDocument): Change[] {
  const after = blocksOf(document)
  return differences(before, after).flatMap(({ removed: { at, count }, inserted }) => {
    const blocks = after.slice(inserted.at, inserted.at + inserted.count)
    return count === blocks.length
      ? blocks.map((block, index) => ({ at: at + index, count: 1, blocks: [block] }))
      : [{ at, count, blocks }]
  })
}

function merged(before: string[], ours: Change[], theirs: Change[]): string[] {
  const known = new Set(theirs.map(canonical))
  const changes = [...theirs, ...ours.filter((change) => !known.has(canonical(change)))]
  const result: string[] = []
  let at = 0
  // What was put in before a block goes before what became of the block.
  for (const change of changes.toSorted(
    (one, other) => one.at - other.at || Math.sign(one.count) - Math.sign(other.count),
  )) {
    result.push(...before.slice(at, change.at), ...change.blocks)
    at = Math.max(at, change.at + change.count)
  }
  return [...result, ...before.slice(at)]
}
