/** What people expect of keys beyond what the editor framework does with them. */
import { $isMentionNode } from '@zarvo/content-domain/mention-node'
import { $createListNode, $insertList, $isListItemNode, $isListNode } from '@lexical/list'
import { $isHeadingNode } from '@lexical/rich-text'
import { $setBlocksType } from '@lexical/selection'
import {
  $createParagraphNode,
  $getPreviousSelection,
  $getSelection,
  $isRangeSelection,
  $isTextNode,
  COMMAND_PRIORITY_LOW,
  KEY_BACKSPACE_COMMAND,
  KEY_SPACE_COMMAND,
  type LexicalEditor,
  mergeRegister,
  SELECTION_CHANGE_COMMAND,
} from 'lexical'
import { registerFreshCaret } from './fresh-caret.ts'

/**
 * Adds to what keys do in Lexical: the caret passes over mentions, Backspace turns a heading into
 * a paragraph, and a space after a typed box begins a list of tasks. The two key handlers return
 * false wherever their case does not apply, which leaves the key to others, and true once they
 * have prevented the default and done the work. The returned function takes the registrations off.
 */
export function registerTypingAids(editor: LexicalEditor): () => void {
  return mergeRegister(
    registerMentionCaret(editor),
    editor.registerCommand(KEY_BACKSPACE_COMMAND, $leaveHeading, COMMAND_PRIORITY_LOW),
    editor.registerCommand(KEY_SPACE_COMMAND, $beginTasks, COMMAND_PRIORITY_LOW),
  )
}

/**
 * Moves a caret that would stand within a mention past it. Typing there would replace the mention,
 * which is one piece.
 */
export function registerMentionCaret(editor: LexicalEditor): () => void {
  return mergeRegister(
    registerFreshCaret(editor),
    editor.registerCommand(SELECTION_CHANGE_COMMAND, $passMention, COMMAND_PRIORITY_LOW),
  )
}

function $passMention(): boolean {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return false
  const { anchor } = selection
  const node = anchor.getNode()
  const end = node.getTextContentSize()
  if (!$isMentionNode(node) || anchor.offset === 0 || anchor.offset === end) return false
  const previous = $getPreviousSelection()
  // The previous caret tells the direction. In a mention of four letters, a caret that comes from
  // 0 to 1 goes on to 4, and one from 4 to 3 goes to 0. Without a previous range it goes to the
  // end.
  const isForward = !$isRangeSelection(previous) || previous.anchor.isBefore(anchor)
  const edge = isForward ? end : 0
  node.select(edge, edge)
  return false
}

/** Backspace at the start of a heading first makes it text. */
function $leaveHeading(event: KeyboardEvent): boolean {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return false
  const { anchor } = selection
  const node = anchor.getNode()
  // In an empty heading the caret is in the heading itself, not in a text.
  const block = $isTextNode(node) ? node.getParent() : node
  // Offset 0 of a later text, such as a bold word, is not the start of the heading.
  const isAtStart = anchor.offset === 0 && !($isTextNode(node) && node.getPreviousSibling())
  if (!$isHeadingNode(block) || !isAtStart) return false
  event.preventDefault()
  $setBlocksType(selection, $createParagraphNode)
  return true
}

/**
 * "- [ ] " begins to-dos, though its first two characters have made a bulleted list already, or
 * another item of the one before.
 */
function $beginTasks(event: KeyboardEvent): boolean {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return false
  const text = selection.anchor.getNode()
  const item = text.getParent()
  const list = item?.getParent()
  if (!$isListItemNode(item) || !$isListNode(list) || list.getListType() !== 'bullet') return false
  const isAlone = list.getChildrenSize() === 1
  // A last item may leave its list without splitting it. In a nested list the item has to be the
  // only one.
  const endsList = item.is(list.getLastChild()) && !$isListItemNode(list.getParent())
  // The space is not written yet, so the text is still "[]", "[ ]" or "[x]" and nothing more.
  const box = $isTextNode(text) && /^\[([ x]?)\]$/i.exec(text.getTextContent())
  if (!box || selection.anchor.offset < box[0].length) return false
  if (item.getChildrenSize() > 1 || !(isAlone || endsList)) return false
  event.preventDefault()
  text.remove()
  // Moves the item into a list of its own, so that the bullets before it do not become tasks as
  // well.
  if (!isAlone) list.insertAfter($createListNode('bullet').append(item))
  item.select()
  $insertList('check')
  // Asks the selection for the item, as the conversion to a check list may have put another node
  // in its place.
  const task = $getSelection()?.getNodes()[0]
  // "[x]" captures an x and gives a ticked task; "[ ]" and "[]" leave nothing after trimming.
  if (box[1]?.trim() && $isListItemNode(task)) task.setChecked(true)
  return true
}
