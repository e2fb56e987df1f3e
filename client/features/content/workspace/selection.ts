/**
 * Ties the tab that the person works in to the item that the navigation has selected, so that the tree
 * shows where they are, and an item chosen there opens.
 */
import { isContentId } from '@zarvo/contracts/daemon'
import type { Dock } from '@zarvo/ui/dock'
import { watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'
import type { TabContent } from './tab-kinds.ts'

export function useTabSelection(
  navigation: ContentNavigation,
  dock: Dock<TabContent>,
  open: (resourceId: string) => void,
) {
  watch(
    () => [navigation.selectedId, navigation.selections],
    ([id]) => {
      if (isContentId(id)) open(id)
    },
  )

  return {
    /** Selects what the active tab shows; nothing for what is no item of the content. */
    follow(): void {
      const id = dock.active
      const content = id === undefined ? undefined : dock.tabs.get(id)?.content
      if (id === undefined || content?.component !== 'content') {
        if (navigation.selectedId !== undefined) void navigation.deselect()
        return
      }
      if (navigation.selectedId === id) return
      const resource = navigation.resource(id)
      if (resource) void navigation.select(resource)
      else {
        navigation.selectedId = id
        navigation.view = 'content'
      }
    },
  }
}
