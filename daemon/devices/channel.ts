/**
 * One encrypted channel of another device, whichever socket carries it. First both show their keys;
 * from then on the device asks, and what it asks runs once.
 */

import type { Log } from '@zarvo/basics/log'
import {
  type ChannelReply,
  type ChannelRequest,
  CHANNEL_REFUSALS,
  encodeChannelMessage,
  type EnvironmentToClient,
  isChannelCause,
  parseClientToEnvironment,
  RELAY_CLOSE,
} from '@zarvo/contracts/relay'
import {
  type ChannelCipher,
  MAX_MESSAGE,
  type ReceivedHello,
  receiveHello,
  SyncCoreError,
} from '@zarvo/sync-core'
import type {
  ChannelDevice,
  ChannelMethod,
  ChannelMethods,
  ChannelSubscription,
} from '../base/channel-method.ts'
import { forPerson } from '../base/refusal.ts'
import type { DeviceAnswers } from './answers.ts'
import type { EnvironmentKey } from './key.ts'
import { nativeCrypto } from './native-crypto.ts'

/** What carries a channel. */
export interface ChannelSocket {
  send(frame: Uint8Array): void
  close(code: number, reason?: string): void
}

/** What a channel asks of this computer's part in the keyring. */
export interface ChannelHost {
  key(): EnvironmentKey
  /** The device that a trusted key belongs to. */
  deviceOf(fingerprint: string): ChannelDevice | undefined
  /** What a device that proves the secret of the pairing code may ask. */
  pairing(hello: ReceivedHello): ChannelMethods | undefined
  answersOf(fingerprint: string): DeviceAnswers
  methods(): ChannelMethods
  /** A first frame opened, so the device is really there. */
  confirmed(channel: Channel): void
  ended(channel: Channel): void
  log: Log
}

/** How long a device has to say who it is, in milliseconds. */
const HELLO_PATIENCE = 10_000

/** How many answers are worked on at once for one channel. */
const AT_ONCE = 64

export class Channel {
  readonly #host: ChannelHost
  readonly #socket: ChannelSocket
  readonly #isDirect: boolean
  readonly #late: NodeJS.Timeout
  readonly #subscriptions = new Map<string, ChannelSubscription>()
  readonly #waiting: (() => void)[] = []
  #working = 0
  #state: 'hello' | 'welcoming' | 'open' | 'ended' = 'hello'
  #isConfirmed = false
  #cipher: ChannelCipher | undefined
  #methods: ChannelMethods = {}
  #answers: DeviceAnswers | undefined
  /** The highest number of a request on this channel. */
  #floor = 0
  device: ChannelDevice | undefined
  isPairing = false

  constructor(socket: ChannelSocket, isDirect: boolean, host: ChannelHost) {
    this.#socket = socket
    this.#isDirect = isDirect
    this.#host = host
    this.#late = setTimeout(() => this.end(RELAY_CLOSE.invalid), HELLO_PATIENCE)
  }

