/** The host's process: runs until it is told to stop. */

import { join } from 'node:path'
import type { JsonObject } from '@zarvo/basics/json'
import type { SyncStatus } from '@zarvo/contracts/daemon/account'
import { CloudPlace } from '../account/cloud-place.ts'
import { accountModule } from '../account/host-module.ts'
import { Context } from '../base/context.ts'
import { tellLog } from '../base/refusal.ts'
import { filesModule } from '../file-channel/host-module.ts'
import { openDevices } from '../devices/index.ts'
import { foldersModule } from '../folders/host-module.ts'
import { runHost } from '../host-process/index.ts'
import { openHost } from '../host/index.ts'
import { threadOf } from '../host/thread.ts'
import { processesModule } from '../processes/host-module.ts'
import { relayModule } from '../relay/host-module.ts'
import { openSync } from '../sync/index.ts'
import { terminalsModule } from '../terminals/host-module.ts'
import { vaultModule } from '../vault/host-module.ts'
import { deviceOfProcess, systemOfProcess } from './system.ts'

const system = systemOfProcess()
const { programs, folder, log } = system
const context = new Context(system)

// What nobody caught may have left anything half done: the next attach starts a fresh host.
process.on('uncaughtException', (failure) => {
  // Logged first, because exit() ends the process at once and nothing after it runs.
  log.fault(failure)
  process.exit(1)
})

/**
 * Shared by all that talk to the cloud and handed out before its origin is known; the content
 * thread's first message fills it in.
 */
const cloud = new CloudPlace()
const device = deviceOfProcess()
const content = threadOf<JsonObject, Partial<SyncStatus>>(
  join(programs, 'content-thread.js'),
  log,
  {
    heard: (origin) => cloud.found(String(origin)),
    // A reason is logged and put into words for the person; without one, the place is lost with no
    // explanation.
    ended: (reason) => cloud.lost(reason && tellLog(reason, folder.log)),
  },
)
/**
 * Sync work is asked of the content thread, so it does not hold up this one.
 */
const sync = openSync(context, device, content.ask)
const devices = openDevices(context, { cloud, fetch, device })
const relay = relayModule(context, cloud, (program, heard) => threadOf(program, log, { heard }))
const modules = [
  // Whatever else opens the vault needs its key.
  vaultModule(context),
  // It draws what the cloud needs as well.
  relay,
  content.module,
  accountModule(context, { cloud, fetch, device, sync, environment: devices }),
  foldersModule(context),
  filesModule(context),
  terminalsModule(context),
  processesModule(context),
  devices.module,
]

void runHost(context, (identity) =>
  openHost({ ...identity, modules, log, logFolder: folder.log }),
).then((stop) => {
  // Without a stop function there is nothing to run here: the context is closed and no signal
  // handlers are set.
  if (!stop) return context.close()
  let stopping: Promise<void> | undefined
  const end = () => {
    // A second signal finds the promise already there, so stop() is called once. Even if stopping
    // fails, the failure is logged, the context is closed and the process exits.
    stopping ??= stop()
      .catch(log.fault)
      .finally(() => {
        context.close()
        process.exit()
      })
  }
  process.on('SIGTERM', end).on('SIGINT', end)
})
