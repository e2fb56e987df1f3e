/** The keys that tables answer to while their source shows, and the one that makes a table. */
import {
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  KEY_DOWN_COMMAND,
  KEY_ENTER_COMMAND,
  KEY_TAB_COMMAND,
  mergeRegister,
  type LexicalEditor,
} from 'lexical'
import { $insertLines } from './lines.ts'
import type { LiveTables } from './live-tables.ts'

export function registerTableKeys(editor: LexicalEditor, tables: LiveTables): () => void {
  function $tab(event: KeyboardEvent): boolean {
    event.preventDefault()
    if (!tables.$moveCell(event.shiftKey)) $insertLines('\t')
    return true
  }

  function $enter(event: KeyboardEvent | null): boolean {
    const selection = $getSelection()
    // Some input methods end a composition with a line break that has no key.
    if (!event || event.shiftKey || event.altKey || event.ctrlKey || event.metaKey) return false
    if (!$isRangeSelection(selection) || !selection.isCollapsed()) return false
    if (!tables.$newRow()) return false
    event.preventDefault()
    return true
  }

  function $newTable(event: KeyboardEvent): boolean {
    const isCommand = (event.ctrlKey || event.metaKey) && event.altKey && !event.shiftKey
    if (!isCommand || event.code !== 'KeyT' || !editor.isEditable()) return false
    event.preventDefault()
    tables.$insert()
    return true
  }

  return mergeRegister(
    editor.registerCommand(KEY_TAB_COMMAND, $tab, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(KEY_ENTER_COMMAND, $enter, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(KEY_DOWN_COMMAND, $newTable, COMMAND_PRIORITY_HIGH),
  )
}
