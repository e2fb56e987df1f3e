/** Tells where a page has its nodes in another order than before, so that nobody looks through all of it. */
import { $isElementNode, type LexicalNode, type NodeKey } from 'lexical'

type Nodes = Pick<ReadonlyMap<NodeKey, LexicalNode>, 'get'>

/** Of what an update touched: the elements whose children came, went or moved. */
export function reorderedElements(
  before: Nodes,
  after: Nodes,
  touched: Iterable<NodeKey>,
): Set<NodeKey> {
  const reordered = new Set<NodeKey>()
  for (const key of touched) {
    const [node, former] = [after.get(key), before.get(key)]
    if (!node) continue
    const hasMoved = node.__prev !== former?.__prev || node.__next !== former.__next
    if (hasMoved && node.__parent !== null) reordered.add(node.__parent)
    if (!$isElementNode(node) || !$isElementNode(former)) continue
    const hasSameEnds = node.__first === former.__first && node.__last === former.__last
    if (!hasSameEnds || node.__size !== former.__size) reordered.add(key)
  }
  return reordered
}
