/**
 * The road of a page that runs in an ordinary browser: authenticated requests to the local web
 * bridge that served the page. The token stands in the page's markup and is replaced there when
 * the bridge says that it has expired.
 */
import { Listeners } from '@zarvo/basics/listeners'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'

const TOKEN_SELECTOR = 'meta[name="zarvo-bridge-token"]'

/** Names this page to the web bridge for as long as it lives. */
export const agentClientId = crypto.randomUUID()

/** How long a request that answers at once may take before the page gives up on it. */
export const ANSWER_TIMEOUT = 65_000

const tokenElement = () => document.querySelector<HTMLMetaElement>(TOKEN_SELECTOR)

export function browserBridgeToken(): string {
  const token = tokenElement()?.content
  if (!token) {
    throw new ExecutionFailure(
      'This page has no local bridge. Open Zarvo through an authorized local bridge to use Local.',
      'bridge-unavailable',
    )
  }
  return token
}

let refreshing: Promise<void> | undefined

/** Reads a fresh token out of the page's own markup; concurrent callers share one read. */
export function refreshBridgeToken(rejected: string): Promise<void> {
  if (tokenElement()?.content !== rejected) return Promise.resolve()
  refreshing ??= reloadToken(rejected).finally(() => {
    refreshing = undefined
  })
  return refreshing
}

async function reloadToken(rejected: string): Promise<void> {
  const response = await fetch('/', {
    cache: 'no-store',
    credentials: 'same-origin',
    redirect: 'error',
    signal: AbortSignal.timeout(5000),
  })
  if (!response.ok || !response.headers.get('content-type')?.includes('text/html')) return
  const markup = new DOMParser().parseFromString(await response.text(), 'text/html')
  const token = markup.querySelector<HTMLMetaElement>(TOKEN_SELECTOR)?.content ?? ''
  const element = tokenElement()
  if (element?.content === rejected && /^[0-9a-f]{64}$/.test(token)) element.content = token
}

export interface BridgeRequest {
  headers?: Record<string, string>
  body?: string
  signal?: AbortSignal
}

const AGENT_METHODS = ['events', 'workAgent']
const PLUGIN_METHODS = ['events', 'clientPlugins']

function post(method: string, token: string, { headers, body, signal }: BridgeRequest) {
  return fetch(`/__zarvo/${method}`, {
    method: 'POST',
    headers: {
      ...headers,
      'X-Zarvo-Token': token,
      ...(AGENT_METHODS.includes(method) && { 'X-Zarvo-Agent-Client': agentClientId }),
      ...(PLUGIN_METHODS.includes(method) && { 'X-Zarvo-Plugin-Client': agentClientId }),
    },
    body,
    signal,
  })
}

const refusals = new Listeners<void>()

/**
 * Tells when the bridge no longer knows this page, as after an update of Zarvo. It answers nothing that
 * the page asks, until it is loaded anew.
 */
export const onPageRefused = refusals.add

/**
 * One request to the web bridge. An expired token is refreshed and the request sent once more;
 * the bridge refuses such a request before it carries anything out, so nothing happens twice.
 */
export async function browserBridgeFetch(
  method: string,
  request: BridgeRequest = {},
): Promise<Response> {
  const response = await postRefreshed(method, request)
  if (response.status === 403) refusals.tell()
  return response
}

async function postRefreshed(method: string, request: BridgeRequest): Promise<Response> {
  const token = browserBridgeToken()
  const response = await post(method, token, request)
  const expired =
    response.status === 403 && response.headers.get('X-Zarvo-Auth') === 'expired-token'
  if (!expired || request.signal?.aborted) return response

  await refreshBridgeToken(token).catch(() => undefined)
  const fresh = tokenElement()?.content
  if (!fresh || fresh === token || request.signal?.aborted) return response
  await response.body?.cancel()
  return post(method, fresh, request)
}

/** A request with a JSON body that must be answered in good time. */
export function browserBridgeAsk(method: string, value: unknown): Promise<Response> {
  return browserBridgeFetch(method, {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(value),
    signal: AbortSignal.timeout(ANSWER_TIMEOUT),
  })
}
