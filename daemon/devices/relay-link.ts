/** This computer's one connection to the relay, on which other devices open their channels. */

import { wait } from '@zarvo/basics/node/wait'
import { Pauses } from '@zarvo/basics/pauses'
import type { EnvironmentAccess } from '@zarvo/contracts/daemon/environment-access'
import { RELAY_CLOSE, RELAY_HEARTBEAT, RELAY_LIMITS, relaySocketUrl } from '@zarvo/contracts/relay'
import {
  closeContent,
  LINK_CREDIT,
  linkMessage,
  readCredit,
  readLinkMessage,
  readNews,
} from '@zarvo/contracts/relay/link'
import { relayChallenge, toBase64url } from '@zarvo/sync-core'
import { WebSocket } from 'ws'
import { CloudRefusal } from '../account/index.ts'
import type { Channel } from './channel.ts'
import type { Channels } from './channels.ts'
import type { AskCloud } from './cloud-link.ts'
import type { EnvironmentKey } from './key.ts'

const PAUSES = { first: 1000, longest: 30_000 }
/** A new connection counts as lost only after so long. */
const CALM = 4000

export interface RelayLinkHost {
  key: EnvironmentKey
  cloud: AskCloud
  channels: Channels
  /** The state of the connection changed. */
  changed(): void
  /** The cloud has news, or may have had some while this computer was away. */
  hear(): void
  /** The cloud does not know this enrolment any more. */
  expelled(): void
}

/** One channel on the link. What the device has no room for yet waits here. */
interface Carried {
  channel: Channel
  credit: number
  unsent: Uint8Array[]
}

export class RelayLink {
  readonly #host: RelayLinkHost
  readonly #stopping = new AbortController()
  readonly #carried = new Map<string, Carried>()
  #socket: WebSocket | undefined
  state: EnvironmentAccess['connection'] = 'connecting'

  constructor(host: RelayLinkHost) {
    this.#host = host
    void this.#keepUp()
  }

  close(): void {
    this.#stopping.abort()
    this.#socket?.terminate()
    this.#become('stopped')
  }

  #become(state: EnvironmentAccess['connection']): void {
    if (this.state === state) return
    this.state = state
    this.#host.changed()
  }

  async #keepUp(): Promise<void> {
    const { signal } = this.#stopping
    const pauses = new Pauses(PAUSES.first, PAUSES.longest)
    const calm = wait(CALM, signal)
    while (!signal.aborted) {
      // An answer without a ticket comes from a cloud without a relay.
      const access = await this.#host.cloud('ticket').catch((failure: unknown) => {
        if (!signal.aborted && isExpulsion(failure)) this.#host.expelled()
        return null
      })
      if (access && !signal.aborted) {
        // It fails for what is no address.
        const connection = this.#connect(access, () => pauses.reset())
        const code = await connection.catch(() => undefined)
        if (code === RELAY_CLOSE.revoked && !signal.aborted) {
          this.#become('revoked')
          return this.#host.expelled()
        }
      }
      if (signal.aborted) return
      const lost = access === undefined ? 'unavailable' : 'offline'
      if (this.state !== 'connecting') this.#become(lost)
      else {
        void calm.then(() => {
          if (this.state === 'connecting') this.#become(lost)
        })
      }
      await wait(pauses.next(), signal)
    }
  }

  /** Serves one connection until it ends, and answers its close code. */
  async #connect(
    { relay, ticket }: { relay: string; ticket: string },
    ready: () => void,
  ): Promise<number> {
    const url = relaySocketUrl(relay, 'connect', this.#host.key.environmentId, ticket)
    const socket = new WebSocket(url, {
      maxPayload: RELAY_LIMITS.frameBytes,
      perMessageDeflate: false,
      handshakeTimeout: RELAY_LIMITS.authMs,
    })
    this.#socket = socket
    let heard = performance.now()
    const heartbeat = setInterval(() => {
      // A line that died silently says so only after minutes.
      if (performance.now() - heard > 2 * RELAY_LIMITS.heartbeatMs + 5000) socket.terminate()
      else if (socket.readyState === WebSocket.OPEN) socket.send(RELAY_HEARTBEAT.ping)
    }, RELAY_LIMITS.heartbeatMs)
    heartbeat.unref()
    return new Promise((resolve) => {
      let isProven = false
      socket.on('error', () => undefined)
      socket.on('message', (data: Buffer, isBinary) => {
        heard = performance.now()
        if (isBinary) return this.#take(socket, data)
        const text = data.toString()
        if (!isProven) {
          isProven = true
          void this.#prove(socket, text)
        } else if (text !== RELAY_HEARTBEAT.pong) {
          if (readNews(text) === 'ready') {
            ready()
            this.#become('online')
          }
          this.#host.hear()
        }
      })
      socket.on('close', (code) => {
        clearInterval(heartbeat)
        for (const { channel } of this.#carried.values()) channel.closed()
        this.#carried.clear()
        resolve(code)
      })
    })
  }

  async #prove(socket: WebSocket, challenge: string): Promise<void> {
    const { key } = this.#host
    const bytes = Buffer.from(challenge, 'base64url')
    socket.send(toBase64url(await key.sign(relayChallenge(key.environmentId, bytes))))
  }

  #take(socket: WebSocket, data: Buffer): void {
    const message = readLinkMessage(data)
    if (!message) return
    const { kind, channel: id, content } = message
    if (kind === 'open') return this.#open(socket, id)
    const carried = this.#carried.get(id)
    if (!carried) return
    if (kind === 'data') carried.channel.receive(content)
    else if (kind === 'credit') {
      carried.credit += readCredit(content)
      this.#flush(socket, id, carried)
    } else if (kind === 'close') {
      this.#carried.delete(id)
      carried.channel.closed()
    }
  }

  #open(socket: WebSocket, id: string): void {
    // No relay that keeps to the rules does this, and one that does not could fill the memory.
    if (this.#carried.has(id) || this.#carried.size >= RELAY_LIMITS.channels) {
      return socket.terminate()
    }
    const unsent: Uint8Array[] = []
    const channel = this.#host.channels.open(
      {
        send: (frame) => {
          unsent.push(frame)
          const carried = this.#carried.get(id)
          if (carried) this.#flush(socket, id, carried)
        },
        close: (code, reason = '') => {
          if (this.#carried.delete(id)) {
            socket.send(linkMessage('close', id, closeContent({ code, reason })))
          }
        },
      },
      false,
    )
    this.#carried.set(id, { channel, credit: LINK_CREDIT, unsent })
  }

  #flush(socket: WebSocket, id: string, carried: Carried): void {
    while (carried.credit > 0) {
      const frame = carried.unsent.shift()
      if (!frame) return
      carried.credit -= frame.byteLength
      socket.send(linkMessage('data', id, frame))
    }
  }
}

function isExpulsion(failure: unknown): boolean {
  return failure instanceof CloudRefusal && failure.code === 'not-enrolled'
}
