/** A window on a device whose local service is played by the test. */

import { ExecutionFailure, toResult } from '@zarvo/contracts/daemon/execution-cause'
import type {
  EnvironmentSnapshot,
  ExecutionAnnouncement,
  ExecutionRequest,
  ExecutionResource,
  ExecutionStatus,
} from '@zarvo/contracts/daemon/execution-registry'
import type { RuntimeReattach, SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { Listeners } from '@zarvo/basics/listeners'
import { createPinia } from 'pinia'
import { createEnvironmentNavigation } from './environment-navigation.ts'
import { useEnvironmentsStore } from './environments.ts'

/**
 * Takes a single digit, or the last group would be longer than a UUID allows. 1 and 2 are taken by
 * the environment and the endpoint.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`

export const terminal = (digit: number, title = 'Terminal'): ExecutionResource => ({
  kind: 'terminal',
  id: id(digit),
  title,
  directory: '/home/ada',
  environmentId: id(1),
  endpointId: id(2),
})

/**
 * Plays the service for any number of windows, which share its journal, announcements and
 * resources. Answers read the fields of `device` as they are made, so a test changes `status`,
 * `instance` or `revision` between requests.
 */
export function testDevice() {
  const events = new Listeners<ExecutionAnnouncement>()
  const journal = new Map<string, unknown>()
  const local = { environmentId: id(1), endpointId: id(2) }
  const device = {
    local,
    journal,
    /** What the window asked for, in order. */
    asked: [] as string[],
    status: { state: 'available', reason: 'Ready.' } as ExecutionStatus,
    instance: 'first',
    revision: 1,
    resources: [] as ExecutionResource[],
    /** Waits here before an answer is given; may refuse it. */
    before: async (_method: string): Promise<void> => {},
    tell: events.tell,

    snapshot: (): EnvironmentSnapshot => ({
      revision: device.revision,
      local: device.local,
      endpointStatus: device.status,
      statuses: {},
      resources: device.resources,
    }),

    openWindow({ desktop = true } = {}) {
      // Each window has a store of its own, so what two of them have in common comes from the
      // device.
      const store = useEnvironmentsStore(createPinia())
      const bridge = { request: answer as never, subscribe: events.add }
      const runtime = { openExecutionEnvironment: openEnvironment, openProject }
      const kept = {
        get: async (key: string) => journal.get(key),
        // Keeps a copy, so that what the window changes later in the same object does not alter
        // the saved value.
        put: async (key: string, value: unknown) => void journal.set(key, structuredClone(value)),
      }
      return createEnvironmentNavigation(store, bridge, runtime, desktop, kept)
    },
  }

  async function take(method: string) {
    device.asked.push(method)
    await device.before(method)
  }

  async function answer(request: ExecutionRequest): Promise<unknown> {
    // Taken before the wait: a test that holds a read in `before` while a change goes through gets
    // an answer with the older revision, as a slow read would give.
    const snapshot = device.snapshot()
    await take(request.method)
    if (request.method === 'endpoint') return { local: device.local, status: device.status }
    if (request.method === 'environment-snapshot') return snapshot
    if (request.method !== 'apply-environment') return device.local
    const { revision, commands } = request.operation
    // The registry knows this refusal by its first words, and then reads and sends once more;
    // other words would make it a plain failure.
    if (revision !== device.revision) throw new Error('Execution bindings changed. Read again.')
    for (const command of commands) {
      const changed = command.type === 'put' ? command.resource.id : command.id
      // Makes a new array for each command, so a snapshot given out earlier keeps its list.
      device.resources = device.resources.filter((saved) => saved.id !== changed)
      if (command.type === 'put') device.resources.push(command.resource)
    }
    device.revision += 1
    return { revision: device.revision, resources: device.resources }
  }

  const openEnvironment = (wanted?: RuntimeReattach) =>
    toResult(async () => {
      await take(wanted ? `the runtime of ${wanted.instanceId}` : 'any runtime')
      // Once `instance` is another, a window that wants `first` is refused with a cause that ends
      // its recovery without a further attempt.
      if (wanted && wanted.instanceId !== device.instance) {
        throw new ExecutionFailure('Replaced by another instance.', 'identity-mismatch')
      }
      const workspace = { daemonFolderId: 'environment', generation: device.instance }
      const { instance: instanceId } = device
      return { workspace, project: '/agents', environment: true as const, instanceId }
    })

  const openProject = (root: string) =>
    toResult(async () => {
      await take(`the folder ${root}`)
      return { project: { root, name: root } } as SourceSession
    })

  return device
}
