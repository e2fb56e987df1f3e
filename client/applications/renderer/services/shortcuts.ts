/** The question where a shortcut to the item in front goes. Its dialog shows while there is one. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '@zarvo/features/content'
import { computed, shallowReactive } from 'vue'

export type Shortcuts = ReturnType<typeof createShortcuts>

export function createShortcuts(content: ContentNavigation) {
  /** Desks have this in their own menus, which tell one from another. */
  const target = computed(() => {
    const { selected: item } = content
    return item && item.kind !== 'work' && content.isShortcutTarget(item) ? item : undefined
  })
  const isOffered = computed(() => target.value !== undefined)

  const state = shallowReactive({
    /** The item that the question is about. */
    item: undefined as ContentResource | undefined,
    /** The item in front can show in other places too. */
    get isOffered() {
      return isOffered.value
    },
    ask: () => void (state.item = target.value),
    close: () => void (state.item = undefined),
  })
  return state
}
