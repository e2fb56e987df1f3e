/**
 * The window's copy of what is saved on this device, and the only way to change it. Reads overtake
 * changes: whatever comes in with an older revision than the one held changes no record.
 */

import { canonical } from '@zarvo/basics/json'
import { Queue } from '@zarvo/basics/queue'
import type {
  EnvironmentSnapshot,
  ExecutionAnswers,
  ExecutionCommand,
} from '@zarvo/contracts/daemon/execution-registry'
import { errorMessage } from '@zarvo/modules/errors'
import type { EnvironmentsStore } from '../environments.ts'
import type { ExecutionRequests } from './bridges.ts'

type Records = ExecutionAnswers['apply-environment']

/** The service has no cause for this refusal: it is told by its words. */
const MOVED_ON = 'Execution bindings changed'

export function createRegistry(store: EnvironmentsStore, bridge: ExecutionRequests) {
  const { run: enqueue } = new Queue()
  let reading: Promise<EnvironmentSnapshot> | undefined
  let isStale = false

  function accept(read: EnvironmentSnapshot): EnvironmentSnapshot {
    const held = store.environmentSnapshot
    const isOlder = held !== undefined && read.revision < held.revision
    const accepted = isOlder
      ? { ...read, revision: held.revision, resources: held.resources }
      : read
    store.environmentSnapshot = accepted
    return accepted
  }

  function read(fresh = false): Promise<EnvironmentSnapshot> {
    const held = store.environmentSnapshot
    if (!fresh && !isStale && held) return Promise.resolve(held)
    if (reading) return reading
    isStale = false
    const own = bridge
      .request({ method: 'environment-snapshot' })
      .then(accept)
      .finally(() => {
        if (reading === own) reading = undefined
      })
    reading = own
    return own
  }

  /** What a command would leave as it is needs no sending. */
  function effective(commands: readonly ExecutionCommand[], { resources }: Records) {
    const saved = new Map(resources.map((resource) => [resource.id, resource]))
    return commands.filter((command) =>
      command.type === 'remove'
        ? saved.has(command.id)
        : canonical(saved.get(command.resource.id)) !== canonical(command.resource),
    )
  }

  async function send(
    commands: readonly ExecutionCommand[],
    snapshot: EnvironmentSnapshot,
  ): Promise<Records> {
    const changes = effective(commands, snapshot)
    if (changes.length === 0) return snapshot
    const { revision } = snapshot
    const operation = { operationId: crypto.randomUUID(), revision, commands: changes }
    const answer = await bridge.request({ method: 'apply-environment', operation })
    const held = store.environmentSnapshot
    if (!held || answer.revision >= held.revision) {
      const nothing = {
        local: store.local ?? snapshot.local,
        endpointStatus: store.observedEndpointStatus,
        statuses: {},
      }
      store.environmentSnapshot = { ...(held ?? nothing), ...answer }
    }
    return answer
  }

  async function change(commands: readonly ExecutionCommand[]): Promise<Records> {
    try {
      return await send(commands, await read())
    } catch (failure) {
      if (!errorMessage(failure).includes(MOVED_ON)) throw failure
      // A read that is under way may have begun before the change that came first.
      await reading?.catch(() => undefined)
      return send(commands, await read(true))
    }
  }

  return {
    accept(read: EnvironmentSnapshot): void {
      isStale = false
      accept(read)
    },
    /** Something changed; it is read when it is next needed. */
    expire(): void {
      isStale = true
    },
    /** A window, this one or another, brought the registry to this revision. */
    follow(revision: number): void {
      if (revision <= (store.environmentSnapshot?.revision ?? 0)) return
      isStale = true
      if (store.environmentSnapshot) void read().catch(() => undefined)
    },
    readEnvironment: read,
    associations: () => bridge.request({ method: 'associations' }),
    applyEnvironment: (commands: readonly ExecutionCommand[]): Promise<Records> =>
      enqueue(async () => {
        store.busy = true
        try {
          return await change(commands)
        } catch (failure) {
          store.error = errorMessage(failure)
          throw failure
        } finally {
          store.busy = false
        }
      }),
  }
}

export type Registry = ReturnType<typeof createRegistry>
