/**
 * What the window's tabs can show. The form of a tab's id tells its kind, and each thing has one id, so
 * that opening it again leads to its tab. Nothing else reads these ids.
 */
import { fieldsOf } from '@zarvo/basics/json'
import { isUuid } from '@zarvo/basics/values'
import { isContentId } from '@zarvo/contracts/daemon'
import { CONVERSATION_VIEW } from '@zarvo/plugin-sdk/conversations'
import { pluginPanelId, type PluginPanelRef, pluginPanelRef } from '@zarvo/plugin-sdk/panels'
import type { Size } from '@zarvo/ui/dock'

/** What a plugin's view is told when a tab of its own was opened for something. */
export interface PluginInstanceContext {
  kind: 'instance'
  key: string
  state: unknown
}

export interface PluginTab extends Pick<PluginPanelRef, 'pluginId' | 'viewId'> {
  context?: PluginInstanceContext
}

/** A terminal on another server of the person. */
export interface RemoteTab {
  environmentId: string
  environmentName: string
  terminalId: string
  title: string
  /** The provider of the agent that runs in it. */
  provider?: string
}

interface Shown {
  content: { resourceId: string }
  plugin: PluginTab
  /** A terminal or an agent's session of this computer, by its pane. */
  resource: { resourceId: string }
  remote: RemoteTab
  folder: undefined
  home: undefined
}

export type TabContent = {
  [Kind in keyof Shown]: { component: Kind; params: Shown[Kind] }
}[keyof Shown]

const PANE = 'resource:'
const REMOTE = /^remote:([^:]*):([A-Za-z0-9_-]{1,128})$/

export const tabIds = {
  plugin: pluginPanelId,
  terminal: (paneId: string) => PANE + paneId,
  remote: ({ environmentId, terminalId }: Pick<RemoteTab, 'environmentId' | 'terminalId'>) =>
    `remote:${environmentId}:${terminalId}`,
  folder: 'folder',
  home: 'home',
}

export function minimumOf({ component }: TabContent): Size {
  return component === 'resource' || component === 'remote'
    ? { width: 180, height: 100 }
    : { width: 240, height: 180 }
}

/** Whether a tab is a chat with an agent, which gives it its name. */
export function isChat({ component, params }: TabContent): boolean {
  return (
    component === 'plugin' &&
    params.pluginId === CONVERSATION_VIEW.pluginId &&
    params.viewId === CONVERSATION_VIEW.viewId
  )
}

/** What a tab of this id shows, given what was kept of it; nothing when the two do not agree. */
export function tabContent(
  id: string,
  component: unknown,
  params: unknown,
): TabContent | undefined {
  const content = contentFor(id, params)
  return content?.component === component ? content : undefined
}

function contentFor(id: string, params: unknown): TabContent | undefined {
  const plugin = pluginPanelRef(id)
  if (plugin) return pluginContent(plugin, params)
  if (id === tabIds.folder) return { component: 'folder', params: undefined }
  if (id === tabIds.home) return { component: 'home', params: undefined }

  const [, environmentId, terminalId] = REMOTE.exec(id) ?? []
  if (isUuid(environmentId)) {
    const remote = fieldsOf(params)
    const isAgreed =
      remote['environmentId'] === environmentId && remote['terminalId'] === terminalId
    return isAgreed && isRemoteTab(remote) ? { component: 'remote', params: remote } : undefined
  }

  if (id.startsWith(PANE) && id.length > PANE.length) {
    const resourceId = id.slice(PANE.length)
    const isAgreed =
      fieldsOf(params)['resourceId'] === resourceId && /^[A-Za-z0-9-]{16,80}$/.test(resourceId)
    return isAgreed ? { component: 'resource', params: { resourceId } } : undefined
  }

  return isContentId(id) ? { component: 'content', params: { resourceId: id } } : undefined
}

function pluginContent({ pluginId, viewId, key }: PluginPanelRef, params: unknown) {
  const saved = fieldsOf(params)
  if (saved['pluginId'] !== pluginId || saved['viewId'] !== viewId) return undefined
  const ref = { pluginId, viewId }
  if (key === undefined) {
    return saved['context'] === undefined
      ? ({ component: 'plugin', params: ref } as const)
      : undefined
  }
  const { kind, key: savedKey, state = null } = fieldsOf(saved['context'])
  if (kind !== 'instance' || savedKey !== key) return undefined
  return { component: 'plugin', params: { ...ref, context: { kind, key, state } } } as const
}

function isRemoteTab(value: unknown): value is RemoteTab {
  const { environmentName, title, provider } = fieldsOf(value)
  return (
    typeof environmentName === 'string' &&
    typeof title === 'string' &&
    (provider === undefined || typeof provider === 'string')
  )
}
