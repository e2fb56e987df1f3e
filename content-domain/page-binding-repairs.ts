/**
 * What the editor framework's binding gets wrong when several people write at once, set right
 * around it. Without these, words vanish from pages.
 *
 * In a shared document each run of text follows a map with the run's format. Deleting a run takes
 * its map along, and leaves what somebody else typed into it meanwhile without one.
 */

import type { Binding } from '@lexical/yjs'
import { $getNodeByKey, type NodeKey } from 'lexical'
import {
  ContentType,
  Item,
  iterateDeletedStructs,
  Map as SharedMap,
  type Text,
  type Transaction,
  XmlText,
  type YEvent,
} from 'yjs'
import { reorderedElements } from './page-binding-order.ts'
import { isHighSurrogate, isLowSurrogate } from './shared-text.ts'

/** The origin of what is written here, which the editor shows already. */
export const REPAIR = Symbol('repair')

/**
 * Makes the binding read what the changed elements hold, in place of how they changed: it misreads
 * changes in which a run of text lost its map, and then deletes other runs.
 */
export function settleChanges(binding: Binding, events: YEvent<Text>[]): void {
  binding.doc.transact(() => {
    for (const { target, keys } of events) {
      if (target instanceof XmlText) mendRuns(binding, target)
      restoreProperties(binding, target, keys)
    }
    // Reading a delta takes a transaction. One for each of thousands of changed blocks, as when a whole
    // page gets another look, would be more than the library can finish.
    for (const event of events) {
      const { target, delta } = event
      if (!(target instanceof XmlText) || !target._collabNode || delta.length === 0) continue
      Object.defineProperty(event, 'delta', { value: unknownChildren(target) })
    }
  }, REPAIR)
}

/** Forgets the nodes of all that a change deleted: the binding would set the caret there, and fail. */
export function forgetDeleted({ collabNodeMap }: Binding, transaction: Transaction): void {
  iterateDeletedStructs(transaction, transaction.deleteSet, (struct) => {
    const content = struct instanceof Item ? struct.content : undefined
    const type = content instanceof ContentType ? content.type : undefined
    if (!(type instanceof XmlText || type instanceof SharedMap)) return
    const node = type._collabNode
    Object.assign(type, { _collabNode: undefined })
    if (node && collabNodeMap.get(node._key) === node) collabNodeMap.delete(node._key)
  })
}

/**
 * Tells the binding which children of an element it knows, with their present text, and answers
 * the change that adds the others.
 */
function unknownChildren(element: XmlText): YEvent<Text>['delta'] {
  const { _collabNode: node } = element
  const unknown: YEvent<Text>['delta'] = []
  let known = 0
  let run: { _text: string } | undefined
  node._children = []
  for (const { insert } of element.toDelta()) {
    if (typeof insert === 'string' && run) {
      run._text += insert
      known += insert.length
      continue
    }
    const child = typeof insert === 'string' ? undefined : insert._collabNode
    run = child && '_text' in child ? child : undefined
    if (run) run._text = ''
    if (child) {
      node._children.push(child)
      known += 1
      continue
    }
    if (known > 0) unknown.push({ retain: known })
    known = 0
    unknown.push({ insert })
  }
  return unknown
}

/**
 * Gives every run of text without a map one of its own, so that nobody's words are lost, and takes
 * away the maps that no text follows: several editors may give the same run a map, and none of them
 * keeps an empty text. What is new below the element is looked at too.
 */
function mendRuns(binding: Binding, element: XmlText): void {
  const children = element.toDelta().map(({ insert }: { insert: unknown }) => insert)
  let at = element.length
  for (const [index, child] of [...children.entries()].toReversed()) {
    at -= typeof child === 'string' ? child.length : 1
    if (typeof child === 'string') {
      const first = children[index - 1]
      // What somebody else typed where a tab was set stands in the tab's run, which shows none of it.
      const own = isTab(first) && child.startsWith('\t') ? 1 : 0
      if (isTab(first) ? child.length === own : beginsRun(first)) continue
      const plain = Object.entries(binding.nodeProperties.get('text') ?? {})
      element.insertEmbed(at + own, new SharedMap(plain))
      if (isTab(first) && own === 0) element.delete(at - 1, 1)
    } else if (child instanceof XmlText) {
      if (child._collabNode) continue
      // Undo brings a block back without the kind that somebody else gave it meanwhile.
      if (!child.getAttribute('__type')) child.setAttribute('__type', 'paragraph')
      mendRuns(binding, child)
    } else if (isPlainText(child) && typeof children[index + 1] !== 'string') {
      element.delete(at, 1)
    }
  }
}

