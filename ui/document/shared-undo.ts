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

/** A change with this tag is undone alone, however fast typing came before and after it. */
export const ALONE_TAG = 'undone-alone'
/** These begin a step, however fast they followed on typing. What is typed next may belong to it. */
const OWN_STEPS = [ALONE_TAG, HISTORY_PUSH_TAG, PASTE_TAG, CUT_TAG]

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
      unfollow = mergeRegister(
        followChanges(editor, bound, manager),
        repairUndo(binding.doc, manager),
        () => {
          undoManager = undefined
          manager.destroy()
        },
      )
    },
    close: mergeRegister(
      editor.registerUpdateListener(({ tags }) => {
        if (!OWN_STEPS.some((tag) => tags.has(tag))) return
        undoManager?.stopCapturing()
        // The change itself reaches the document after this.
        if (tags.has(ALONE_TAG)) queueMicrotask(() => undoManager?.stopCapturing())
      }),
      editor.registerCommand(UNDO_COMMAND, run('undo'), COMMAND_PRIORITY_EDITOR),
      editor.registerCommand(REDO_COMMAND, run('redo'), COMMAND_PRIORITY_EDITOR),
      () => unfollow(),
    ),
  }
}

/** Where the caret stood around a change, among what is remembered of the change. */
const PLACES = 'places'

interface Places {
  before: UserState | null
  after: UserState | null
}

/**
 * Brings the caret back to every change that is undone or done again. The places are those that the
 * others are told of, which hold whatever is written around them. A change that writes a block anew, as
 * one does that makes a list of it, takes one of its places along when it is undone, and the other when
 * it is done again.
 */
function followChanges(
  editor: LexicalEditor,
  { binding, provider }: PageBinding,
  undoManager: UndoManager,
): () => void {
  const place = () => provider.awareness.getLocalState()
  let before = place()
  const begin = () => void (before = place())
  binding.doc.on('beforeTransaction', begin)
  undoManager.on('stack-item-added', ({ stackItem }) => {
    stackItem.meta.set(PLACES, { before, after: place() } satisfies Places)
  })
  undoManager.on('stack-item-popped', ({ stackItem, type }) => {
    const places: Places | undefined = stackItem.meta.get(PLACES)
    if (!places) return
    const { undoStack, redoStack } = undoManager
    const opposite = type === 'undo' ? redoStack : undoStack
    opposite.at(-1)?.meta.set(PLACES, places)
    const { before, after } = places
    editor.update(() => {
      for (const state of type === 'undo' ? [before, after] : [after, before]) {
        if (state && $selectPlace(binding, state)) return
      }
    })
  })
  return () => binding.doc.off('beforeTransaction', begin)
}

/** Answers whether the place is still there. */
function $selectPlace(binding: PageBinding['binding'], place: UserState): boolean {
  const { focusKey, focusOffset } = $getAnchorAndFocusForUserState(binding, place)
  const node = focusKey === null ? null : $getNodeByKey(focusKey)
  if (!$isTextNode(node) && !$isElementNode(node)) return false
  node.select(focusOffset, focusOffset)
  return true
}
