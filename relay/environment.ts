/** A connected environment, and the channels that devices have open to it. */

import { randomBytes } from 'node:crypto'
import { RELAY_CLOSE, RELAY_HEARTBEAT, RELAY_LIMITS } from '@zarvo/contracts/relay'
import {
  closeContent,
  creditContent,
  LINK_CREDIT,
  type LinkKind,
  linkMessage,
  readClose,
  readLinkMessage,
} from '@zarvo/contracts/relay/link'
import type { RelayNews } from '@zarvo/contracts/relay/tickets'
import type { RawData, WebSocket } from 'ws'

/** So many devices may come in a second. */
const NEW_CHANNELS = 10

/** What may wait for the environment before its devices are read no further, in bytes. */
const MOST_UNSENT = 1024 * 1024

/** A device's credit goes back to the environment in portions: one message for many. */
const PORTION = LINK_CREDIT / 8

/** What every reason of a closed socket has room for, in characters of up to three bytes. */
const MAX_REASON = 41

/** How an environment may close a channel. */
const CLOSES: number[] = [RELAY_CLOSE.closed, RELAY_CLOSE.invalid, RELAY_CLOSE.replaced]

interface Channel {
  device: WebSocket
  /** What has reached the device since its credit was last given back. */
  taken: number
}

export class Environment {
  readonly #socket: WebSocket
  readonly #channels = new Map<string, Channel>()
  readonly #paused = new Set<WebSocket>()
  /** When the latest channels were opened. */
  #opened: number[] = []
  #hasEnded = false

  constructor(socket: WebSocket) {
    this.#socket = socket
    socket.on('message', (data, isBinary) => this.#hear(bytesOf(data), isBinary))
    this.tell('ready')
  }

  tell(type: RelayNews | 'ready'): void {
    this.#socket.send(JSON.stringify({ type }))
  }

  open(device: WebSocket): void {
    const now = performance.now()
    this.#opened = this.#opened.filter((time) => time > now - 1000)
    if (this.#channels.size >= RELAY_LIMITS.channels || this.#opened.length >= NEW_CHANNELS) {
      return device.close(RELAY_CLOSE.busy)
    }
    this.#opened.push(now)
    const id = randomBytes(16).toString('latin1')
    this.#channels.set(id, { device, taken: 0 })
    this.#send('open', id)
    device.on('message', (data, isBinary) => {
      const bytes = bytesOf(data)
      if (isBinary && bytes.byteLength <= RELAY_LIMITS.frameBytes - 17) {
        this.#send('data', id, bytes)
        this.#hold(device)
      } else if (!isBinary && String(data) === RELAY_HEARTBEAT.ping) {
        device.send(RELAY_HEARTBEAT.pong)
      } else device.close(RELAY_CLOSE.invalid)
    })
    device.on('close', () => {
      this.#paused.delete(device)
      if (!this.#channels.delete(id)) return
      this.#send('close', id, closeContent({ code: RELAY_CLOSE.closed, reason: '' }))
    })
  }

  /** Ends the connection with a code. Unless it is gone for good, devices try again. */
  end(code: number): void {
    if (this.#hasEnded) return
    this.#hasEnded = true
    this.#socket.close(code)
    const gone = code === RELAY_CLOSE.revoked ? code : RELAY_CLOSE.offline
    for (const { device } of this.#channels.values()) {
      device.resume()
      device.close(gone)
    }
    this.#channels.clear()
  }

  #hear(bytes: Buffer, isBinary: boolean): void {
    if (!isBinary) {
      if (String(bytes) === RELAY_HEARTBEAT.ping) this.#socket.send(RELAY_HEARTBEAT.pong)
      return
    }
    const message = readLinkMessage(bytes)
    if (!message) return this.end(RELAY_CLOSE.invalid)
    const { kind, channel: id, content } = message
    const channel = this.#channels.get(id)
    // The device may have left meanwhile.
    if (!channel) return
    if (kind === 'data') this.#deliver(id, channel, content)
    else if (kind === 'close') {
      const { code, reason } = readClose(content)
      this.#channels.delete(id)
      const known = CLOSES.includes(code) ? code : RELAY_CLOSE.invalid
      channel.device.close(known, reason.slice(0, MAX_REASON))
    }
  }

  #deliver(id: string, channel: Channel, content: Uint8Array): void {
    const { device } = channel
    // It sent more than its credit.
    if (device.bufferedAmount > 2 * LINK_CREDIT) return device.terminate()
    device.send(content, () => {
      channel.taken += content.byteLength
      if (channel.taken < PORTION || !this.#channels.has(id)) return
      this.#send('credit', id, creditContent(channel.taken))
      channel.taken = 0
    })
  }

  #send(kind: LinkKind, id: string, content?: Uint8Array): void {
    if (!this.#hasEnded) this.#socket.send(linkMessage(kind, id, content), this.#goOn)
  }

  /** Reads no more of a device while the environment has not taken what came before. */
  #hold(device: WebSocket): void {
    if (this.#socket.bufferedAmount < MOST_UNSENT) return
    device.pause()
    this.#paused.add(device)
  }

  readonly #goOn = (): void => {
    if (this.#paused.size === 0 || this.#socket.bufferedAmount > MOST_UNSENT / 2) return
    for (const device of this.#paused) device.resume()
    this.#paused.clear()
  }
}

function bytesOf(data: RawData): Buffer {
  return data as Buffer
}
