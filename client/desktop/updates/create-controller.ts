import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'
import type { AppUpdateState } from '@zarvo/contracts/daemon/shell'
import { UpdateController, type Updater } from './update-controller.ts'

/** The controller for this computer and build, which decide whether there are updates at all. */
export function createUpdateController(): UpdateController {
  return new UpdateController({
    version: app.getVersion(),
    channelFile: join(app.getPath('userData'), 'updates.json'),
    unavailable: whyUnavailable(),
    createUpdater,
  })
}

function whyUnavailable(): AppUpdateState['reason'] {
  if (!app.isPackaged) return 'development'
  if (process.platform !== 'win32' && process.platform !== 'darwin') return 'platform'
  return existsSync(join(process.resourcesPath, 'app-update.yml')) ? undefined : 'unconfigured'
}

/** The updater is loaded only where there is something to update. */
async function createUpdater(): Promise<Updater> {
  const { NsisUpdater, MacUpdater } = await import('electron-updater')
  return process.platform === 'win32' ? new NsisUpdater() : new MacUpdater()
}
