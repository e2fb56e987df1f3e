/** Asks the service for plugins as the window does, past all that it would ask the person. */
import type { PluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage'
import type { Page } from 'playwright-core'

export const askPluginStorage = (page: Page, request: PluginStorageRequest) =>
  page.evaluate<{ value?: unknown }>(`zarvo.clientPlugins.request(${JSON.stringify(request)})`)

/** Installs a plugin that runs once the window looks at what is installed. */
export const putPlugin = (page: Page, bundle: object) =>
  askPluginStorage(page, { method: 'put', record: { bundle, enabled: true } })
