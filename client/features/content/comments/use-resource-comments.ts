/** The comments on one item, for the view that shows it. Only what a workspace shares has any. */
import type { CommentList } from '@zarvo/content-domain/answers'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { CONTENT_GRANT_ROLES, isCommentable } from '@zarvo/contracts/daemon'
import { computed, inject, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'
import { useCommentsStore } from './comments-store.ts'
import { commentsPanelKey } from './panel.ts'

type Role = CommentList['role']

/**
 * Ranks a role by its place in CONTENT_GRANT_ROLES, so that list must run from the weakest role to
 * the strongest. No role at all passes for nothing.
 */
function atLeast(role: Role, needed: NonNullable<Role>): boolean {
  return (
    role !== undefined && CONTENT_GRANT_ROLES.indexOf(role) >= CONTENT_GRANT_ROLES.indexOf(needed)
  )
}

export function useResourceComments(
  navigation: ContentNavigation,
  resource: () => ContentResource,
) {
  // Without a provider above it the panel is undefined: storeId then stays undefined, nothing is
  // read, and openPanel does nothing.
  const panel = inject(commentsPanelKey, undefined)
  const store = useCommentsStore()
  const list = shallowRef<CommentList>()

  const storeId = computed(() => {
    const { id, kind } = resource()
    const place = navigation.storeOf(id)
    const isShared = place !== undefined && navigation.workspaceHome(place) !== undefined
    return isShared && isCommentable(kind) && panel?.isEnabled() ? place : undefined
  })

  // The store's revision is a source only so that a change of it reads the same item again.
  watch(
    [storeId, () => resource().id, () => store.revision],
    async ([place, resourceId], _, onCleanup) => {
      // Each run has its own flag, lowered when a source changes or the view goes. A slow answer
      // for an earlier item then cannot replace the list of the present one.
      let isCurrent = true
      onCleanup(() => (isCurrent = false))
      if (place === undefined) {
        list.value = undefined
        return
      }
      // A read that fails counts as no list: canComment turns false and open is empty.
      const read = await store
        .list(navigation.bridge, { storeId: place, resourceId })
        .catch(() => undefined)
      if (isCurrent) list.value = read
    },
    { immediate: true },
  )

  return {
    store,
    list,
    canComment: computed(
      () => list.value?.account !== undefined && atLeast(list.value.role, 'commenter'),
    ),
    /** The threads that are not settled and still say something. */
    open: computed(() =>
      (list.value?.threads ?? []).filter(
        ({ thread, comments }) =>
          thread.resolvedAt === undefined &&
          comments.some(({ deletedAt }) => deletedAt === undefined),
      ),
    ),
    openPanel: (): void => panel?.open(),
  }
}
