/**
 * Finding, starting, replacing and stopping the host. Whatever may start or stop one holds the start
 * lock meanwhile, so any number of programs that begin at once end up with one host.
 */

import { setTimeout as pause } from 'node:timers/promises'
import { Refusal } from '@zarvo/basics/refusal'
import { DaemonUpdateRequired, ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { ExecutionStatus } from '@zarvo/contracts/daemon/execution-registry'
import type { LocalReview } from '@zarvo/contracts/daemon/shell'
import { type HostDescriptor as HostAddress, hostRequest } from '@zarvo/service-client/host-request'
import { isLocked, takeLock } from '@zarvo/sqlite/lock'
import type { Context } from '../base/context.ts'
import type { Activity } from '../base/host-module.ts'
import { openSignals } from '../signals/index.ts'
import type { AttachMode } from './attach-mode.ts'
import { buildOf } from './build.ts'
import { type HostDescriptor, runningHost } from './descriptor.ts'
import { startHost } from './start-host.ts'

export { type AttachMode, parseAttachMode } from './attach-mode.ts'
export { buildOf } from './build.ts'
export { type HostIdentity, runHost, type RunningHost } from './run-host.ts'

/** A host may start for a minute, and another program may wait to start one before this. */
const START_LOCK_PATIENCE = 150_000
/** What the host itself allows its requests and modules, with some room. */
const STOP_PATIENCE = 20_000
const ANSWER_PATIENCE = 1000

export interface HostProcess {
  attach(mode: AttachMode): Promise<unknown>
  /** Stops the running host, whatever runs in it. */
  end(): Promise<void>
  /** The running host's state as windows show it. Starts nothing. */
  status(): Promise<ExecutionStatus>
}

export function openHostProcess(context: Context): HostProcess {
  const { folder, programs } = context.system

  /** Runs alone among all that start or stop a host. */
  async function alone<Result>(work: () => Promise<Result>): Promise<Result> {
    const lock = await takeLock(folder.startLock, START_LOCK_PATIENCE)
    if (!lock) throw failure('endpoint-unreachable')
    try {
      return await work()
    } finally {
      lock.release()
    }
  }

  async function attach(): Promise<HostAddress> {
    const build = buildOf(programs)
    const running = runningHost(folder)
    if (running?.build === build) return addressOf(running)
    return alone(async () => {
      const host = runningHost(folder)
      if (host?.build === build) return addressOf(host)
      if (host) {
        const activity = await activityOf(host)
        if (!activity || total(activity) > 0) throw updateOf(host, activity)
        await end(host)
      }
      return addressOf(await startHost(context))
    })
  }

  function restart(instanceId: string): Promise<HostAddress> {
    return alone(async () => {
      const host = runningHost(folder)
      if (host && host.instanceId !== instanceId) throw updateOf(host, await activityOf(host))
      if (host) await end(host)
      return addressOf(await startHost(context))
    })
  }

  async function find(): Promise<HostAddress> {
    const host = await presentHost()
    if (!host) throw failure('endpoint-stopped')
    return addressOf(host)
  }

  async function review(): Promise<LocalReview> {
    const host = await presentHost()
    if (!host) return null
    const activity = await activityOf(host)
    if (!activity) throw failure('endpoint-unreachable')
    return { instanceId: host.instanceId, terminals: activity.terminals }
  }

  function stop(instanceId: string | null): Promise<void> {
    return alone(async () => {
      const host = await settledHost()
      if (!host) return
      const reviewed =
        instanceId === null
          ? (await activityOf(host))?.terminals === 0
          : host.instanceId === instanceId
      if (!reviewed) {
        throw new Refusal(
          'What runs on this computer has changed. Review it again before stopping it.',
        )
      }
      await end(host)
    })
  }

  /** The host that runs; while another program starts or replaces it, the one that comes of that. */
  async function presentHost(): Promise<HostDescriptor | undefined> {
    return runningHost(folder) ?? alone(settledHost)
  }

  /**
   * The host that runs, once it is known: one whose starter was ended may still be starting, and one
   * that the system ends may still be at it.
   */
  async function settledHost(): Promise<HostDescriptor | undefined> {
    const last = performance.now() + STOP_PATIENCE
    for (;;) {
      const host = runningHost(folder)
      if (host || !isLocked(folder.hostLock)) return host
      if (performance.now() > last) throw failure('endpoint-unreachable')
      await pause(20)
    }
  }

  /** Resolves when the host's process is gone: its files may be replaced next. */
  async function end(host: HostDescriptor) {
    signalProcess(host.pid, 'SIGTERM')
    const last = performance.now() + STOP_PATIENCE
    // The lock alone does not tell: another host may have it the moment that this one is gone.
    const isThere = () => signalProcess(host.pid, performance.now() > last ? 'SIGKILL' : 0)
    while (isLocked(folder.hostLock) && isThere()) await pause(20)
    // The host told of its end when that began; only now does its state read as stopped.
    context.use(openSignals).raise('endpoint')
  }

  async function status(): Promise<ExecutionStatus> {
    const host = runningHost(folder)
    if (!host)
      return unavailable(isLocked(folder.hostLock) ? 'endpoint-unreachable' : 'endpoint-stopped')
    const activity = await activityOf(host)
    if (!activity) return unavailable('endpoint-unreachable')
    // A host of another build in which nothing runs is replaced by whoever attaches next.
    if (host.build !== buildOf(programs) && total(activity) > 0) {
      return unavailable('incompatible-version')
    }
    return { state: 'available', reason: 'Execution on this device is ready.' }
  }

  return {
    status,
    end: () =>
      alone(async () => {
        const host = await settledHost()
        if (host) await end(host)
      }),
    async attach(mode) {
      switch (mode.mode) {
        case 'attach':
          return attach()
        case 'restart':
          return restart(mode.instanceId)
        case 'find':
          return find()
        case 'review':
          return review()
        case 'stop':
          return stop(mode.instanceId)
        case 'restore':
          throw new Refusal('This version of the local Zarvo service cannot restore backups.')
      }
    },
  }
}

const REASONS = {
  'endpoint-stopped': 'Execution on this device is stopped.',
  'endpoint-unreachable': 'Execution on this device does not answer.',
  'incompatible-version': 'An update of execution on this device waits for a restart.',
}

function unavailable(cause: keyof typeof REASONS): ExecutionStatus {
  return { state: 'unavailable', reason: REASONS[cause], cause }
}

function failure(cause: keyof typeof REASONS): ExecutionFailure {
  return new ExecutionFailure(REASONS[cause], cause)
}

/** What clients are given; the rest of the description is the service's own. */
function addressOf({ url, token, instanceId }: HostDescriptor): HostAddress {
  return { url, token, instanceId }
}

/** What runs in the host, or nothing when it does not answer. */
async function activityOf(host: HostDescriptor): Promise<Activity | undefined> {
  try {
    const { activity } = (await hostRequest(host, '/instance', {}, ANSWER_PATIENCE)) as {
      activity: Activity
    }
    return activity
  } catch {
    return undefined
  }
}

function total({ terminals, clients, operations }: Activity): number {
  return terminals + clients + operations
}

function updateOf({ instanceId }: HostDescriptor, activity?: Activity): DaemonUpdateRequired {
  return new DaemonUpdateRequired({ instanceId, ...(activity && { activity }) })
}

/** Says whether there is such a process; the signal 0 only asks. */
function signalProcess(pid: number, signal: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(pid, signal)
  } catch {
    return false
  }
}
