/**
 * The one stream over which the web bridge pushes events to a page. Browsers open only a few
 * connections to one origin, so every subscriber shares it; it lives while somebody listens and
 * comes back by itself after a drop.
 */
import { browserBridgeFetch } from './web-bridge.ts'

export type BridgeChannel = 'files' | 'agentActivity' | 'clientPlugins' | 'execution'

export interface BridgeSubscriptionOptions {
  /** Called when the subscriber joins a stream that is already open. */
  joined?: () => void
  /** Called whenever the stream drops: what it would have said meanwhile is lost. */
  disconnected?: () => void
}

interface Subscriber extends BridgeSubscriptionOptions {
  channel: BridgeChannel
  listener: (event: unknown) => void
}

const FIRST_DELAY = 500
const LONGEST_DELAY = 5000
/** The bridge keeps few streams open. A page that nobody sees does not take one from those in view. */
const HIDDEN_DELAY = 60_000
const LONGEST_EVENT = 1_048_576

const subscribers = new Set<Subscriber>()
let current: AbortController | undefined
let retry: ReturnType<typeof setTimeout> | undefined
let open = false
let delay = FIRST_DELAY

export function subscribeBridgeEvents(
  channel: BridgeChannel,
  listener: (event: unknown) => void,
  options: BridgeSubscriptionOptions = {},
): () => void {
  const subscriber: Subscriber = { channel, listener, ...options }
  subscribers.add(subscriber)
  if (!current) {
    current = new AbortController()
    void connect(current)
  } else if (open) {
    queueMicrotask(() => {
      if (subscribers.has(subscriber)) subscriber.joined?.()
    })
  }
  return () => {
    if (subscribers.delete(subscriber) && subscribers.size === 0) close()
  }
}

function close() {
  current?.abort()
  clearTimeout(retry)
  current = undefined
  open = false
  delay = FIRST_DELAY
}

async function connect(attempt: AbortController): Promise<void> {
  try {
    const response = await browserBridgeFetch('events', { signal: attempt.signal })
    if (response.ok && response.body) {
      open = true
      delay = FIRST_DELAY
      await read(response.body)
    }
  } catch {
    // Whatever ended the attempt, the stream is tried again below.
  }
  if (attempt !== current || attempt.signal.aborted) return
  open = false
  for (const subscriber of subscribers) guard(() => subscriber.disconnected?.())
  const again = () => {
    document.removeEventListener('visibilitychange', seen)
    if (attempt !== current) return
    clearTimeout(retry)
    void connect(attempt)
  }
  const seen = () => {
    if (!document.hidden) again()
  }
  retry = setTimeout(again, document.hidden ? HIDDEN_DELAY : delay)
  document.addEventListener('visibilitychange', seen)
  delay = Math.min(delay * 2, LONGEST_DELAY)
}

async function read(body: ReadableStream<Uint8Array>): Promise<void> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let unfinished = ''
  try {
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return
      const lines = (unfinished + decoder.decode(value, { stream: true })).split('\n')
      unfinished = lines.pop() ?? ''
      if (unfinished.length > LONGEST_EVENT) throw new Error('Event exceeded stream limit.')
      for (const line of lines) if (line.startsWith('data:')) announce(line.slice(5))
    }
  } finally {
    void reader.cancel().catch(() => undefined)
  }
}

function announce(text: string) {
  const { channel, event } = JSON.parse(text) as { channel: BridgeChannel; event: unknown }
  for (const subscriber of subscribers) {
    if (subscriber.channel === channel) guard(() => subscriber.listener(event))
  }
}

function guard(call: () => void) {
  try {
    call()
  } catch (failure) {
    console.error(failure)
  }
}
