/** The browser tabs of a view, from its first request for one until the plugin stops or the view goes. */
import { onScopeDispose } from 'vue'
import type { ViewPort } from '../port.ts'
import { PluginBrowserSurface } from './surface.ts'

export function useBrowserTabs(port: ViewPort, pageTitle: string) {
  const { manager, props, post } = port
  let surface: PluginBrowserSurface | undefined
  let forget = () => {}

  function dispose(): void {
    forget()
    surface?.dispose()
    surface = undefined
  }
  onScopeDispose(dispose)

  function make(): PluginBrowserSurface {
    const frame = port.frame()
    const layer = port.layer()
    if (!frame || !layer) throw new Error('Browser view is unavailable.')
    // Its pages end before the plugin does.
    forget = manager.trackViewResource(props.pluginId, props.viewId, dispose)
    return new PluginBrowserSurface({
      frame,
      layer,
      pageTitle,
      pluginId: props.pluginId,
      bridge: window.zarvoBrowser,
      isInPlace: props.embeddedBrowser,
      emit: (state) => post({ kind: 'plugin-browser-event', state }),
      page: (event) => post({ kind: 'plugin-browser-page', event }),
    })
  }

  return {
    request: async (command: unknown) => (surface ??= make()).request(command),
  }
}
