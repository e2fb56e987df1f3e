/** What the parts of a view's host share: the view's frame, and the way to it. */
import type { JsonObject } from '@zarvo/basics/json'
import type { Permission } from '@zarvo/plugin-sdk/permissions'
import type { PluginManager } from '../manager/manager.ts'
import type { PluginViewProps } from './types.ts'

export interface ViewPort {
  readonly manager: PluginManager
  readonly props: Readonly<PluginViewProps>
  frame(): HTMLIFrameElement | null
  /** Lies over the frame, for what the window itself shows in the view. */
  layer(): HTMLElement | null
  /** Says something to the view. Nobody hears it any more once the frame has gone. */
  post(message: JsonObject): void
}

/** Whether the plugin may do this at the moment: a view's frame can outlive the run of its plugin a little. */
export function may({ manager, props }: ViewPort, permission: Permission): boolean {
  const plugin = manager.info(props.pluginId)
  return (
    plugin?.enabled === true &&
    plugin.status === 'active' &&
    plugin.manifest.permissions.includes(permission)
  )
}
