/** The execution registry and its announcements, through the shell or the local web bridge. */
import {
  ExecutionFailure,
  executionValue,
  type ServiceResult,
} from '@zarvo/contracts/daemon/execution-cause'
import type { ExecutionAnswers } from '@zarvo/contracts/daemon/execution-registry'
import { subscribeBridgeEvents } from './bridge-events.ts'
import type { ExecutionAnnouncement, ExecutionRequest } from './desktop-bridge.ts'
import { browserBridgeAsk } from './web-bridge.ts'

export interface ExecutionBridge {
  request<Asked extends ExecutionRequest>(
    request: Asked,
  ): Promise<ExecutionAnswers[Asked['method']]>
  subscribe(listener: (event: ExecutionAnnouncement) => void): () => void
}

/**
 * The road is chosen at each call by whether the shell has put its `execution` object on the
 * window. On both roads the reply goes through `executionValue`, so a caller gets the bare value
 * and never the envelope around it.
 */
export function executionBridge(): ExecutionBridge {
  const desktop = window.zarvo?.execution
  if (!desktop) return { request: requestOverWeb, subscribe: subscribeOverWeb }
  return {
    request: async (request) => executionValue(await desktop.request(request)),
    subscribe: (listener) => desktop.subscribe(listener),
  }
}

async function requestOverWeb<Asked extends ExecutionRequest>(
  request: Asked,
): Promise<ExecutionAnswers[Asked['method']]> {
  // This `catch` covers the request alone. A bad status or an unreadable body comes later and does
  // not pass through `transportFailure`.
  const response = await browserBridgeAsk('execution', request).catch((failure: unknown) => {
    throw transportFailure(failure)
  })
  // A 403 does not get this far, since `browserBridgeFetch` has already thrown it as
  // `unauthorized`. A 500, say, ends here with the cause `unknown`.
  if (!response.ok) {
    throw new ExecutionFailure(`Execution endpoint returned ${response.status}.`, 'unknown')
  }
  return executionValue((await response.json()) as ServiceResult<ExecutionAnswers[Asked['method']]>)
}

function transportFailure(failure: unknown): ExecutionFailure {
  // This check has to come first: a failure that already names its cause, such as `unauthorized`,
  // would otherwise be turned into `bridge-unavailable`.
  if (failure instanceof ExecutionFailure) return failure
  if (failure instanceof DOMException && failure.name === 'TimeoutError') {
    return new ExecutionFailure('The local bridge did not answer in time.', 'timeout')
  }
  return new ExecutionFailure(
    'The local bridge is unreachable from this browser.',
    'bridge-unavailable',
  )
}

/** A listener that may have missed something reads the endpoint again. */
function subscribeOverWeb(listener: (event: ExecutionAnnouncement) => void): () => void {
  // This announcement is made here and did not come over the stream. The subscriber that opens the
  // stream gets no `joined` call, so it has to do its first read itself.
  const readAgain = () => listener({ type: 'endpoint' })
  return subscribeBridgeEvents('execution', (event) => listener(event as ExecutionAnnouncement), {
    joined: readAgain,
    disconnected: readAgain,
  })
}