function beginsRun(child: unknown): boolean {
  return child instanceof SharedMap && child.get('__type') !== 'linebreak'
}

function isTab(child: unknown): boolean {
  return child instanceof SharedMap && child.get('__type') === 'tab'
}

function isPlainText(child: unknown): boolean {
  return child instanceof SharedMap && child.get('__type') === 'text' && child.get('__mode') === 0
}

/** Undo may take a node's property away altogether, where the editor needs its default. */
function restoreProperties(
  { nodeProperties }: Binding,
  node: unknown,
  changed: YEvent<Text>['keys'],
): void {
  const isMap = node instanceof SharedMap
  if (!isMap && !(node instanceof XmlText)) return
  if (!isMap && changed.get('__type')?.action === 'delete') node.setAttribute('__type', 'paragraph')
  const type = isMap ? node.get('__type') : node.getAttribute('__type')
  for (const [property, value] of Object.entries(nodeProperties.get(type) ?? {})) {
    if (value === undefined || changed.get(property)?.action !== 'delete') continue
    if (isMap) node.set(property, value)
    else node.setAttribute(property, value)
  }
}

/**
 * Widens the changes of texts to whole characters. The binding compares texts unit by unit, and one
 * emoji that takes another's place would leave half of each, which a shared text cannot hold.
 */
export function keepCharactersWhole({ collabNodeMap }: Binding, changed: Set<string>): void {
  for (const key of changed) {
    const node = collabNodeMap.get(key)
    if (!node || !('spliceText' in node) || Object.hasOwn(node, 'spliceText')) continue
    const { spliceText } = node
    node.spliceText = (index, removed, inserted) => {
      const text = node._text
      const end = index + removed
      const before =
        index > 0 && isHighSurrogate(text.charCodeAt(index - 1)) ? text.charAt(index - 1) : ''
      const after = end > 0 && isLowSurrogate(text.charCodeAt(end)) ? text.charAt(end) : ''
      spliceText.call(
        node,
        index - before.length,
        before.length + removed + after.length,
        before + inserted + after,
      )
    }
  }
}

/**
 * Makes the binding compare only the blocks that an update touched. It would compare every block of
 * the page with every keystroke, and typing would slow down as the page grows.
 */
export function skipUntouchedBlocks({ root }: Binding): void {
  const { _syncChildFromLexical: compare, syncChildrenFromLexical: compareAll } = root
  root._syncChildFromLexical = (binding, index, key, before, elements, leaves) => {
    const isTouched = !elements || elements.has(key) || leaves?.has(key)
    if (isTouched) compare.call(root, binding, index, key, before, elements, leaves)
  }
  root.syncChildrenFromLexical = (binding, page, before, elements, leaves) => {
    const touched = [...(elements?.keys() ?? []), ...(leaves ?? [])]
    const after = { get: (key: NodeKey) => $getNodeByKey(key) ?? undefined }
    const isInOrder =
      elements && before && !reorderedElements(before, after, touched).has(root._key)
    const places = touched
      .filter((key) => after.get(key)?.__parent === root._key)
      .map((key) => {
        const shared = binding.collabNodeMap.get(key)
        return [key, root._children.findIndex((block) => block === shared)] as const
      })
    if (isInOrder && places.every(([, index]) => index >= 0)) {
      for (const [key, index] of places) {
        compare.call(root, binding, index, key, before, elements, leaves)
      }
    } else compareAll.call(root, binding, page, before, elements, leaves)
  }
}
