/**
 * The names under which the window's dock keeps the tabs of plugin views. None of their pieces can hold a
 * colon, so a name always says what it is of.
 */
import { clientPluginId } from '@zarvo/contracts/daemon/bridge'
import { contributionIdentity } from '@zarvo/contracts/daemon/primitives'

export interface PluginPanelRef {
  pluginId: string
  viewId: string
  /** Tells the instances of a view apart; the view's own tab has none. */
  key?: string
}

export function pluginInstanceKey(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,80}$/.test(value)
}

/** Checks nothing: `pluginPanelRef` reads back only what is a panel's name. */
export function pluginPanelId(pluginId: string, viewId: string, key?: string): string {
  return ['plugin', pluginId, viewId, ...(key ? [key] : [])].join(':')
}

export function pluginPanelRef(id: string): PluginPanelRef | null {
  const [form, pluginId, viewId, key, ...more] = id.split(':')
  if (form !== 'plugin' || !clientPluginId(pluginId) || !contributionIdentity(viewId)) return null
  if (key === undefined) return { pluginId, viewId }
  return pluginInstanceKey(key) && more.length === 0 ? { pluginId, viewId, key } : null
}
