/** A plugin that asks the window for something while it runs. */
import { PLUGIN_VALUE_BYTES } from '@zarvo/plugin-sdk/json-value'
import type { Permission } from '@zarvo/plugin-sdk/permissions'
import type { PluginEntry, PluginSession } from '../manager/entry.ts'

export interface AskingPlugin {
  entry: PluginEntry
  session: PluginSession
  /** It ships with the application. */
  isCore: boolean
}

export const REVOKED = 'Plugin runtime has been revoked.'

export function checkPermission({ entry }: AskingPlugin, permission: Permission): void {
  if (!entry.manifest.permissions.includes(permission)) {
    throw new Error(`Plugin does not declare ${permission}.`)
  }
}

/** The most bytes of a message to or from a plugin; the application's own have no limit. */
export function bytesFor({ isCore }: Pick<AskingPlugin, 'isCore'>, bytes = PLUGIN_VALUE_BYTES) {
  return isCore ? Infinity : bytes
}
