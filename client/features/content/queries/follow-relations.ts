import { isOneOf } from '@zarvo/basics/values'
import { isCommentCommand, isRelationCommand } from '@zarvo/contracts/daemon'
import type { ContentNavigation } from '../navigation/index.ts'
import { useRelationsStore } from './relations-store.ts'

/** While somebody types, relations are read for the text's links at most this often, in milliseconds. */
const SETTLE_MS = 1500

/** These change the text of an item alone. */
const DOCUMENT_EDITS = ['update-document', 'set-page', 'set-overview', 'replace-file'] as const
const KINDS = ['relation', 'relation-predicates'] as const

/**
 * Has relations read anew once they may have changed. Whoever shows any begins this once for the window.
 * Answers how to stop.
 */
export function followRelations(navigation: ContentNavigation): () => void {
  const { invalidate } = useRelationsStore()
  let settling: ReturnType<typeof setTimeout> | undefined

  function changed(): void {
    clearTimeout(settling)
    settling = undefined
    invalidate()
  }
  function changedSoon(): void {
    settling ??= setTimeout(changed, SETTLE_MS)
  }

  const endings = [
    navigation.onSave(({ commands }) => {
      // Whoever writes relations invalidates them itself.
      if (commands.every((command) => isRelationCommand(command) || isCommentCommand(command))) {
        return
      }
      if (commands.every(({ type }) => isOneOf(DOCUMENT_EDITS, type))) changedSoon()
      else changed()
    }),
    navigation.onFollow(({ resources }) => {
      if (resources.some(({ kind }) => isOneOf(KINDS, kind))) changed()
      else changedSoon()
    }),
    navigation.onSkip(changed),
    () => clearTimeout(settling),
  ]
  return () => {
    for (const end of endings) end()
  }
}
