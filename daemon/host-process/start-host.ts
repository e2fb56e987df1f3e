/** Starts the host as a program of its own, which outlives whoever started it. */

import { spawn } from 'node:child_process'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import { isLocked } from '@zarvo/sqlite/lock'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { type HostDescriptor, clearDescriptor, runningHost } from './descriptor.ts'

/** A first start may have to bring large stores to a new format. */
const START_PATIENCE = 60_000

/** Resolves once the host takes requests. */
export async function startHost(context: Context): Promise<HostDescriptor> {
  const { folder, programs, environment: given } = context.system
  // Data of a newer version is refused here, in a sentence: the host could only end without a word.
  context.use(openState)
  // What is meant for the command that starts the host is not for the host and its terminals.
  const { ZARVO_HOST_ATTACH: _mode, ZARVO_LAUNCH: _launch, ...rest } = given
  const { ZARVO_WEB_COMMAND: _command, ...environment } = rest
  // One that was killed left its description, which would pass for the new host's once that has its
  // lock. While somebody holds the lock, the description is theirs: nothing else leads to that host.
  if (!isLocked(folder.hostLock)) clearDescriptor(folder)
  const child = spawn(process.execPath, [join(programs, 'daemon-entry.js')], {
    cwd: resolve(programs, '..', '..'),
    detached: true,
    env: environment,
    stdio: 'ignore',
    windowsHide: true,
  })
  let ended = false
  child.once('error', () => (ended = true)).once('exit', () => (ended = true))
  child.unref()

  const end = performance.now() + START_PATIENCE
  for (;;) {
    const host = runningHost(folder)
    if (host) return host
    if (ended || performance.now() > end) throw notStarted()
    await pause(15)
  }
}

function notStarted(): ExecutionFailure {
  return new ExecutionFailure(
    'The local Zarvo service did not start. Try again; if it stays, restart the computer.',
    'endpoint-stopped',
  )
}
