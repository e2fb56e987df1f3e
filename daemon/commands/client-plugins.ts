/** Answers one request about installed plugins and what is kept for them. */

import { parsePluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage-request'
import type { Context } from '../base/context.ts'
import { checked } from '../base/refusal.ts'
import { openPlugins } from '../plugins/index.ts'
import { resultCommand } from './command.ts'

export function pluginStorage(request: unknown, context: Context): unknown {
  return context.use(openPlugins).request(checked(parsePluginStorageRequest, request))
}

export const clientPlugins = resultCommand(pluginStorage)
