/**
 * The frames of an open channel. Each carries its number, which must be the next one, and is bound to
 * the handshake: whoever carries frames can hold them back, but never change, repeat or reorder them.
 */

import { gcm } from '@noble/ciphers/aes.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import type { Bytes } from './encoding.ts'
import { SyncCoreError } from './error.ts'
import { transcriptFields } from './fields.ts'

const COUNTER_BYTES = 8
const TAG_BYTES = 16
/** The longest message; its frame leaves room for the channel's id in what the relay carries. */
export const MAX_MESSAGE = 262_080
const MAX_FRAME = COUNTER_BYTES + MAX_MESSAGE + TAG_BYTES

export type ChannelSide = 'client' | 'environment'

/** AES-256-GCM. What is sealed ends with its tag; what does not open throws. */
export interface FrameCrypto {
  seal(key: Uint8Array, nonce: Uint8Array, binding: Uint8Array, message: Uint8Array): Uint8Array
  open(key: Uint8Array, nonce: Uint8Array, binding: Uint8Array, sealed: Uint8Array): Uint8Array
}

/** Works everywhere at once: browsers' own would put frames out of their order. */
const portable: FrameCrypto = {
  seal: (key, nonce, binding, message) => gcm(key, nonce, binding).encrypt(message),
  open: (key, nonce, binding, sealed) => gcm(key, nonce, binding).decrypt(sealed),
}

export interface ChannelKeys {
  toEnvironment: Uint8Array
  toClient: Uint8Array
}

/** `shared` is what both ephemeral keys give together, `transcript` the whole handshake. */
export function deriveKeys(shared: Uint8Array, transcript: Uint8Array): ChannelKeys {
  const keys = hkdf(sha256, shared, sha256(transcript), transcriptFields('keys'), 64)
  return { toEnvironment: keys.subarray(0, 32), toClient: keys.subarray(32) }
}

export function counterBytes(counter: number): Bytes {
  const bytes = new Uint8Array(COUNTER_BYTES)
  new DataView(bytes.buffer).setBigUint64(0, BigInt(counter))
  return bytes
}

function readCounter(frame: Uint8Array): number {
  const view = new DataView(frame.buffer, frame.byteOffset, frame.byteLength)
  const counter = view.getBigUint64(0)
  if (counter > BigInt(Number.MAX_SAFE_INTEGER)) {
    throw new SyncCoreError('malformed', 'A channel counter is too large')
  }
  return Number(counter)
}

/** Names the sender too, so that a frame sent back to where it came from never opens. */
function frameNonce(sender: ChannelSide, counter: number): Bytes {
  const nonce = new Uint8Array(12)
  nonce[0] = sender === 'client' ? 1 : 2
  nonce.set(counterBytes(counter), 4)
  return nonce
}

/** One side of an open channel. Frames are sent in the order of sealing and opened in that of arrival. */
export class ChannelCipher {
  readonly side: ChannelSide
  readonly binding: Uint8Array
  sent = 0
  received = 0
  readonly #sending: Uint8Array
  readonly #receiving: Uint8Array
  readonly #crypto: FrameCrypto

  /** Programs with faster ciphers bring them along. */
  constructor(keys: ChannelKeys, side: ChannelSide, binding: Uint8Array, crypto = portable) {
    const isClient = side === 'client'
    this.side = side
    this.binding = binding
    this.#crypto = crypto
    this.#sending = isClient ? keys.toEnvironment : keys.toClient
    this.#receiving = isClient ? keys.toClient : keys.toEnvironment
  }

  seal(message: Uint8Array): Bytes {
    if (message.byteLength > MAX_MESSAGE) {
      throw new SyncCoreError('too-large', 'A channel frame is too large')
    }
    const counter = this.sent
    this.sent += 1
    const nonce = frameNonce(this.side, counter)
    const sealed = this.#crypto.seal(this.#sending, nonce, this.binding, message)
    const frame = new Uint8Array(COUNTER_BYTES + sealed.byteLength)
    frame.set(counterBytes(counter))
    frame.set(sealed, COUNTER_BYTES)
    return frame
  }

  open(frame: unknown): Uint8Array {
    if (
      !(frame instanceof Uint8Array) ||
      frame.byteLength < COUNTER_BYTES + TAG_BYTES ||
      frame.byteLength > MAX_FRAME
    ) {
      throw new SyncCoreError('malformed', 'Not a channel frame')
    }
    const counter = readCounter(frame)
    if (counter !== this.received) {
      throw new SyncCoreError('authentication', 'A channel frame came out of order or again')
    }
    const sender = this.side === 'client' ? 'environment' : 'client'
    let message: Uint8Array
    try {
      const nonce = frameNonce(sender, counter)
      const sealed = frame.subarray(COUNTER_BYTES)
      message = this.#crypto.open(this.#receiving, nonce, this.binding, sealed)
    } catch (cause) {
      throw new SyncCoreError('authentication', 'A channel frame did not open', cause)
    }
    this.received += 1
    return message
  }
}
