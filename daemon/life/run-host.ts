/** The life of the host's own process, from its lock to its last answer. */

import { randomBytes, randomUUID } from 'node:crypto'
import type { Ground } from '../base/ground.ts'
import { takeLock } from '../base/lock.ts'
import { openHost } from '../host/index.ts'
import type { StartModule } from '../seams.ts'
import { openSignals } from '../signals/index.ts'
import { buildOf } from './build.ts'
import { removeDescriptor, writeDescriptor } from './descriptor.ts'

/** The host before may still be ending, and others look now and then whether the lock is free. */
const LOCK_PATIENCE = 10_000

/**
 * Starts the host and resolves with the way to stop it, or with nothing when another one runs. The
 * lock is never released by hand: it is free at the moment the process is gone.
 */
export async function runHost(
  ground: Ground,
  modules: readonly StartModule[],
): Promise<(() => Promise<void>) | undefined> {
  const { folder, log, programs } = ground.surroundings
  if (!(await takeLock(folder.hostLock, LOCK_PATIENCE))) return
  // One that was killed may have left its description behind.
  removeDescriptor(folder)

  const signals = ground.use(openSignals)
  const instanceId = randomUUID()
  const token = randomBytes(32).toString('hex')
  const build = buildOf(programs)
  const host = await openHost({ token, instanceId, build, modules, log })
  writeDescriptor(folder, { url: host.url, token, instanceId, build, pid: process.pid })
  signals.raise('endpoint')
  log.note(`host started, ${build}`)

  return async () => {
    removeDescriptor(folder)
    signals.raise('endpoint')
    await host.close()
    log.note('host stopped')
  }
}
