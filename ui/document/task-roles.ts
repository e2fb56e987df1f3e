/**
 * Tells assistive technology what a list of to-dos is. Each of them is a checkbox, which may stand in
 * a group and not in a list.
 */
import { $isListItemNode, $isListNode, ListItemNode, ListNode } from '@lexical/list'
import { $getNodeByKey, type LexicalEditor, mergeRegister, type NodeKey } from 'lexical'

export function registerTaskRoles(editor: LexicalEditor): () => void {
  const mark = (mutations: Map<NodeKey, unknown>) =>
    editor.getEditorState().read(() => {
      for (const key of mutations.keys()) $mark(editor, key)
    })
  return mergeRegister(
    editor.registerMutationListener(ListNode, mark),
    editor.registerMutationListener(ListItemNode, mark),
  )
}

function $mark(editor: LexicalEditor, key: NodeKey): void {
  const element = editor.getElementByKey(key)
  const node = $getNodeByKey(key)
  if ($isListNode(node)) setRole(element, node.getListType() === 'check' ? 'group' : undefined)
  // An item that only holds a nested list is no to-do; other items have their role already.
  else if ($isListItemNode(node) && $isListNode(node.getFirstChild())) {
    const list = node.getParent()
    setRole(element, $isListNode(list) && list.getListType() === 'check' ? 'none' : undefined)
  }
}

function setRole(element: HTMLElement | null, role: string | undefined): void {
  if (role) element?.setAttribute('role', role)
  else element?.removeAttribute('role')
}
