/** What plugins and the window itself keep in the local service: installed bundles and values. */

export interface InstalledPluginRecord {
  /** The plugin's manifest and files; the plugin platform reads it. */
  bundle: unknown
  enabled: boolean
}

export type PluginStorageRequest =
  | { method: 'list' }
  | { method: 'put'; record: InstalledPluginRecord }
  | { method: 'remove'; id: string }
  | { method: 'get'; owner: string; key: string }
  | { method: 'set'; owner: string; key: string; value: unknown; unbounded?: true }

/** Told to every page but the one whose write it was. */
export interface PluginStorageEvent {
  type: 'changed'
}
