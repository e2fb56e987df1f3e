/**
 * Ties a rich text editor to the shared document of a page: what is written in one shows in the
 * other. The document's updates are exchanged by whoever owns it.
 */

import {
  type Binding,
  createBinding,
  type Provider,
  type ProviderAwareness,
  syncCursorPositions,
  syncLexicalUpdateToYjs,
  syncYjsChangesToLexical,
} from '@lexical/yjs'
import { COLLABORATION_TAG, type LexicalEditor } from 'lexical'
import type { Doc, Text, Transaction, YEvent } from 'yjs'
import { keepReplacedNodes, showReplacedNodes } from './page-binding-kinds.ts'
import {
  forgetDeleted,
  keepCharactersWhole,
  REPAIR,
  settleChanges,
  skipUntouchedBlocks,
} from './page-binding-repairs.ts'
import { transformOwnChangesOnly } from './page-binding-transforms.ts'

/** Names a page's content in its shared document, the same for every editor. */
export const ROOT = 'root'

export interface PageBinding {
  binding: Binding
  provider: Provider
  /** Leaves the document and the presence as they are. */
  unbind(): void
}

/** Connects nothing; without a presence nobody is there. */
const idleProvider: Provider = {
  awareness: {
    getLocalState: () => null,
    getStates: () => new Map(),
    on() {},
    off() {},
    setLocalState() {},
    setLocalStateField() {},
  },
  connect() {},
  disconnect() {},
  on() {},
  off() {},
}

/**
 * With a presence the editors that share the document see one another's cursors. Change the document
 * from outside of the editor's updates, and when none is pending: what was written in that one would
 * count as heard, and stay here.
 */
export function bindPageEditor(
  editor: LexicalEditor,
  doc: Doc,
  awareness?: ProviderAwareness,
): PageBinding {
  const provider = awareness ? { ...idleProvider, awareness } : idleProvider
  const binding = createBinding(editor, provider, ROOT, doc, new Map([[ROOT, doc]]))
  skipUntouchedBlocks(binding)
  transformOwnChangesOnly(editor)
  let isBound = true
  let isShowingCursors = false
  /**
   * Looking for the others' cursors makes the editor commit what it is at. This window's own cursor
   * tells of itself in the middle of a change, which would be committed half-made.
   */
  const showCursors = () => {
    if (!awareness || isShowingCursors) return
    isShowingCursors = true
    queueMicrotask(() => {
      isShowingCursors = false
      if (isBound) syncCursorPositions(binding, provider)
    })
  }

  const removeListener = editor.registerUpdateListener((update) => {
    const { prevEditorState, editorState, dirtyElements, dirtyLeaves, normalizedNodes, tags } =
      update
    doc.transact(() => {
      const isHeard = tags.has(COLLABORATION_TAG)
      const before = isHeard ? prevEditorState : keepReplacedNodes(binding, update)
      keepCharactersWhole(binding, dirtyLeaves)
      // Of what came from the document this only writes back which texts the editor joined.
      syncLexicalUpdateToYjs(
        binding,
        provider,
        before,
        editorState,
        dirtyElements,
        dirtyLeaves,
        normalizedNodes,
        tags,
      )
    }, binding)
  })

  const root = binding.root.getSharedType()
  const applyChanges = (events: YEvent<Text>[], transaction: Transaction) => {
    const { origin } = transaction
    if (origin === binding || origin === REPAIR) return
    forgetDeleted(binding, transaction)
    settleChanges(binding, events)
    showReplacedNodes(binding, events)
    // Undo counts as a change like any other, whose own tag would keep it from the listeners.
    syncYjsChangesToLexical(binding, provider, events, false, showCursors)
    // The next change may follow at once, and has to find this one finished.
    editor.update(() => {}, { discrete: true })
  }
  root.observeDeep(applyChanges)
  awareness?.on('update', showCursors)

  return {
    binding,
    provider,
    unbind() {
      isBound = false
      removeListener()
      root.unobserveDeep(applyChanges)
      awareness?.off('update', showCursors)
    },
  }
}
