/** Reads what the operating system and the environment say about a process of the service. */

import { homedir } from 'node:os'
import { dirname } from 'node:path'
import { dataFolderPath, openDataFolder } from '../base/data-folder.ts'
import type { Surroundings } from '../base/ground.ts'
import { openLog } from '../base/log.ts'

export function surroundingsOfProcess(): Surroundings {
  const environment = process.env
  const root = dataFolderPath({ platform: process.platform, environment, home: homedir() })
  const folder = openDataFolder(root)
  const now = () => new Date()
  return {
    folder,
    now,
    log: openLog(folder.log, now),
    launch: environment.ZARVO_LAUNCH,
    programs: dirname(process.argv[1] ?? '.'),
    environment,
  }
}
