/** The window's one copy of the comment threads that it shows, and what pages and the panel tell each other. */
import { Listeners } from '@zarvo/basics/listeners'
import type { CommentList } from '@zarvo/content-domain/answers'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { defineStore } from 'pinia'
import { ref, shallowReactive, shallowRef } from 'vue'

const MAX_LISTS = 64

export interface CommentsListed {
  storeId: string
  resourceId: string
  resolved?: boolean
}

/** A read, which counts for as long as nothing has changed since it began. */
interface Read {
  startedAt: number
  list: Promise<CommentList>
}

const keyOf = ({ storeId, resourceId, resolved = false }: CommentsListed) =>
  JSON.stringify([storeId, resourceId, resolved])

export const useCommentsStore = defineStore('comments', () => {
  const lists = shallowReactive(new Map<string, { startedAt: number; list: CommentList }>())
  const reads = new Map<string, Read>()
  const changes = new Listeners<void>()
  const focuses = new Listeners<void>()
  /** Rises whenever comments may have changed. */
  const revision = ref(0)

  const draft = shallowRef<{ resourceId: string; anchor: CommentAnchor }>()
  const shownThread = shallowRef<{ resourceId: string; threadId: string }>()
  /** By item: the threads whose text its page no longer has. */
  const detached = shallowReactive(new Map<string, readonly string[]>())

  function keep(key: string, startedAt: number, list: CommentList): void {
    if (startedAt !== revision.value) return
    lists.delete(key)
    lists.set(key, { startedAt, list })
    for (const oldest of lists.keys()) {
      if (lists.size <= MAX_LISTS) break
      lists.delete(oldest)
    }
  }

  return {
    lists,
    revision,
    draft,
    shownThread,
    detached,

    cached(query: CommentsListed): CommentList | undefined {
      const kept = lists.get(keyOf(query))
      return kept?.startedAt === revision.value ? kept.list : undefined
    },

    /** One request for all who ask for the same before anything changes. */
    list(bridge: ContentBridge, query: CommentsListed): Promise<CommentList> {
      const key = keyOf(query)
      const kept = lists.get(key)
      if (kept?.startedAt === revision.value) return Promise.resolve(kept.list)
      const running = reads.get(key)
      if (running?.startedAt === revision.value) return running.list

      const startedAt = revision.value
      const { storeId, resourceId, resolved } = query
      const read: Read = {
        startedAt,
        list: bridge
          .request({
            method: 'comments',
            query: { storeId, resourceId, ...(resolved && { resolved }) },
          })
          .then((list) => {
            keep(key, startedAt, list)
            return list
          })
          .finally(() => {
            if (reads.get(key) === read) reads.delete(key)
          }),
      }
      reads.set(key, read)
      return read.list
    },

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
