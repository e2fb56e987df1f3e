/**
 * Both ends of a channel in one process, and between them a relay that the test plays: it sees every
 * frame and does with it what it likes.
 */

import { setTimeout as pause } from 'node:timers/promises'
import {
  connectEnvironment,
  type ConnectOptions,
} from '../../client/modules/relay-channel/connection.ts'
import type { ChannelMethods } from '../../daemon/base/channel-method.ts'
import { openState } from '../../daemon/base/state.ts'
import { DeviceAnswers } from '../../daemon/devices/answers.ts'
import type { Channel } from '../../daemon/devices/channel.ts'
import { Channels } from '../../daemon/devices/channels.ts'
import { testContext } from '../../daemon/test/context.ts'
import type { ReceivedHello } from '../../sync-core/index.ts'
import { testEnvironment, testKey } from '../../sync-core/testing.ts'

export type Direction = 'up' | 'down'

/** What becomes of a frame: those that are sent on instead of it. `number` counts those of a channel. */
export type Carry = (frame: Uint8Array, direction: Direction, number: number) => Uint8Array[]

const honest: Carry = (frame) => [frame]

export class Wire {
  readonly context = testContext()
  readonly environment = { ...testKey(2), environmentId: testEnvironment }
  readonly device = testKey(1)
  /** The fingerprints of the devices that the environment trusts. */
  readonly trusted = new Set([this.device.fingerprint])
  readonly sockets = new Set<WireSocket>()
  /** The codes with which the environment closed channels. */
  readonly closed: string[] = []
  carry: Carry = honest
  /** What the device pairs by. */
  secret: string | undefined
  /** What the environment answers to who pairs, where that is not what it answers to all. */
  pairing: ((hello: ReceivedHello) => ChannelMethods | undefined) | undefined
  answers = new Map<string, DeviceAnswers>()
  readonly channels: Channels
  readonly #waking = new Set<() => void>()

  constructor(methods: ChannelMethods) {
    const { log } = this.context.system
    this.channels = new Channels({
      key: () => ({ ...this.environment, signEnrolment: async () => '' }),
      deviceOf: (key) => (this.trusted.has(key) ? { key, label: '' } : undefined),
      pairing: (hello) => {
        if (this.pairing) return this.pairing(hello)
        return this.secret && hello.proves(this.secret) ? methods : undefined
      },
      answersOf: (key) => {
        const state = this.context.use(openState)
        const found = this.answers.get(key) ?? new DeviceAnswers(state, key)
        this.answers.set(key, found)
        return found
      },
      methods: () => methods,
      log,
    })
  }

  readonly Socket = socketsOf(this)

  /** A device that connects through this relay. */
  connect(options: Partial<ConnectOptions> = {}) {
    return connectEnvironment({
      environmentId: this.environment.environmentId,
      environmentKey: this.environment.publicKey,
      device: this.device,
      ticket: async () => ({ relay: 'http://relay', ticket: 'ticket' }),
      WebSocket: this.Socket,
      // Otherwise it would pause for a second before each new channel.
      wake: (listener) => {
        this.#waking.add(listener)
        return () => this.#waking.delete(listener)
      },
      ...options,
    })
  }

  ended(): void {
    setImmediate(() => {
      for (const wake of this.#waking) wake()
    })
  }

  /** Cuts every socket, as a network does. */
  cut(): void {
    for (const socket of this.sockets) socket.end(1006, '')
  }

  remove(): void {
    this.cut()
    this.context.remove()
  }
}

/** A browser's socket, as far as a channel uses one. */
class WireSocket extends EventTarget {
  static readonly OPEN = 1
  binaryType = ''
  readyState = 0
  readonly #counts = { up: 0, down: 0 }
  readonly #wire: Wire
  #channel: Channel | undefined
  #line = Promise.resolve()

  constructor(
    readonly url: string,
    wire: Wire,
  ) {
    super()
    this.#wire = wire
    wire.sockets.add(this)
    setImmediate(() => {
      if (this.readyState !== 0) return
      this.readyState = 1
      const socket = {
        send: (frame: Uint8Array) => this.#carry(frame, 'down'),
        close: (code: number, reason = '') => {
          wire.closed.push(reason || String(code))
          this.#later(() => this.end(code, reason))
        },
      }
      this.#channel = wire.channels.open(socket, url.startsWith('ws://127.0.0.1'))
      this.dispatchEvent(new Event('open'))
    })
  }

  send(data: Uint8Array | string): void {
    if (typeof data === 'string') this.#later(() => this.#tell('pong'))
    else this.#carry(data, 'up')
  }

  /** Brings the environment a frame that was held. */
  deliver(frame: Uint8Array): void {
    this.#channel?.receive(frame)
  }

  close(): void {
    if (this.readyState < 2) this.#later(() => this.end(1000, ''))
    this.readyState = 2
  }

  end(code: number, reason: string): void {
    if (!this.#wire.sockets.delete(this)) return
    this.readyState = 3
    this.#channel?.closed()
    this.dispatchEvent(Object.assign(new Event('close'), { code, reason }))
    this.#wire.ended()
  }

  #carry(frame: Uint8Array, direction: Direction): void {
    const number = this.#counts[direction]
    this.#counts[direction] += 1
    for (const sent of this.#wire.carry(frame, direction, number)) {
      const copy = sent.slice()
      this.#later(() => {
        if (direction === 'up') this.#channel?.receive(copy)
        else this.#tell(copy.buffer)
      })
    }
  }

  /** Everything takes its time, in order. */
  #later(work: () => void): void {
    this.#line = this.#line
      .then(() => pause(0))
      .then(() => {
        if (this.#wire.sockets.has(this)) work()
      })
  }

  #tell(data: unknown): void {
    this.dispatchEvent(Object.assign(new Event('message'), { data }))
  }
}

/** The constructor of sockets that lead through this relay. */
function socketsOf(wire: Wire): typeof WebSocket {
  return class extends WireSocket {
    constructor(url: string) {
      super(url, wire)
    }
  } as unknown as typeof WebSocket
}
