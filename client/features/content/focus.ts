/** What the window has in front, as panels about relations and comments follow it. */
import { fieldsOf } from '@zarvo/basics/json'
import { currentWebLinkPreview, isCommentable, isContentId } from '@zarvo/contracts/daemon'
import type { FocusedItem } from '@zarvo/plugin-sdk/answers'
import { computed, watch } from 'vue'
import { ownIcon } from './icons/index.ts'
import type { ContentNavigation } from './navigation/index.ts'
import type { WorkContentServices } from './work-content/index.ts'

export interface ActiveView {
  id: string
  title: string
  state?: unknown
}

/** How an item looks beside its name, as far as the window holds it. */
export function lookOf(
  navigation: ContentNavigation,
  id: string,
): Pick<FocusedItem, 'image' | 'picked'> {
  const item = navigation.resource(id)
  const image = item?.kind === 'web-link' ? currentWebLinkPreview(item)?.icon : undefined
  const picked = ownIcon(item)
  return { ...(image && { image }), ...(picked && { picked: { ...picked } }) }
}

export function useContentFocus(
  navigation: ContentNavigation,
  work: Pick<WorkContentServices, 'viewResourceKind'>,
  /** The plugin's view whose tab is in front, with what it was opened for. */
  activeView: () => ActiveView | undefined,
) {
  /** A plugin's tab says what it shows by what it was opened for. */
  function shownIn(view: ActiveView): FocusedItem | undefined {
    const { workId, resourceId, taskId, recordId } = fieldsOf(view.state)
    if (!isContentId(workId)) return undefined
    for (const [kind, id] of [
      [work.viewResourceKind(view.id), resourceId],
      ['task', taskId],
      ['record', recordId],
    ] as const) {
      if (kind === undefined || !isContentId(id)) continue
      return { id, kind, title: navigation.resourceTitle(id) ?? view.title, workId }
    }
    return undefined
  }

  const focused = computed((): FocusedItem | undefined => {
    const view = activeView()
    if (view) return shownIn(view)
    const item = navigation.selected
    if (!item) return undefined
    const { id, kind, workId } = item
    const title = navigation.resourceTitle(id) ?? item.title
    return { id, kind, title, workId, ...lookOf(navigation, id) }
  })

  /** Only what lies in a workspace is commented on. */
  const commentable = computed(() => {
    const storeId = focused.value && navigation.storeOf(focused.value.id)
    if (!focused.value || storeId === undefined || !navigation.workspaceHome(storeId)) {
      return undefined
    }
    const { id, kind, title, workId } = focused.value
    if (!isCommentable(kind)) return undefined
    const item = navigation.resource(id)
    const version = item?.kind === 'file' ? item.currentVersion.id : undefined
    return { id, kind, title, workId, ...(version !== undefined && { version }) }
  })

  return {
    focused,
    commentable,
    onFocus: (listener: () => void) => watch(() => focused.value?.id, listener),
  }
}
