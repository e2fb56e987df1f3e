/** The window's one copy of the comment threads that it shows, and what pages and the panel tell each other. */
import { Listeners } from '@zarvo/basics/listeners'
import type { CommentList } from '@zarvo/content-domain/answers'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { defineStore } from 'pinia'
import { ref, shallowReactive, shallowRef } from 'vue'
import { createKeptAnswers } from '../queries/kept-answers.ts'

const MAX_LISTS = 64

export interface CommentsListed {
  storeId: string
  resourceId: string
  resolved?: boolean
}

const keyOf = ({ storeId, resourceId, resolved = false }: CommentsListed) =>
  JSON.stringify([storeId, resourceId, resolved])

export const useCommentsStore = defineStore('comments', () => {
  const changes = new Listeners<void>()
  const focuses = new Listeners<void>()
  /** Rises whenever comments may have changed. */
  const revision = ref(0)
  const lists = createKeptAnswers<CommentList>(MAX_LISTS, () => revision.value)

  const draft = shallowRef<{ resourceId: string; anchor: CommentAnchor }>()
  const shownThread = shallowRef<{ resourceId: string; threadId: string }>()
  /** By item: the threads whose text its page no longer has. */
  const detached = shallowReactive(new Map<string, readonly string[]>())

  return {
    lists: lists.kept,
    revision,
    draft,
    shownThread,
    detached,

    cached: (query: CommentsListed) => lists.fresh(keyOf(query)),

    list: (bridge: ContentBridge, query: CommentsListed): Promise<CommentList> =>
      lists.ask(keyOf(query), () => {
        const { storeId, resourceId, resolved } = query
        return bridge.request({
          method: 'comments',
          query: { storeId, resourceId, ...(resolved && { resolved }) },
        })
      }),

    invalidate(): void {
      revision.value += 1
      changes.tell()
    },
    /** Hears of changed comments, and of threads that lost their text or have it again. */
    onChange: changes.add,

    setDetached(resourceId: string, threadIds: readonly string[]): void {
      const before = detached.get(resourceId) ?? []
      const isSame =
        before.length === threadIds.length && before.every((id, at) => id === threadIds[at])
      if (isSame) return
      detached.set(resourceId, [...threadIds])
      changes.tell()
    },

    /** The comment that is being started, until it is sent or dismissed. */
    setDraft(value: typeof draft.value): void {
      draft.value = value
      focuses.tell()
    },
    showThread(value: typeof shownThread.value): void {
      shownThread.value = value
      focuses.tell()
    },
    /** Hears of every draft, and of every thread that is to be shown. */
    onFocus: focuses.add,
  }
})
