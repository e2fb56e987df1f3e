/**
 * Writing a whole new content into an open page as a change of it: what stays the same is not
 * touched, and what changed a little is changed a little, so that people who write in the page
 * meanwhile lose neither their words nor their place.
 */

import { canonical } from '@zarvo/basics/json'
import { commonEnds } from '@zarvo/content-domain/shared-text'
import {
  $createParagraphNode,
  $getRoot,
  $isElementNode,
  $parseSerializedNode,
  type EditorState,
  type ElementNode,
  type LexicalNode,
  type SerializedLexicalNode,
} from 'lexical'
import { differences } from './differences.ts'

/** A node of a saved document; elements have children, and the others may have a text. */
interface SavedNode extends SerializedLexicalNode {
  children?: SavedNode[]
  text?: string
}

/** How many nodes ahead one is looked for that another can become. */
const NEAR = 50

/** Makes the page say what a saved editor state says; one without anything gets a paragraph. */
export function $rewriteRoot(present: EditorState, content: string): void {
  const { root } = JSON.parse(content) as { root: SavedNode }
  const page = $getRoot()
  $become(page, present.toJSON().root, root)
  if (page.isEmpty()) page.append($createParagraphNode())
}

function $become(node: LexicalNode, present: SavedNode, next: SavedNode): void {
  node.updateFromJSON(next)
  if ($isElementNode(node)) $rewriteChildren(node, present.children ?? [], next.children ?? [])
}

function $rewriteChildren(element: ElementNode, present: SavedNode[], next: SavedNode[]): void {
  const nodes = element.getChildren()
  // How many more children there are by now than there were.
  let more = 0
  const replace = (at: number, count: number, ...inserted: LexicalNode[]) => {
    element.splice(at + more, count, inserted)
    more += inserted.length - count
  }
  for (const { removed, inserted } of differences(present.map(canonical), next.map(canonical))) {
    const end = removed.at + removed.count
    let at = removed.at
    for (const wanted of next.slice(inserted.at, inserted.at + inserted.count)) {
      const near = present.slice(at, Math.min(end, at + NEAR))
      const skipped = near.findIndex((saved) => isAlike(saved, wanted))
      if (skipped < 0) {
        replace(at, 0, $parseSerializedNode(wanted))
        continue
      }
      replace(at, skipped)
      at += skipped
      $become(nodes[at]!, present[at]!, wanted)
      at += 1
    }
    replace(at, end - at)
  }
}

/** Whether one node can become another, which has most of the shorter text of the two. */
function isAlike(present: SavedNode, next: SavedNode): boolean {
  if (present.type !== next.type || present.type === 'zarvo-mention') return false
  const [before, after] = [textIn(present), textIn(next)]
  const { start, end } = commonEnds(before, after)
  return 2 * (start + end) >= Math.min(before.length, after.length)
}

function textIn({ text, children = [] }: SavedNode): string {
  return text ?? children.map(textIn).join('')
}