  receive(message: Uint8Array): void {
    try {
      if (this.#state === 'hello') this.#greet(message)
      else if (this.#cipher && this.#state === 'open') this.#read(this.#cipher.open(message))
      // Nothing can follow before the device has the welcome.
      else this.end(RELAY_CLOSE.invalid)
    } catch (failure) {
      if (!(failure instanceof SyncCoreError)) this.#host.log.fault(failure)
      // The device takes this as a broken line, and comes again.
      this.end(RELAY_CLOSE.invalid)
    }
  }

  /** The socket is gone. */
  closed(): void {
    if (this.#state === 'ended') return
    this.#state = 'ended'
    clearTimeout(this.#late)
    this.#host.ended(this)
    for (const { stop } of this.#subscriptions.values()) stop()
    this.#subscriptions.clear()
  }

  end(code: number, reason?: string): void {
    if (this.#state === 'ended') return
    this.closed()
    this.#socket.close(code, reason)
  }

  #greet(message: Uint8Array): void {
    const host = this.#host
    const key = host.key()
    const hello = receiveHello(message, key, nativeCrypto)
    const { fingerprint } = hello
    if (hello.pairs) {
      // The direct port is open to every program of this computer.
      const methods = this.#isDirect ? undefined : host.pairing(hello)
      if (!methods) return this.end(RELAY_CLOSE.closed, CHANNEL_REFUSALS.pairingExpired)
      this.isPairing = true
      this.#methods = methods
      this.device = { key: fingerprint, label: '' }
    } else {
      this.device = host.deviceOf(fingerprint)
      if (!this.device) return this.end(RELAY_CLOSE.closed, CHANNEL_REFUSALS.notPaired)
      this.#methods = host.methods()
    }
    this.#answers = host.answersOf(fingerprint)
    this.#floor = this.#answers.last
    this.#state = 'welcoming'
    void hello.welcome(this.#floor).then(({ welcome, cipher }) => {
      if (this.#state !== 'welcoming') return
      clearTimeout(this.#late)
      this.#state = 'open'
      this.#cipher = cipher
      this.#socket.send(welcome)
    }, host.log.fault)
  }

  #read(bytes: Uint8Array): void {
    if (!this.#isConfirmed) {
      // Somebody may have sent an old hello again, but only its device can seal a frame.
      this.#isConfirmed = true
      this.#host.confirmed(this)
    }
    const message = parseClientToEnvironment(bytes)
    if (message?.type === 'cancel') this.#cancel(message.id)
    else if (message) this.#take(message)
  }

  #cancel(id: string): void {
    this.#subscriptions.get(id)?.stop()
    this.#subscriptions.delete(id)
  }

  #take(request: ChannelRequest): void {
    const { id, counter, method } = request
    const answers = this.#answers as DeviceAnswers
    // Whatever number and channel it comes with now, and also when it still runs.
    const known = answers.find(id)
    if (known) {
      void known.then((reply) => this.#deliver(reply))
      return
    }
    if (counter <= this.#floor) {
      return this.#send(refusal(id, 'replayed', 'This request came too late.'))
    }
    this.#floor = counter
    answers.count(counter)
    const found = Object.hasOwn(this.#methods, method) ? this.#methods[method] : undefined
    if (!found) {
      return this.#send(refusal(id, 'unknown-method', 'This server does not offer that.'))
    }
    if ('subscribe' in found) {
      if (request.subscribe) this.#subscribe(request, found)
      else this.#send(refusal(id, 'invalid', 'This can only be followed.'))
      return
    }
    const reply = this.#run(request, found)
    answers.keep(id, reply)
    void reply.then((bytes) => this.#deliver(bytes))
  }

  async #run(
    { id, params }: ChannelRequest,
    method: Exclude<ChannelMethod, { subscribe: unknown }>,
  ): Promise<Uint8Array> {
    const device = this.device as ChannelDevice
    let reply: ChannelReply
    try {
      const value =
        'act' in method
          ? method.act(params, device)
          : await this.#inTurn(() => method.answer(params, device))
      reply = { type: 'reply', id, ok: true, ...(value !== undefined && { value }) }
    } catch (failure) {
      reply = this.#failure(id, failure)
    }
    const bytes = encodeChannelMessage(reply)
    if (bytes.byteLength <= MAX_MESSAGE) return bytes
    return encodeChannelMessage(refusal(id, 'failed', 'The answer is too large.'))
  }

  async #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.#working >= AT_ONCE) {
      await new Promise<void>((resolve) => void this.#waiting.push(resolve))
    }
    this.#working += 1
    try {
      return await work()
    } finally {
      this.#working -= 1
      this.#waiting.shift()?.()
    }
  }

  #subscribe(
    { id, params }: ChannelRequest,
    method: Extract<ChannelMethod, { subscribe: unknown }>,
  ): void {
    // Events may come before there is something to stop, and must not pass the reply.
    const early: EnvironmentToClient[] = []
    let send = (event: EnvironmentToClient): unknown => early.push(event)
    try {
      const subscription = method.subscribe(params, this.device as ChannelDevice, (data, end) => {
        if (end) this.#subscriptions.delete(id)
        send({ type: 'event', id, data, ...(end && { end }) })
      })
      const { reply: value } = subscription
      this.#subscriptions.set(id, subscription)
      this.#send({ type: 'reply', id, ok: true, ...(value !== undefined && { value }) })
      send = (event) => this.#send(event)
      for (const event of early) {
        if ('end' in event) this.#subscriptions.delete(id)
        this.#send(event)
      }
    } catch (failure) {
      this.#send(this.#failure(id, failure))
    }
  }

  #failure(id: string, failure: unknown): ChannelReply {
    const { message } = forPerson(failure, this.#host.log)
    const code = failure instanceof Error && 'code' in failure ? failure.code : undefined
    if (code === 'invalid') return refusal(id, code, message)
    if (isChannelCause(code)) return refusal(id, 'refused', message, code)
    return refusal(id, 'failed', message)
  }

  #send(message: EnvironmentToClient): void {
    this.#deliver(encodeChannelMessage(message))
  }

  #deliver(message: Uint8Array): void {
    // The device asks again on its next channel.
    if (this.#state !== 'open' || !this.#cipher) return
    if (message.byteLength > MAX_MESSAGE) {
      return this.#host.log.fault(new Error('An event is too large for a channel.'))
    }
    this.#socket.send(this.#cipher.seal(message))
  }
}

type Failure = Extract<ChannelReply, { ok: false }>

function refusal(
  id: string,
  code: Failure['error']['code'],
  message: string,
  cause?: string,
): Failure {
  return {
    type: 'reply',
    id,
    ok: false,
    error: { code, message: message.slice(0, 500), ...(cause !== undefined && { cause }) },
  }
}
