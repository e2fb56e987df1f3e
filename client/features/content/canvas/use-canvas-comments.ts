/** Comments on the cards of a shared canvas. */
import type { CanvasResource } from '@zarvo/content-domain/resources'
import { computed } from 'vue'
import { useResourceComments } from '../comments/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'

/**
 * Threads are grouped by card in one computed map, and both the count and the jump to a thread
 * read from it, so they agree.
 */
export function useCanvasComments(navigation: ContentNavigation, canvas: () => CanvasResource) {
  const { store, canComment, open, openPanel } = useResourceComments(navigation, canvas)
  /** The open threads of each card. */
  const threads = computed(() => {
    const byCard = new Map<string, string[]>()
    for (const { thread } of open.value) {
      if (thread.anchor.kind !== 'card') continue
      const { cardId } = thread.anchor
      // Ids keep the order of the open list: a card with threads a and then b gets [a, b], and
      // show picks a.
      byCard.set(cardId, [...(byCard.get(cardId) ?? []), thread.id])
    }
    return byCard
  })

  return {
    canComment,
    count: (cardId: string): number => threads.value.get(cardId)?.length ?? 0,
    comment(cardId: string): void {
      store.setDraft({ resourceId: canvas().id, anchor: { kind: 'card', cardId } })
      openPanel()
    },
    show(cardId: string): void {
      // A card without open threads yields no id here; the panel opens all the same, with no
      // thread asked for.
      const [threadId] = threads.value.get(cardId) ?? []
      if (threadId) store.showThread({ resourceId: canvas().id, threadId })
      openPanel()
    },
  }
}

export type CanvasComments = ReturnType<typeof useCanvasComments>
