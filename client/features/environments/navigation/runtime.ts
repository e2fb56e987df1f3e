/**
 * The one runtime in which this device's terminals and agents run, as this window has it attached.
 * Every answer is fenced: what was asked for before the runtime was cleared, or for another endpoint,
 * never lands.
 */

import {
  DaemonUpdateRequired,
  executionCause,
  ExecutionFailure,
  type ExecutionCause,
  type ServiceResult,
} from '@zarvo/contracts/daemon/execution-cause'
import type { EnvironmentOpened, RuntimeReattach } from '@zarvo/contracts/daemon/workspace-events'
import { errorMessage } from '@zarvo/modules/errors'
import { type EnvironmentsStore, isSameEndpoint } from '../environments.ts'
import type { EnvironmentTexts } from '../messages/index.ts'
import type { RuntimeBridge } from './bridges.ts'

interface Attach {
  /** The very runtime that is wanted; any without one. */
  target?: RuntimeReattach
  answer: Promise<EnvironmentOpened>
  /** An explicit connection took this one's place. */
  successor?: Attach
}

export function createRuntime(
  store: EnvironmentsStore,
  bridge: RuntimeBridge,
  texts: () => EnvironmentTexts['navigation'],
) {
  let version = 0
  let attaching: Attach | undefined
  /** What this window had attached last, and recovery brings back. */
  let verified: RuntimeReattach | undefined

  /** Refuses whatever needs the endpoint while that one cannot be used. */
  function requireEndpoint(fallback: ExecutionCause = 'endpoint-unreachable'): void {
    const { reason, cause } = store.transportStatus
    if (!store.canOpenRuntime) throw new ExecutionFailure(reason, cause ?? fallback)
  }

  function opened<Value>(result: ServiceResult<Value>): Value {
    if (result.ok) return result.value
    if (result.daemonUpdate) store.daemonUpdate = result.daemonUpdate
    throw new ExecutionFailure(result.error, executionCause(result, 'work-attachment'))
  }

  async function attachNow(target?: RuntimeReattach): Promise<EnvironmentOpened> {
    const own = ++version
    const binding = store.attached
    const runtime = opened(await bridge.openExecutionEnvironment(target))
    if (version !== own || !isSameEndpoint(store.attached, binding)) {
      throw new ExecutionFailure(texts().connectFirst, 'identity-mismatch')
    }
    store.environmentRuntime = runtime
    store.runtimeError = ''
    store.runtimeCause = undefined
    const { instanceId, workspace } = runtime
    if (instanceId) verified = { instanceId, generation: workspace.generation }
    return runtime
  }

  function begin(target?: RuntimeReattach): Attach {
    const attach: Attach = {
      target,
      answer: attachNow(target)
        .catch((failure: unknown) => {
          if (attach.successor) return attach.successor.answer
          throw failure
        })
        .finally(() => {
          if (attaching === attach) attaching = undefined
        }),
    }
    return attach
  }

  return {
    requireEndpoint,
    opened,
    get verified() {
      return verified
    },
    forgetVerified(): void {
      verified = undefined
    },

    /** Shows why a connection, a recovery or an opened folder failed. */
    fail(failure: unknown, fallback: ExecutionCause = 'unknown'): void {
      store.runtimeError = errorMessage(failure)
      store.runtimeCause = executionCause(failure, fallback)
      if (failure instanceof DaemonUpdateRequired) store.daemonUpdate = failure.update
    },

    /** What is on its way cannot land any more, and nobody else waits for it. */
    fence(): void {
      version += 1
      attaching = undefined
    },

    /**
     * Attaches the runtime that this window had before, or the one that runs when there was none.
     * `null` stands for an explicit connection, which takes whichever runs now.
     */
    async attachEnvironment(reattach?: RuntimeReattach | null): Promise<EnvironmentOpened> {
      requireEndpoint()
      if (store.environmentRuntime && !reattach) return store.environmentRuntime
      const isExplicit = reattach === null
      const last = attaching
      // Who wants the old runtime may be refused, and the person has just accepted another.
      if (last && !(isExplicit && last.target)) return last.answer
      attaching = begin(isExplicit ? undefined : (reattach ?? verified))
      if (last) last.successor = attaching
      return attaching.answer
    },
  }
}

export type Runtime = ReturnType<typeof createRuntime>
