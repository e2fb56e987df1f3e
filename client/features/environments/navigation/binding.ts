/**
 * Which endpoint this window belongs to, remembered across restarts. Disconnecting is remembered too:
 * an answer that comes in after it, or after an attempt that was given up, binds nothing.
 */

import { Queue } from '@zarvo/basics/queue'
import type { EndpointIdentity } from '@zarvo/contracts/daemon/execution-registry'
import type { ContentJournal } from '@zarvo/modules/content-journal'
import { type EndpointBinding, type EnvironmentsStore, isSameEndpoint } from '../environments.ts'
import type { ExecutionRequests } from './bridges.ts'
import type { Observation } from './observation.ts'
import type { Runtime } from './runtime.ts'

const KEY = 'execution-endpoint'

/** The journal's entry. */
type Remembered = Pick<EnvironmentsStore, 'local' | 'attached'>

export function createBinding(
  store: EnvironmentsStore,
  bridge: ExecutionRequests,
  journal: Pick<ContentJournal, 'get' | 'put'>,
  observation: Observation,
  runtime: Runtime,
) {
  /** Each change of the binding is written before the next one begins. */
  const { run: enqueue } = new Queue()
  let version = 0

  const keep = (entry: Remembered) => journal.put(KEY, entry)

  /** Answers whether the window is bound now. */
  async function bind(local: EndpointIdentity, own: number): Promise<boolean> {
    if (own !== version) return false
    const { environmentId, endpointId } = local
    const binding: EndpointBinding = { environmentId, endpointId }
    await keep({ local, attached: binding })
    if (own !== version) {
      await keep({ local, attached: store.attached })
      return false
    }
    if (!isSameEndpoint(store.attached, binding)) {
      store.environmentRuntime = undefined
      store.sourceSession = null
      store.environmentSnapshot = undefined
      runtime.forgetVerified()
    }
    store.local = local
    store.attached = binding
    store.reachable = true
    store.error = ''
    store.endpointError = ''
    store.endpointCause = undefined
    return true
  }

  return {
    /** Answers whether the window was here before. */
    async restore(): Promise<boolean> {
      const entry = (await journal.get(KEY)) as Remembered | undefined
      if (!entry) return false
      store.local = entry.local
      store.attached = entry.attached
      return true
    },

    /** An attempt was given up: what it still brings must not bind the window. */
    fence(): void {
      version += 1
    },

    /** Lets the local service authorize this window, and start the endpoint if need be. */
    async attach(): Promise<void> {
      const own = version
      const local = await bridge.request({ method: 'connect' })
      if (await enqueue(() => bind(local, own))) await observation.refreshAnew()
    },

    /** Forgets the endpoint. Fails without a change when that cannot be remembered. */
    async release(): Promise<void> {
      version += 1
      await enqueue(async () => {
        await keep({ local: store.local, attached: null })
        version += 1
        store.attached = null
      })
    },
  }
}

export type Binding = ReturnType<typeof createBinding>
