/** What stands on a tab: its title, and whether it holds something unsaved. */
import { useMessages } from '@zarvo/ui/messages'
import type { DockTab } from '@zarvo/ui/dock'
import { shallowReactive, watch } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import type { TabContent } from './tab-kinds.ts'

/** What the window calls one of its tabs, and the icon that it gives it. */
export interface TabFace {
  title: string
  icon: string
}

/** The tabs whose names only the owner of the workspace knows. */
export interface TabOwner {
  /** A terminal or agent session of this computer; nothing while its host does not hold the pane. */
  resourceTab?: (paneId: string) => TabFace | undefined
  folderTab?: () => TabFace | undefined
  /** A plugin's view, by its tab: the title and icon that its plugin declares for it now. */
  pluginTitle?: (tab: string) => string | undefined
  pluginIcon?: (tab: string) => { path: string; fill?: true } | undefined
}

export function useTabFaces(navigation: ContentNavigation, owner: TabOwner) {
  const texts = useMessages(contentMessages)

  function resourceTitle(id: string): string {
    const { workspace } = texts.value
    const resource = navigation.resource(id)
    if (!resource) return workspace.unavailable
    const title = navigation.resourceTitle(id) ?? resource.title
    return resource.kind === 'work' ? workspace.workOverview(title) : title
  }

  /** Tells each tab of its own item alone, so that no other is drawn anew for a change. */
  const unsaved = shallowReactive(new Set<string>())
  watch(
    () => [
      ...navigation.renameDrafts.keys(),
      ...navigation.drafts.keys(),
      ...navigation.pending.flatMap(({ commands }) => commands.map(({ id }) => id)),
    ],
    (ids) => {
      const now = new Set(ids)
      for (const id of unsaved) if (!now.has(id)) unsaved.delete(id)
      for (const id of now) unsaved.add(id)
    },
    { immediate: true, flush: 'sync' },
  )

  return {
    /** The present title; what nobody can name now keeps the title that it had. */
    titleOf({ id, content, title }: DockTab<TabContent>): string {
      const { component, params } = content
      if (component === 'content') return resourceTitle(params.resourceId)
      if (component === 'resource') return owner.resourceTab?.(params.resourceId)?.title ?? title
      if (component === 'folder') return owner.folderTab?.()?.title ?? title
      if (component === 'plugin') return owner.pluginTitle?.(id) ?? title
      return component === 'home' ? texts.value.workspace.home : title
    },
    /** Only items of the content can hold something unsaved: their tabs have the same id. */
    isDirty: (id: string): boolean => unsaved.has(id),
  }
}
