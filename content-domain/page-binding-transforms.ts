/**
 * What the editor framework puts in order by itself, held to what is written here. It would also do it
 * to what others wrote, and never tell the shared document: the screen would show one list where the
 * document holds two, and whatever is typed there would go nowhere.
 */

import { ListNode } from '@lexical/list'
import { COLLABORATION_TAG, type LexicalEditor, type LexicalNode, type Transform } from 'lexical'

type Transforms = Set<Transform<LexicalNode>>

/** Call it before the editor shows the document. */
export function transformOwnChangesOnly(editor: LexicalEditor): void {
  joinNewNeighboursOnly(editor)
  for (const kind of editor._nodes.values()) {
    kind.transforms = new OwnChangeTransforms(editor, kind.transforms)
  }
}

/**
 * The transforms of a kind of node; there are none while the editor takes in a change of the document.
 * An update can be told to skip them, but whatever moves the caret in the same moment runs them again.
 */
class OwnChangeTransforms extends Set<Transform<LexicalNode>> {
  readonly #editor: LexicalEditor

  constructor(editor: LexicalEditor, transforms: Transforms) {
    super()
    this.#editor = editor
    for (const $transform of transforms) this.add($transform)
  }

  override *[Symbol.iterator](): SetIterator<Transform<LexicalNode>> {
    if (!this.#editor._updateTags.has(COLLABORATION_TAG)) yield* super[Symbol.iterator]()
  }
}

/**
 * Lists of one kind are joined in the change that makes them neighbours, and never later. Lists that
 * two people began at one place stay two: joining them with the next key would take away what somebody
 * adds to the second one at that moment.
 */
function joinNewNeighboursOnly(editor: LexicalEditor): void {
  const transforms: Transforms = editor._nodes.get(ListNode.getType())?.transforms ?? new Set()
  for (const $order of Array.from(transforms)) {
    transforms.delete($order)
    transforms.add((list) => {
      const next = list.getNextSibling()
      const before = editor.getEditorState()._nodeMap.get(list.getKey())
      const wereNeighbours = next !== null && before?.__next === next.getKey()
      $order(wereNeighbours ? withoutNext(list) : list)
    })
  }
}

/** The same node to whoever puts its children in order, with nothing after it to join it with. */
function withoutNext(node: LexicalNode): LexicalNode {
  return Object.create(node, { getNextSibling: { value: () => null } })
}
