/**
 * Keeps one encrypted channel to an environment. It passes through the relay or, on the environment's
 * own computer, straight to it. When it drops, another one is opened for as long as somebody needs it.
 */

import { Pauses } from '@zarvo/basics/pauses'
import {
  CHANNEL_METHODS,
  channelRefusal,
  type ClientToEnvironment,
  directChannelUrl,
  encodeChannelMessage,
  type EnvironmentToClient,
  parseDirectPort,
  parseEnvironmentToClient,
  RELAY_CLOSE,
  RELAY_HEARTBEAT,
  RELAY_LIMITS,
  relaySocketUrl,
} from '@zarvo/contracts/relay'
import {
  type ChannelCipher,
  type ChannelHandshake,
  type Sign,
  startChannel,
} from '@zarvo/sync-core'
import { RelayChannelError } from './error.ts'
import { openExchange } from './exchange.ts'
import { ChannelState, type RelayConnection } from './relay-connection.ts'
import { browserWake } from './wake.ts'

export interface ConnectOptions {
  environmentId: string
  /** The environment's public key as this device trusts it. */
  environmentKey: Uint8Array
  device: { publicKey: Uint8Array; sign: Sign }
  /** Asked before every try. */
  ticket: () => Promise<{ relay: string; ticket: string }>
  /** Read off the environment's screen. */
  pairingSecret?: string
  /** With `false` the first drop is the end. */
  reconnect?: boolean
  /** Whether the environment may run on this very computer, where it needs no relay. */
  direct?: boolean
  wake?: (listener: () => void) => () => void
  WebSocket?: typeof WebSocket
  /** How long a request waits for its reply, in milliseconds. */
  timeoutMs?: number
}

export const REPLY_MS = 30_000
/** How long an open channel has to prove itself after the page was away. */
const WAKE_PROBE_MS = 4000
const DIRECT_WELCOME_MS = 2000
/** How long an address of this computer is left alone after it failed. */
const DIRECT_REST_MS = 300_000

type Timer = ReturnType<typeof setTimeout>

/** A socket straight to the environment that was not welcomed yet. */
interface Candidate {
  socket: WebSocket
  url: string
  late: Timer
  /** Where to go instead, when nothing else is open. */
  fallback?: string
}

