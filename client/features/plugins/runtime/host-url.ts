/** Where the pages of sandboxed frames lie. The build makes one for each plugin that may use the network. */
import { PLUGIN_NETWORK_ORIGINS } from '@zarvo/contracts/daemon/plugin-network'

/** Without a plugin's id, or for one without a page of its own, the page that reaches nothing. */
export function pluginHostUrl(pluginId?: string): string {
  const hasOwnPage = pluginId !== undefined && Object.hasOwn(PLUGIN_NETWORK_ORIGINS, pluginId)
  return hasOwnPage ? `./plugin-host.${pluginId}.html` : './plugin-host.html'
}
