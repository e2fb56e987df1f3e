/** Answers one request about installed plugins and what is kept for them. */

import { parsePluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage-request'
import type { Ground } from '../base/ground.ts'
import { checked } from '../base/refusal.ts'
import { openPlugins } from '../plugins/index.ts'
import { resultCommand } from './command.ts'

export function pluginStorage(request: unknown, ground: Ground): unknown {
  return ground.use(openPlugins).request(checked(parsePluginStorageRequest, request))
}

export const clientPlugins = resultCommand(pluginStorage)
