/** Takes in an outside change of a document without touching the blocks that it left as they are. */
import {
  $isElementNode,
  $parseSerializedNode,
  type ElementNode,
  type LexicalNode,
  type SerializedElementNode,
  type SerializedLexicalNode,
} from 'lexical'

/**
 * Makes an element's children what `next` says. `current` is how they are written now. Equal
 * children keep their nodes, so a caret in them stays and the page does not draw them again.
 */
export function mergeDocumentChildren(
  parent: ElementNode,
  current: readonly SerializedLexicalNode[],
  next: readonly SerializedLexicalNode[],
): void {
  const children = parent.getChildren()
  for (const [index, child] of children.entries()) {
    const wanted = next[index]
    if (wanted) mergeNode(child, current[index], wanted)
    else child.remove(true)
  }
  parent.append(...next.slice(children.length).map($parseSerializedNode))
}

function mergeNode(
  node: LexicalNode,
  current: SerializedLexicalNode | undefined,
  next: SerializedLexicalNode,
): void {
  if (JSON.stringify(current) === JSON.stringify(next)) return
  if ($isElementNode(node) && isElement(current) && isElement(next) && sameShell(current, next)) {
    mergeDocumentChildren(node, current.children, next.children)
  } else node.replace($parseSerializedNode(next))
}

function isElement(node: SerializedLexicalNode | undefined): node is SerializedElementNode {
  return node !== undefined && 'children' in node && Array.isArray(node.children)
}

function sameShell(one: SerializedElementNode, other: SerializedElementNode): boolean {
  return JSON.stringify({ ...one, children: [] }) === JSON.stringify({ ...other, children: [] })
}
