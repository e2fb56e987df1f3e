/** What other parts of the window do with its tabs. */
import { pluginPanelRef } from '@zarvo/plugin-sdk/panels'
import { useMessages } from '@zarvo/ui/messages'
import type { Dock, DockPlace, DockSide } from '@zarvo/ui/dock'
import { contentMessages } from '../messages/index.ts'
import { minimumOf, type RemoteTab, type TabContent, tabContent, tabIds } from './tab-kinds.ts'

/** One of several tabs of the same plugin view. */
export interface PluginViewInstance {
  key: string
  title?: string
  /** What the view is opened for. */
  state?: unknown
}

export interface TabOperationsOwner {
  dock: Dock<TabContent>
  /** The present title of a tab, as far as somebody knows it. */
  titleOf: (tab: { id: string; title: string; content: TabContent }) => string
  /** Tells the navigation which tab is active now. */
  followTab: () => void
  save: () => void
  /** Where a task was dropped that is about to open; asked once. */
  takeDropPlace: () => DockPlace | undefined
}

export type TabOperations = ReturnType<typeof useTabOperations>

export function useTabOperations({
  dock,
  titleOf,
  followTab,
  save,
  takeDropPlace,
}: TabOperationsOwner) {
  const texts = useMessages(contentMessages)

  /** Opens a tab, or brings it to the front where it is. */
  function open(id: string, content: TabContent, title = '', place?: DockPlace): void {
    if (dock.tabs.has(id)) return dock.activate(id)
    // What a saved layout would refuse must not get into one.
    if (!tabContent(id, content.component, content.params)) {
      throw new Error('This can’t be opened in a tab.')
    }
    const tab = { id, title, content, minimum: minimumOf(content) }
    dock.add({ ...tab, title: titleOf(tab) }, place)
  }

  /** Opens a tab where the person sees it: out of the way of a group that fills the dock. */
  function show(...tab: Parameters<typeof open>): void {
    dock.maximized = false
    open(...tab)
  }

  function closeTabs(ids: readonly string[]): void {
    const open = ids.filter((id) => dock.tabs.has(id))
    if (open.length === 0) return
    for (const id of open) dock.close(id)
    followTab()
    save()
  }

  const remoteTitle = ({ title, environmentName }: RemoteTab) =>
    texts.value.workspace.remoteTab(title, environmentName)

  return {
    closeTabs,

    openResource(resourceId: string): void {
      open(resourceId, { component: 'content', params: { resourceId } })
      save()
    },

    showPluginView(
      pluginId: string,
      viewId: string,
      title: string,
      instance?: PluginViewInstance,
    ): void {
      const id = tabIds.plugin(pluginId, viewId, instance?.key)
      if (!pluginPanelRef(id)) throw new Error('Invalid plugin view reference.')
      const context = instance && {
        kind: 'instance' as const,
        key: instance.key,
        state: instance.state ?? null,
      }
      const params = { pluginId, viewId, ...(context && { context }) }
      show(id, { component: 'plugin', params }, instance?.title ?? title)
      if (!instance) dock.update(id, { title })
      const place = takeDropPlace()
      if (place) dock.move(id, place)
      followTab()
      save()
    },
    setPluginViewTitle(
      pluginId: string,
      viewId: string,
      key: string | undefined,
      title: string,
    ): void {
      const id = tabIds.plugin(pluginId, viewId, key)
      if ((dock.tabs.get(id)?.title ?? title) === title) return
      dock.update(id, { title })
      save()
    },
    closePluginView: (pluginId: string, viewId: string, key?: string) =>
      closeTabs([tabIds.plugin(pluginId, viewId, key)]),
    hasPluginView: (pluginId: string, viewId: string) =>
      dock.tabs.has(tabIds.plugin(pluginId, viewId)),

    /** Shows a terminal of this computer, beside another one when a side is given. */
    showResource(paneId: string, referencePaneId?: string, side?: DockSide): void {
      const reference =
        referencePaneId === undefined ? undefined : dock.groupOf(tabIds.terminal(referencePaneId))
      const group = (reference ?? dock.activeGroup)?.id
      const isBeside = side && (reference || referencePaneId === undefined)
      const content = { component: 'resource', params: { resourceId: paneId } } as const
      show(tabIds.terminal(paneId), content, '', { group, ...(isBeside && { side, even: true }) })
      followTab()
      save()
    },
    closeResource: (paneId: string) => closeTabs([tabIds.terminal(paneId)]),
    resourceActive: (paneId: string) => dock.active === tabIds.terminal(paneId),

    showRemote(target: RemoteTab): void {
      show(tabIds.remote(target), { component: 'remote', params: target }, remoteTitle(target))
      followTab()
      save()
    },
    /** A terminal was given a new name on its server. */
    retitleRemote(renamed: Pick<RemoteTab, 'environmentId' | 'terminalId' | 'title'>): void {
      const id = tabIds.remote(renamed)
      const content = dock.tabs.get(id)?.content
      if (content?.component !== 'remote' || content.params.title === renamed.title) return
      const params = { ...content.params, title: renamed.title }
      dock.update(id, { title: remoteTitle(params), content: { ...content, params } })
      save()
    },
    closeRemote: (target: Pick<RemoteTab, 'environmentId' | 'terminalId'>) =>
      closeTabs([tabIds.remote(target)]),

    /** The folder belongs beside the person's content: what they have selected stays so. */
    showFolder(): void {
      show(tabIds.folder, { component: 'folder', params: undefined })
      save()
    },
    closeFolder: () => closeTabs([tabIds.folder]),
    showHome(): void {
      show(tabIds.home, { component: 'home', params: undefined })
      followTab()
      save()
    },
  }
}
