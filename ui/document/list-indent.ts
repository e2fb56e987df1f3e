/**
 * Tab and Shift+Tab in lists, as in an outline: an item takes its sub-items along, and what followed
 * an item that moves out stays below it.
 *
 * The framework hangs a nested list into a list item of its own, here called a nest, right after the
 * item that it belongs to.
 */
import {
  $createListItemNode,
  $createListNode,
  $isListItemNode,
  $isListNode,
  type ListItemNode,
  type ListNode,
  type ListType,
} from '@lexical/list'
import {
  $findMatchingParent,
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_LOW,
  KEY_TAB_COMMAND,
  type LexicalEditor,
  type LexicalNode,
} from 'lexical'

export function registerListIndent(editor: LexicalEditor): () => void {
  return editor.registerCommand(
    KEY_TAB_COMMAND,
    (event) => {
      if (!editor.isEditable() || event.isComposing) return false
      if (event.altKey || event.ctrlKey || event.metaKey) return false
      const items = $selectedItems()
      if (items.length === 0) return false
      // The key never leaves a list, even where there is nothing to move.
      event.preventDefault()
      if (event.shiftKey) $outdentAll(items)
      else $indentAll(items)
      return true
    },
    COMMAND_PRIORITY_LOW,
  )
}

/** The items that move: sub-items go with theirs. None when the selection reaches out of the lists. */
function $selectedItems(): ListItemNode[] {
  const selection = $getSelection()
  if (!$isRangeSelection(selection)) return []
  const items: ListItemNode[] = []
  const taken = new Set<string>()
  for (const node of selection.getNodes()) {
    if ($isListNode(node) || $nestedList(node)) continue
    const item = $findMatchingParent(node, $isListItemNode)
    if (!item) return []
    if (taken.has(item.getKey())) continue
    items.push(item)
    taken.add(item.getKey())
    const subItems = $nestedList($nestOf(item))
    if (subItems) for (const below of $itemsIn(subItems)) taken.add(below.getKey())
  }
  return items
}

function $indentAll(items: ListItemNode[]): void {
  if ($isListItemNode(items[0]?.getPreviousSibling())) items.forEach($indent)
}

function $outdentAll(items: ListItemNode[]): void {
  if (items.every((item) => $isListItemNode(item.getParent()?.getParent()))) items.forEach($outdent)
}

function $indent(item: ListItemNode): void {
  const list = item.getParent()
  const previous = item.getPreviousSibling()
  if (!$isListNode(list) || !previous) return
  const nest = $nestOf(item)
  let target = $nestedList(previous)
  if (!target) {
    target = $createListNode(list.getListType())
    previous.insertAfter($createListItemNode().append(target))
  }
  target.append(item, ...(nest ? [nest] : []))
}

function $outdent(item: ListItemNode): void {
  const list = item.getParent()
  const outerNest = list?.getParent()
  if (!$isListNode(list) || !$isListItemNode(outerNest)) return

  const nest = $nestOf(item)
  const subItems = $nestedList(nest)
  const followers = (nest ?? item).getNextSiblings()
  const below = [...(subItems?.getChildren() ?? []), ...followers]
  outerNest.insertAfter(item)
  if (below.length > 0) item.insertAfter($createNest((subItems ?? list).getListType(), below))
  nest?.remove()
  if (list.isEmpty()) outerNest.remove()
}

function $createNest(type: ListType, items: LexicalNode[]): ListItemNode {
  return $createListItemNode().append($createListNode(type).append(...items))
}

/** The list that a node is the nest of. */
function $nestedList(node: LexicalNode | undefined): ListNode | undefined {
  const first = $isListItemNode(node) ? node.getFirstChild() : undefined
  return $isListNode(first) ? first : undefined
}

/** Where an item's sub-items hang. */
function $nestOf(item: ListItemNode): ListItemNode | undefined {
  const next = item.getNextSibling()
  return $isListItemNode(next) && $nestedList(next) ? next : undefined
}

function $itemsIn(list: ListNode): ListItemNode[] {
  return list
    .getChildren()
    .filter($isListItemNode)
    .flatMap((item) => {
      const nested = $nestedList(item)
      return nested ? $itemsIn(nested) : [item]
    })
}
