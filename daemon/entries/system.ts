/** Reads what the operating system and the environment say about a process of the service. */

import { homedir, hostname } from 'node:os'
import { dirname } from 'node:path'
import { cutText } from '@zarvo/basics/text'
import type { DeviceDescription } from '../account/index.ts'
import type { System } from '../base/context.ts'
import { dataFolderPath, openDataFolder } from '../base/data-folder.ts'
import { openLog } from '../base/log.ts'

/** The cloud takes no device with a longer name, and some networks give such ones. */
const MAX_NAME = 120

export function systemOfProcess(): System {
  const environment = process.env
  const home = homedir()
  const root = dataFolderPath({ platform: process.platform, environment, home })
  const folder = openDataFolder(root)
  const now = () => new Date()
  return {
    folder,
    now,
    log: openLog(folder.log, now),
    launch: environment.ZARVO_LAUNCH,
    programs: dirname(process.argv[1] ?? '.'),
    environment,
    home,
    followTimeZone() {
      // The runtime looks again when the variable is removed, even where there is none. One that is
      // set is meant to stay.
      if (environment.TZ === undefined) delete environment.TZ
    },
  }
}

/** How this computer shows among the devices of an account, until the person gives it a name. */
export function deviceOfProcess(): DeviceDescription {
  const platforms: Partial<Record<NodeJS.Platform, DeviceDescription['platform']>> = {
    darwin: 'macos',
    win32: 'windows',
  }
  return {
    name: cutText(process.env.ZARVO_DEVICE_NAME || hostname(), MAX_NAME),
    platform: platforms[process.platform] ?? 'linux',
  }
}
