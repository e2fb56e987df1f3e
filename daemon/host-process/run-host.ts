/** The life of the host's own process, from its lock to its last answer. */

import { randomBytes, randomUUID } from 'node:crypto'
import { takeLock } from '@zarvo/sqlite/lock'
import type { Context } from '../base/context.ts'
import { openSignals } from '../signals/index.ts'
import { buildOf } from './build.ts'
import { clearDescriptor, runningHost, writeDescriptor } from './descriptor.ts'

/** The host before may still be ending, and others look now and then whether the lock is free. */
const LOCK_PATIENCE = 30_000

/** By what clients know one run of the host. */
export interface HostIdentity {
  token: string
  instanceId: string
  build: string
}

export interface RunningHost {
  url: string
  close(): Promise<void>
}

/**
 * Starts the host and resolves with the way to stop it, or with nothing when another one runs. The
 * lock is never released by hand: it is free at the moment the process is gone.
 */
export async function runHost(
  context: Context,
  open: (identity: HostIdentity) => Promise<RunningHost>,
): Promise<(() => Promise<void>) | undefined> {
  const { folder, log, programs } = context.system
  // One that waited on would take the place of the running host just when somebody stops that.
  const pointless = () => runningHost(folder) !== undefined
  if (!(await takeLock(folder.hostLock, LOCK_PATIENCE, pointless))) return
  // One that was killed may have left its description behind.
  clearDescriptor(folder)

  const signals = context.use(openSignals)
  const identity = {
    token: randomBytes(32).toString('hex'),
    instanceId: randomUUID(),
    build: buildOf(programs),
  }
  const host = await open(identity)
  writeDescriptor(folder, { ...identity, url: host.url, pid: process.pid })
  signals.raise('endpoint')
  log.note(`host started, ${identity.build}`)

  return async () => {
    clearDescriptor(folder)
    signals.raise('endpoint')
    await host.close()
    log.note('host stopped')
  }
}
