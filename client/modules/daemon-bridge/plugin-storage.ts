/** Plugin storage, through the desktop shell or the local web bridge. */
import {
  executionCause,
  ExecutionFailure,
  serviceValue,
  type ServiceResult,
} from '@zarvo/contracts/daemon/execution-cause'
import { subscribeBridgeEvents } from './bridge-events.ts'
import type { PluginStorageEvent, PluginStorageRequest } from './desktop-bridge.ts'
import { browserBridgeAsk, wordLostRequest } from './web-bridge.ts'

export interface ClientPluginBridge {
  request(request: PluginStorageRequest): Promise<unknown>
  subscribe(listener: (event: PluginStorageEvent) => void): () => void
}

/**
 * A refusal by status passes no failure, so its cause is whatever `executionCause` makes of
 * `undefined`.
 */
const unavailable = (reason: string, failure?: unknown) =>
  new ExecutionFailure(
    `Plugin storage is unavailable: ${reason}. Plugins need the local Zarvo service to read or save their state.`,
    executionCause(failure),
  )

export function clientPluginBridge(): ClientPluginBridge {
  const desktop = window.zarvo?.clientPlugins
  if (!desktop) return { request: requestOverWeb, subscribe: subscribeOverWeb }
  return {
    request: async (request) => serviceValue(await desktop.request(request)),
    subscribe: (listener) => desktop.subscribe(listener),
  }
}

async function requestOverWeb(request: PluginStorageRequest): Promise<unknown> {
  // The order of the two catches matters. The first puts a lost connection or a timeout into words
  // a person can use, and always throws; the second sets those words into the sentence about
  // plugin storage and keeps the cause.
  const response = await browserBridgeAsk('clientPlugins', request)
    .catch(wordLostRequest)
    .catch((failure: unknown) => {
      throw unavailable(reasonOf(failure), failure)
    })
  if (!response.ok) throw unavailable(`the local bridge returned ${response.status}`)
  return serviceValue((await response.json()) as ServiceResult)
}

function reasonOf(failure: unknown): string {
  if (executionCause(failure) === 'timeout') return 'the local bridge did not answer in time'
  // A `TypeError` from `fetch` arrives here already reworded, and loses only its last full stop,
  // because the sentence in `unavailable` adds its own. Something that is no `Error`, or has an
  // empty message, gets the general reason.
  const message = failure instanceof Error ? failure.message : ''
  // It stands within a sentence.
  return message.replace(/\.$/, '') || 'the local bridge is unreachable'
}

/** After a drop nobody knows what changed, so the listener drops its cached reads. */
function subscribeOverWeb(listener: (event: PluginStorageEvent) => void): () => void {
  // There is no `joined` here: a listener that comes to an open stream is told nothing until the
  // next event or drop.
  return subscribeBridgeEvents('clientPlugins', (event) => listener(event as PluginStorageEvent), {
    disconnected: () => listener({ type: 'changed' }),
  })
}
