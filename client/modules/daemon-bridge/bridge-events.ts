/**
 * The one stream over which the web bridge pushes events to a page. Browsers open only a few
 * connections to one origin, so every subscriber shares it; it lives while somebody listens and
 * comes back by itself after a drop.
 */
import { tell } from '@zarvo/basics/listeners'
import { Lines } from '@zarvo/basics/lines'
import { Pauses } from '@zarvo/basics/pauses'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { streamEnded, streamOpened } from './bridge-proof.ts'
import { browserBridgeFetch, tellBridgeEnded } from './web-bridge.ts'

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

/** The bridge keeps few streams open. A page that nobody sees does not take one from those in view. */
const HIDDEN_DELAY = 60_000
const LONGEST_EVENT = 1_048_576
/** The bridge's last word: it keeps its port until every page has broken off the connection. */
const LAST_WORD = 'ended'
/** An update has the next bridge there by then. After this many failures the person hears of it. */
const SILENT_FAILURES = 3

const subscribers = new Set<Subscriber>()
const pauses = new Pauses(500, 5000)
let current: AbortController | undefined
let retry: ReturnType<typeof setTimeout> | undefined
let open = false
let failures = 0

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
  pauses.reset()
}

async function connect(attempt: AbortController): Promise<void> {
  try {
    const response = await browserBridgeFetch('events', { signal: attempt.signal })
    if (response.ok && response.body) {
      open = true
      streamOpened()
      pauses.reset()
      failures = 0
      await read(response.body)
    }
  } catch {
    // Whatever ended the attempt, the stream is tried again below.
  }
  streamEnded()
  if (attempt !== current || attempt.signal.aborted) return
  open = false
  failures += 1
  if (failures > SILENT_FAILURES) tellBridgeEnded()
  for (const subscriber of subscribers) tell(() => subscriber.disconnected?.())
  const again = () => {
    stopLooking()
    if (attempt !== current) return
    clearTimeout(retry)
    void connect(attempt)
  }
  const stopLooking = onPageSeen(again)
  const pause = pauses.next()
  retry = setTimeout(again, document.hidden ? HIDDEN_DELAY : pause)
}

async function read(body: ReadableStream<Uint8Array>): Promise<void> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  const stream = new Lines()
  try {
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return
      const lines = stream.take(decoder.decode(value, { stream: true }))
      if (stream.pending > LONGEST_EVENT) throw new Error('Event exceeded stream limit.')
      for (const line of lines) {
        // From now on nothing goes out unproved, and only then may somebody else have the port.
        if (line === LAST_WORD) return streamEnded()
        if (line.startsWith('data:')) announce(line.slice(5))
      }
    }
  } finally {
    void reader.cancel().catch(() => undefined)
  }
}

function announce(text: string) {
  const { channel, event } = JSON.parse(text) as { channel: BridgeChannel; event: unknown }
  for (const subscriber of subscribers) {
    if (subscriber.channel === channel) tell(subscriber.listener, event)
  }
}
