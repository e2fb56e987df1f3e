/**
 * Keeps a block's shared text while its kind changes. The editor replaces a paragraph by a heading,
 * which the framework's binding writes as one block deleted and another one created: words that others
 * type into it at that moment would vanish, and two who change its kind at once would get it twice.
 */

import type { Binding } from '@lexical/yjs'
import {
  $isElementNode,
  COLLABORATION_TAG,
  type EditorState,
  type LexicalNode,
  type NodeKey,
  type UpdateListenerPayload,
} from 'lexical'
import { Map as SharedMap, type Text, XmlText, type YEvent } from 'yjs'
import { reorderedElements } from './page-binding-order.ts'

/** Blocks of these kinds hold text, and can become one another. */
const TEXT_BLOCKS = new Set(['paragraph', 'heading', 'quote', 'code'])

/** What a node keeps about itself beside its properties, such as the sign of its list in Markdown. */
const STATE = '__state'

type SharedNode = NonNullable<ReturnType<Binding['collabNodeMap']['get']>>
type SharedBlock = Binding['root']

/**
 * Gives the shared text of every node that was replaced to the one in its place, and answers the
 * earlier state as the binding has to see it: with these nodes under their new keys, so that it writes
 * only how they differ.
 */
export function keepReplacedNodes(binding: Binding, update: UpdateListenerPayload): EditorState {
  const { prevEditorState: before, editorState: after, dirtyElements, dirtyLeaves } = update
  const places = new Map<NodeKey, NodeKey>()
  const touched = [...dirtyElements.keys(), ...dirtyLeaves]
  for (const key of reorderedElements(before._nodeMap, after._nodeMap, touched)) {
    findReplaced({ binding, before, after, places }, key, key)
  }
  if (places.size === 0) return before
  for (const [key, place] of places) {
    const shared = binding.collabNodeMap.get(place)
    const node = after._nodeMap.get(key)
    if (!shared || !node) continue
    binding.collabNodeMap.delete(place)
    binding.collabNodeMap.set(key, shared)
    shared._key = key
    shared._type = node.__type
    forgetFormerKind(binding, shared, node)
  }
  return underNewKeys(before, after, places)
}

interface Search {
  binding: Binding
  before: EditorState
  after: EditorState
  /** What was found: for each new node the one whose place it took, and parents before children. */
  places: Map<NodeKey, NodeKey>
}

/** Finds the new children of an element that stand where another one stood, which is gone. */
function findReplaced(search: Search, parent: NodeKey, formerParent: NodeKey): void {
  const { binding, places } = search
  const [before, after] = [search.before._nodeMap, search.after._nodeMap]
  const [element, former] = [after.get(parent), before.get(formerParent)]
  if (!$isElementNode(element) || !$isElementNode(former)) return
  /** What stood here. Behind something that is new altogether nobody can tell. */
  let place: NodeKey | null | undefined = former.__first
  for (let key = element.__first; key !== null; key = after.get(key)?.__next ?? null) {
    const known = before.get(key)
    if (known) place = known.__parent === formerParent ? known.__next : undefined
    else if (place) {
      const [node, gone] = [after.get(key), before.get(place)]
      const isGone = !after.has(place) && binding.collabNodeMap.has(place)
      if (!node || !gone || !isGone || !canBecome(gone, node)) place = undefined
      else {
        places.set(key, place)
        findReplaced(search, key, place)
        place = gone.__next
      }
    }
  }
}

function canBecome(one: LexicalNode, other: LexicalNode): boolean {
  if (TEXT_BLOCKS.has(one.__type)) return TEXT_BLOCKS.has(other.__type)
  return one.__type === other.__type && (one.__type === 'list' || one.__type === 'text')
}

/** The binding writes what a node is, and not what it no longer is. */
function forgetFormerKind(
  { nodeProperties }: Binding,
  shared: SharedNode,
  node: LexicalNode,
): void {
  const text = shared.getSharedType()
  const properties = Object.keys(nodeProperties.get(node.__type) ?? {})
  const unset = properties.filter((property) => Reflect.get(node, property) === undefined)
  for (const property of [...unset, STATE]) {
    if (text instanceof XmlText) text.removeAttribute(property)
    else if (text instanceof SharedMap) text.delete(property)
  }
}

function underNewKeys(
  before: EditorState,
  after: EditorState,
  places: ReadonlyMap<NodeKey, NodeKey>,
): EditorState {
  const nodes = new Map(before._nodeMap)
  const link = (from: NodeKey, name: '__first' | '__next', value: NodeKey) => {
    const node = nodes.get(from)
    if (node) nodes.set(from, Object.create(node, { [name]: { value } }))
  }
  for (const [key, place] of places) {
    const [gone, node] = [nodes.get(place), after._nodeMap.get(key)]
    if (!gone || !node) continue
    nodes.delete(place)
    nodes.set(key, Object.create(gone, { [STATE]: { value: undefined } }))
    if (node.__prev !== null) link(node.__prev, '__next', key)
    else if (node.__parent !== null) link(node.__parent, '__first', key)
  }
  // The editor notes for each earlier state which nodes were moved since.
  const moved = after._movedNodes?.get(before._nodeMap)
  if (moved) after._movedNodes?.set(nodes, moved)
  return Object.assign(before.clone(), { _nodeMap: nodes })
}

/**
 * Gives the blocks whose kind somebody else changed a node of the new kind, around the texts they hold.
 * What changed besides is for the binding to show.
 */
export function showReplacedNodes(binding: Binding, events: YEvent<Text>[]): void {
  const replaced = events.filter(({ keys }) => keys.has('__type') || keys.has(STATE))
  if (replaced.length === 0) return
  const $show = () => {
    for (const { target, keys } of replaced) {
      if (!(target instanceof XmlText || target instanceof SharedMap)) continue
      const shared: SharedNode | undefined = target._collabNode
      if (keys.has('__type') && shared && '_xmlText' in shared) $showKind(binding, shared)
      // The binding adds to it, and takes nothing away.
      const node = shared?.getNode()
      if (node && keys.has(STATE)) Reflect.set(node.getWritable(), STATE, undefined)
    }
  }
  binding.editor.update($show, { skipTransforms: true, tag: COLLABORATION_TAG })
}

function $showKind(binding: Binding, shared: SharedBlock): void {
  const type: unknown = shared._xmlText.getAttribute('__type')
  const node = shared.getNode()
  if (!node || typeof type !== 'string' || type === shared._type || !TEXT_BLOCKS.has(type)) return
  const kind = binding.editor._nodes.get(type)
  if (!kind) return
  const block = new kind.klass()
  node.replace(block, true)
  binding.collabNodeMap.delete(shared._key)
  binding.collabNodeMap.set(block.__key, shared)
  shared._key = block.__key
  shared._type = type
  shared.syncPropertiesFromYjs(binding, null)
}