export function connectEnvironment(options: ConnectOptions): RelayConnection {
  const { environmentId, environmentKey, device, reconnect = true } = options
  const { timeoutMs = REPLY_MS, WebSocket: Socket = WebSocket, wake = browserWake } = options
  const state = new ChannelState()
  const exchange = openExchange(send, timeoutMs)
  const directFailures = new Map<string, number>()
  let socket: WebSocket | undefined
  let cipher: ChannelCipher | undefined
  let candidate: Candidate | undefined
  let directUrl: string | undefined
  const pauses = new Pauses(1000, 30_000)
  /** Names the present try. */
  let generation = 0
  let began = 0
  let heard = 0
  let messages = 0
  let retry: Timer | undefined
  /** Runs while a socket through the relay waits to be welcomed. */
  let late: Timer | undefined
  let heartbeat: Timer | undefined
  let probe: Timer | undefined

  async function open() {
    if (state.finished) return
    const own = (generation += 1)
    const isPresent = () => !state.finished && generation === own
    began = Date.now()
    retry = undefined
    state.become(pauses.taken === 0 ? 'connecting' : 'offline')
    try {
      const { relay, ticket } = await options.ticket()
      if (!isPresent()) return
      const url = relaySocketUrl(relay, 'channel', environmentId, ticket)
      if (directUrl !== undefined && isRested(directUrl)) dialDirect(directUrl, url)
      else dial(url)
    } catch (failure) {
      if (!isPresent()) return
      if (failure instanceof RelayChannelError) finish(failure)
      else schedule()
    }
  }

  function isRested(url: string): boolean {
    return Date.now() - (directFailures.get(url) ?? -Infinity) > DIRECT_REST_MS
  }

  function dial(url: string) {
    dropCandidate()
    const dialled = new Socket(url)
    socket = dialled
    cipher = undefined
    late = setTimeout(() => {
      leaveSocket()
      dialled.close()
      schedule()
    }, timeoutMs)
    greet(dialled, options.pairingSecret, () => finish(new RelayChannelError('handshake')))
  }

  function dialDirect(url: string, fallback?: string) {
    dropCandidate()
    const dialled = new Socket(url)
    const late = setTimeout(giveUp, DIRECT_WELCOME_MS, dialled)
    candidate = { socket: dialled, url, late, fallback }
    // The port is open to every program of this computer, so it never hears a pairing secret.
    greet(dialled, undefined, () => giveUp(dialled))
  }

  function dropCandidate() {
    const dropped = candidate
    candidate = undefined
    clearTimeout(dropped?.late)
    dropped?.socket.close()
  }

  function giveUp(dialled: WebSocket) {
    if (candidate?.socket !== dialled) return
    const { url, fallback } = candidate
    dropCandidate()
    directFailures.set(url, Date.now())
    if (fallback !== undefined && !socket && !state.finished) dial(fallback)
  }

  /** Shows who this device is, and takes the socket for the channel once the environment has, too. */
  function greet(dialled: WebSocket, pairingSecret: string | undefined, failed: () => void) {
    let handshake: ChannelHandshake | undefined
    let isWelcomed = false
    const counts = () => dialled === socket || dialled === candidate?.socket
    dialled.binaryType = 'arraybuffer'

    dialled.addEventListener('open', () => {
      if (dialled === socket) heard = Date.now()
      const { publicKey: deviceKey, sign } = device
      startChannel({ environmentId, environmentKey, deviceKey, sign, pairingSecret }).then(
        (started) => {
          if (!counts()) return
          handshake = started
          dialled.send(started.hello)
        },
        () => counts() && failed(),
      )
    })
    dialled.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (!counts()) return
      if (dialled === socket) {
        heard = Date.now()
        messages += 1
      }
      if (typeof data === 'string' || !handshake) return
      const bytes = new Uint8Array(data as ArrayBuffer)
      if (isWelcomed) return take(dialled, bytes)
      try {
        const welcome = handshake.finish(bytes)
        isWelcomed = true
        adopt(dialled, welcome)
      } catch {
        failed()
      }
    })
    // The end of the socket follows, and says more.
    dialled.addEventListener('error', () => undefined)
    dialled.addEventListener('close', ({ code, reason }) => {
      if (dialled === candidate?.socket) return giveUp(dialled)
      if (dialled !== socket) return
      leaveSocket()
      if (!state.finished) dropped(code, reason)
    })
  }

  function leaveSocket() {
    socket = undefined
    cipher = undefined
    clearTimeout(late)
    clearInterval(heartbeat)
  }

  function adopt(welcomed: WebSocket, welcome: { cipher: ChannelCipher; counter: number }) {
    const isDirect = welcomed === candidate?.socket
    if (isDirect) {
      clearTimeout(candidate?.late)
      candidate = undefined
      const former = socket
      leaveSocket()
      former?.close()
    }
    clearTimeout(late)
    socket = welcomed
    cipher = welcome.cipher
    pauses.reset()
    heard = Date.now()
    heartbeat = setInterval(beat, RELAY_LIMITS.heartbeatMs)
    exchange.resume(welcome.counter)
    if (state.present !== 'open') state.become('open')
    if (options.direct && !isDirect) void goDirect(welcomed)
  }

  function beat() {
    if (socket?.readyState !== Socket.OPEN) return
    if (Date.now() - heard > 2 * RELAY_LIMITS.heartbeatMs) restart()
    else socket.send(RELAY_HEARTBEAT.ping)
  }

  /** Leaves the relay for a port of this computer, where the environment has one here. */
  async function goDirect(through: WebSocket) {
    const port = await exchange
      .request(CHANNEL_METHODS.status)
      .then(parseDirectPort, () => undefined)
    if (port === undefined || state.finished || socket !== through || candidate) return
    directUrl = directChannelUrl(port, environmentId)
    if (isRested(directUrl)) dialDirect(directUrl)
  }

  function take(from: WebSocket, frame: Uint8Array) {
    if (from !== socket || !cipher) return
    let message: EnvironmentToClient | undefined
    try {
      message = parseEnvironmentToClient(cipher.open(frame))
    } catch {
      // Somebody on the way changed, dropped or repeated something.
      return from.close()
    }
    if (message) exchange.hear(message)
  }

  /** Says whether a channel took it. Fails for what no frame can hold. */
  function send(message: ClientToEnvironment): boolean {
    if (!socket || !cipher || socket.readyState !== Socket.OPEN) return false
    socket.send(cipher.seal(encodeChannelMessage(message)))
    return true
  }

  /** What a closed socket means, by its code. */
  function dropped(code: number, reason: string) {
    if (code === RELAY_CLOSE.revoked) return finish(new RelayChannelError('removed'))
    if (code === RELAY_CLOSE.closed) {
      const message = reason || 'The environment closed the channel.'
      return finish(new RelayChannelError('refused', message, channelRefusal(reason)))
    }
    if (reconnect) return schedule()
    const codes: Record<number, string> = {
      [RELAY_CLOSE.offline]: 'offline',
      [RELAY_CLOSE.unauthorized]: 'unauthorized',
    }
    finish(new RelayChannelError(codes[code] ?? 'closed'))
  }

  function schedule() {
    if (state.finished) return
    if (!reconnect) return finish(new RelayChannelError('offline'))
    state.become('offline')
    clearTimeout(retry)
    // Devices that a relay has lost at once come back one after the other.
    retry = setTimeout(() => void open(), pauses.next() * (0.8 + Math.random() * 0.4))
  }

  /** Begins anew at once: a dead line may say only after minutes that it is. */
  function restart() {
    if (state.finished) return
    clearTimeout(retry)
    clearTimeout(probe)
    const former = socket
    leaveSocket()
    former?.close()
    dropCandidate()
    pauses.reset()
    void open()
  }

  function wakeUp() {
    if (state.finished) return
    if (state.present !== 'open' || !socket) {
      if (retry !== undefined || Date.now() - began > WAKE_PROBE_MS) restart()
      return
    }
    const [probed, before] = [socket, messages]
    try {
      probed.send(RELAY_HEARTBEAT.ping)
    } catch {
      return restart()
    }
    clearTimeout(probe)
    probe = setTimeout(() => {
      if (socket === probed && messages === before) restart()
    }, WAKE_PROBE_MS)
  }

  function finish(error: RelayChannelError) {
    if (state.finished) return
    state.finished = error
    for (const timer of [retry, probe]) clearTimeout(timer)
    stopWaking()
    exchange.end(error)
    const former = socket
    leaveSocket()
    former?.close()
    dropCandidate()
    state.become('closed', error)
  }

  const stopWaking = reconnect ? wake(wakeUp) : () => undefined
  void open()

  return {
    get state() {
      return state.present
    },
    ready: state.ready,
    onState: state.onState,
    request: exchange.request,
    subscribe: exchange.subscribe,
    close: () => finish(new RelayChannelError('closed')),
  }
}
