/** Undo in a shared document: it takes back what was written here, and leaves what others wrote. */
import type { PageBinding } from '@zarvo/content-domain/page-binding'
import { $getAnchorAndFocusForUserState, createUndoManager, type UserState } from '@lexical/yjs'
import {
  $getNodeByKey,
  $isElementNode,
  $isTextNode,
  COMMAND_PRIORITY_EDITOR,
  CUT_TAG,
  HISTORY_PUSH_TAG,
  type LexicalEditor,
  mergeRegister,
  PASTE_TAG,
  REDO_COMMAND,
  UNDO_COMMAND,
} from 'lexical'
import type { UndoManager } from 'yjs'
import { repairUndo } from './undo-repairs.ts'

export interface SharedUndo {
  /** Begins to remember what is written through a binding. */
  follow: (bound: PageBinding) => void
  close: () => void
}

/** Changes that are undone alone, however fast they followed on typing. */
const OWN_STEPS = [HISTORY_PUSH_TAG, PASTE_TAG, CUT_TAG]

/** Create it before the binding, whose changes it tells apart. */
export function createSharedUndo(editor: LexicalEditor): SharedUndo {
  let undoManager: UndoManager | undefined
  let unfollow = () => {}
  const run = (action: 'undo' | 'redo') => () => {
    // A command runs within an update of the editor, which the change of the document would reach
    // half-way. What is written already goes first.
    queueMicrotask(() => {
      if (!undoManager) return
      editor.update(() => {}, { discrete: true })
      undoManager[action]()
    })
    return true
  }
  return {
    follow(bound) {
      const { binding } = bound
      const manager = createUndoManager(binding, binding.root.getSharedType())
      undoManager = manager
      followChanges(editor, bound, manager)
      unfollow = mergeRegister(repairUndo(binding.doc, manager), () => {
        undoManager = undefined
        manager.destroy()
      })
    },
    close: mergeRegister(
      editor.registerUpdateListener(({ tags }) => {
        if (OWN_STEPS.some((tag) => tags.has(tag))) undoManager?.stopCapturing()
      }),
      editor.registerCommand(UNDO_COMMAND, run('undo'), COMMAND_PRIORITY_EDITOR),
      editor.registerCommand(REDO_COMMAND, run('redo'), COMMAND_PRIORITY_EDITOR),
      () => unfollow(),
    ),
  }
}

/** Where the caret stood at a change, among what is remembered of the change. */
const PLACE = 'place'

/**
 * Brings the caret back to every change that is undone or done again. The places are those that the
 * others are told of, which hold whatever is written around them.
 */
function followChanges(
  editor: LexicalEditor,
  { binding, provider }: PageBinding,
  undoManager: UndoManager,
): void {
  undoManager.on('stack-item-added', ({ stackItem }) => {
    stackItem.meta.set(PLACE, provider.awareness.getLocalState())
  })
  undoManager.on('stack-item-popped', ({ stackItem, type }) => {
    const place: UserState | null = stackItem.meta.get(PLACE)
    if (!place) return
    const { undoStack, redoStack } = undoManager
    const opposite = type === 'undo' ? redoStack : undoStack
    opposite.at(-1)?.meta.set(PLACE, place)
    editor.update(() => {
      const { focusKey, focusOffset } = $getAnchorAndFocusForUserState(binding, place)
      const node = focusKey === null ? null : $getNodeByKey(focusKey)
      if ($isTextNode(node) || $isElementNode(node)) node.select(focusOffset, focusOffset)
    })
  })
}
