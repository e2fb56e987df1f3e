import { isOneOf } from '@zarvo/basics/values'
import { isCommentCommand } from '@zarvo/contracts/daemon'
import type { ContentNavigation } from '../navigation/index.ts'
import { useCommentsStore } from './comments-store.ts'

/** What decides who sees an item, and whether there is one. */
const ACCESS = [
  'restrict',
  'set-grants',
  'inherit',
  'place-work',
  'delete',
  'move',
  'delete-work',
  'restore-work',
] as const
const KINDS = ['comment-thread', 'comment', 'policy'] as const

/** Has comments read anew once somebody may have changed them. Answers how to stop. */
export function followComments(navigation: ContentNavigation): () => void {
  const store = useCommentsStore()
  const endings = [
    navigation.onSave(({ commands }) => {
      const concerns = commands.some(
        (command) => isCommentCommand(command) || isOneOf(ACCESS, command.type),
      )
      if (concerns) store.invalidate()
    }),
    navigation.onFollow(({ resources }) => {
      const concerns = resources.some(
        ({ kind, deletedAt }) => isOneOf(KINDS, kind) || deletedAt !== undefined,
      )
      if (concerns) store.invalidate()
    }),
    navigation.onSkip(store.invalidate),
  ]
  return () => {
    for (const end of endings) end()
  }
}
