/**
 * How the outcome of a call crosses a process boundary. Every answer travels in one envelope, and a
 * failure that a client may have to act on carries a machine cause beside its sentence for the
 * person. Clients choose what to offer from the cause alone and never read meaning into the
 * sentence.
 */

import { Refusal } from '@zarvo/basics/refusal'
import { isOneOf } from '@zarvo/basics/values'

export const EXECUTION_CAUSES = [
  'bridge-unavailable',
  'endpoint-stopped',
  'endpoint-unreachable',
  'unauthorized',
  'identity-mismatch',
  'incompatible-version',
  'work-attachment',
  'timeout',
  'unknown',
] as const
export type ExecutionCause = (typeof EXECUTION_CAUSES)[number]

/** An update of the local service that waits for the person's review, as the service reports it. */
export interface PendingDaemonUpdate {
  /** The running instance that the restart replaces; a restart is accepted for this one only. */
  instanceId: string
  /** What the restart would stop; absent when the running service cannot tell. */
  activity?: { terminals: number; clients: number; operations: number }
  /** The folder that was being opened when the update was found. */
  project?: string
}

export interface ServiceFailure {
  ok: false
  error: string
  daemonUpdate?: PendingDaemonUpdate
  executionCause?: ExecutionCause
}

export type ServiceResult<T = unknown> = { ok: true; value: T } | ServiceFailure

export class ExecutionFailure extends Refusal {
  readonly executionCause: ExecutionCause

  constructor(message: string, cause: ExecutionCause) {
    super(message)
    this.executionCause = cause
  }
}

export class DaemonUpdateRequired extends Refusal {
  readonly executionCause = 'incompatible-version'
  readonly update: PendingDaemonUpdate

  constructor(update: PendingDaemonUpdate) {
    super(
      'Local execution update ready. Restart and reconnect to continue. Restarting stops daemon-owned terminals and agents across all Desks.',
    )
    this.update = update
  }
}

export function isExecutionCause(value: unknown): value is ExecutionCause {
  return isOneOf(EXECUTION_CAUSES, value)
}

/** The cause that a failure carries, or the fallback when it carries none that is known here. */
export function executionCause(
  failure: unknown,
  fallback: ExecutionCause = 'unknown',
): ExecutionCause {
  return carriedCause(failure) ?? fallback
}

function carriedCause(failure: unknown): ExecutionCause | undefined {
  if (typeof failure !== 'object' || failure === null || !('executionCause' in failure)) return
  return isExecutionCause(failure.executionCause) ? failure.executionCause : undefined
}

/** Runs an operation and answers its outcome as an envelope; it never fails itself. */
export async function toResult<T>(operation: () => T | Promise<T>): Promise<ServiceResult<T>> {
  try {
    return { ok: true, value: await operation() }
  } catch (failure) {
    const cause = carriedCause(failure)
    return {
      ok: false,
      error: failure instanceof Error ? failure.message : 'Source operation failed.',
      ...(failure instanceof DaemonUpdateRequired && { daemonUpdate: failure.update }),
      ...(cause && { executionCause: cause }),
    }
  }
}

/**
 * The page's reading of an envelope: its value, or its failure raised again with a cause in every
 * case, so that the page always knows which remedy it may offer.
 */
export function executionValue<T>(
  result: ServiceResult<T>,
  fallback: ExecutionCause = 'unknown',
): T {
  if (result.ok) return result.value
  if (result.daemonUpdate) throw new DaemonUpdateRequired(result.daemonUpdate)
  throw new ExecutionFailure(result.error, executionCause(result, fallback))
}

/**
 * The shell's reading of an envelope that it will wrap again for the page. A failure without a known
 * cause stays without one, so that the page can still choose its own fallback.
 */
export function serviceValue<T>(result: ServiceResult<T>): T {
  if (result.ok || result.daemonUpdate || carriedCause(result)) return executionValue(result)
  throw new Error(result.error)
}
