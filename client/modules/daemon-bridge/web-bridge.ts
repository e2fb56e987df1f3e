/**
 * The road of a page that runs in an ordinary browser: authenticated requests to the local web
 * bridge that served the page. The token stands in the page's markup and is replaced there when
 * the bridge says that it has expired.
 */
import { Listeners } from '@zarvo/basics/listeners'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import { isProofNeeded, provesItself, requestLost } from './bridge-proof.ts'
import { fetchLarge, isLarge } from './large-requests.ts'

const TOKEN_SELECTOR = 'meta[name="zarvo-bridge-token"]'

/** Names this page to the web bridge for as long as it lives. */
const agentClientId = crypto.randomUUID()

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
  await proveBridge()
  const response = await fetch('/index.html', {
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
  /** Goes out as JSON. */
  value?: unknown
  signal?: AbortSignal
}

const AGENT_METHODS = ['events', 'workAgent']
const PLUGIN_METHODS = ['events', 'clientPlugins']

async function post(method: string, token: string, { headers, value, signal }: BridgeRequest) {
  if (isProofNeeded()) await proveBridge()
  const address = `/__zarvo/${method}`
  const init: RequestInit = {
    method: 'POST',
    // The token says it all; the cookie is for the page alone.
    credentials: 'omit',
    headers: {
      ...(value !== undefined && { 'Content-Type': 'application/json' }),
      ...headers,
      'X-Zarvo-Token': token,
      ...(AGENT_METHODS.includes(method) && { 'X-Zarvo-Agent-Client': agentClientId }),
      ...(PLUGIN_METHODS.includes(method) && { 'X-Zarvo-Plugin-Client': agentClientId }),
    },
    signal,
  }
  if (isLarge(value)) return fetchLarge(address, init, value)
  return fetch(address, { ...init, body: JSON.stringify(value) })
}

/**
 * Why a page is no longer connected: the bridge was replaced in an update and knows it again once it is
 * loaded anew; or it has ended, and whoever answers in its place, if only a later bridge, is a stranger
 * to this page.
 */
export type PageRefusal = 'replaced' | 'ended'

const refusals = new Listeners<PageRefusal>()

/** Tells when nothing that the page asks is answered any more. */
export const onPageRefused = refusals.add

/** For whoever tried long enough to find anybody at the page's address. */
export const tellBridgeEnded = () => refusals.tell('ended')

/** Fails unless it is this page's own bridge that answers. */
export async function proveBridge(): Promise<void> {
  if (!isProofNeeded() || (await provesItself())) return
  refusals.tell('ended')
  throw new ExecutionFailure(
    'Zarvo was closed or started anew. Open the link that it shows in the terminal.',
    'bridge-unavailable',
  )
}

/**
 * One request to the web bridge. An expired token is refreshed and the request sent once more;
 * the bridge refuses such a request before it carries anything out, so nothing happens twice. Fails
 * when the bridge knows this page no more.
 */
export async function browserBridgeFetch(
  method: string,
  request: BridgeRequest = {},
): Promise<Response> {
  const response = await postRefreshed(method, request).catch((failure: unknown) => {
    if (!request.signal?.aborted) requestLost()
    throw failure
  })
  if (response.status !== 403) return response
  refusals.tell('replaced')
  throw new ExecutionFailure(
    'The local bridge rejected this page’s credential. Reload the page from the bridge.',
    'unauthorized',
  )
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
  return browserBridgeFetch(method, { value, signal: AbortSignal.timeout(ANSWER_TIMEOUT) })
}

const UNREACHABLE =
  'Zarvo cannot be reached from this page. It may have been closed in the terminal.'

/**
 * Says what a person can do about a request that got no answer, where the browser's own words would be
 * shown. Give it to the `catch` of a request.
 */
export function wordLostRequest(failure: unknown): never {
  if (failure instanceof DOMException && failure.name === 'TimeoutError') {
    throw new ExecutionFailure('Zarvo did not answer in time.', 'timeout')
  }
  // What the browser says of any connection that it did not get, or lost.
  if (failure instanceof TypeError) throw new ExecutionFailure(UNREACHABLE, 'bridge-unavailable')
  throw failure
}

const REPLACED = 'Zarvo was updated while this window was open. Restart it to go on.'

/** Says what to do about screens that can't be loaded when they are first shown, as long as the page lives. */
export function wordLostScreens(): void {
  addEventListener('vite:preloadError', (event) => {
    const { payload } = event as Event & { payload: Error }
    // The desktop window has them all at hand, until an update puts others in their place.
    if (!tokenElement()) {
      payload.message = REPLACED
      return
    }
    requestLost()
    payload.message = UNREACHABLE
  })
}
