/** Answers one request about this device's endpoint and its saved agent sessions and terminals. */

import { DaemonUpdateRequired } from '@zarvo/contracts/daemon/execution-cause'
import type { EnvironmentSnapshot } from '@zarvo/contracts/daemon/execution-registry'
import { parseExecutionRequest } from '@zarvo/contracts/daemon/execution-request'
import type { Context } from '../base/context.ts'
import { checked } from '../base/refusal.ts'
import { openHostProcess } from '../host-process/index.ts'
import { openRegistry } from '../registry/index.ts'
import { resultCommand } from './command.ts'

/**
 * The request is parsed before anything is opened, so one that is not understood throws without
 * touching the registry. The host process is opened only by `status` and `connect`; 'local' and
 * 'apply-environment' get by with the registry alone.
 */
export async function executionAnswer(value: unknown, context: Context): Promise<unknown> {
  const request = checked(parseExecutionRequest, value)
  const registry = context.use(openRegistry)
  const status = () => context.use(openHostProcess).status()

  async function snapshot(): Promise<EnvironmentSnapshot> {
    // The status is awaited before the registry is read. The other way round, revision and
    // resources could grow old during the wait, and the snapshot would pair them with a later
    // status.
    const endpointStatus = await status()
    const { revision, resources } = registry.read()
    return {
      revision,
      local: registry.identity(),
      endpointStatus,
      // They all run in the one endpoint.
      statuses: Object.fromEntries(resources.map(({ id }) => [id, endpointStatus])),
      resources,
    }
  }

  switch (request.method) {
    case 'local':
      return registry.identity()
    case 'endpoint':
      return { local: registry.identity(), status: await status() }
    // The identity is also the answer when an update waits, since `connect` lets that one failure
    // pass. It therefore does not prove that a host is attached.
    case 'connect':
      await connect(context)
      return registry.identity()
    case 'environment-snapshot':
      return snapshot()
    case 'associations':
      return { environment: await snapshot(), activity: [] }
    case 'apply-environment':
      return registry.applyOperation(request.operation)
  }
}

/** An update that waits is left to the window's own attach, which shows it for review. */
async function connect(context: Context) {
  try {
    await context.use(openHostProcess).attach({ mode: 'attach' })
  } catch (failure) {
    // Any other failure goes on to the caller, and no identity is answered.
    if (!(failure instanceof DaemonUpdateRequired)) throw failure
  }
}

export const execution = resultCommand(executionAnswer)
