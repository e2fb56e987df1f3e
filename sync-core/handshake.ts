/**
 * How a device and an environment begin a channel: the device's hello, the environment's welcome, both
 * signed with their own keys, and from fresh ones the keys of the frames. Both halves are here, since
 * they must build the same bytes.
 */

import { equalBytes } from '@noble/ciphers/utils.js'
import { p256 } from '@noble/curves/nist.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { isWhole } from '@zarvo/basics/values'
import { ChannelCipher, type ChannelSide, deriveKeys, type FrameCrypto } from './cipher.ts'
import { type Bytes, fromBase64url, readJson, toBase64url, utf8 } from './encoding.ts'
import { SyncCoreError } from './error.ts'
import { transcriptFields } from './fields.ts'
import {
  environmentIdOk,
  keyFingerprint,
  normalizePublicKey,
  publicKeyFrom,
  type Sign,
  signatureOk,
  signChecked,
  SIGNATURE_BYTES,
} from './identities.ts'
import { SECRET_BYTES } from './pairing.ts'

export const NONCE_BYTES = 16
const PROOF_BYTES = 32

/** A key that serves one handshake only. */
interface Ephemeral {
  secret: Uint8Array
  publicKey: Uint8Array
  nonce: Uint8Array
}

interface HelloParties {
  environmentId: string
  environmentKey: Uint8Array
  deviceKey: Uint8Array
  ephemeral: Uint8Array
  nonce: Uint8Array
}

interface WelcomeParts {
  ephemeral: Uint8Array
  nonce: Uint8Array
  counter: number
}

export function helloTranscript(hello: HelloParties): Bytes {
  const { environmentId, environmentKey, deviceKey, ephemeral, nonce } = hello
  return transcriptFields('hello', environmentId, environmentKey, deviceKey, ephemeral, nonce)
}

export function welcomeTranscript(hello: Uint8Array, welcome: WelcomeParts): Bytes {
  const { ephemeral, nonce, counter } = welcome
  return transcriptFields('welcome', sha256(hello), ephemeral, nonce, counter)
}

/** Shows that the device read the secret on the environment's screen. */
export function pairingProof(secret: string, hello: Uint8Array): Uint8Array {
  const key = fromBase64url(secret, 'A pairing secret', SECRET_BYTES)
  return hmac(sha256, key, transcriptFields('pair', hello))
}

export interface ChannelHandshake {
  /** The first message of the channel. */
  hello: Bytes
  /** Takes the first answer. `counter` is the last request that the environment ran for this device. */
  finish(welcome: Uint8Array): { cipher: ChannelCipher; counter: number }
}

/** The device's half. */
export async function startChannel(options: {
  environmentId: string
  environmentKey: Uint8Array
  deviceKey: Uint8Array
  sign: Sign
  pairingSecret?: string
}): Promise<ChannelHandshake> {
  const { environmentId, sign, pairingSecret } = options
  if (!environmentIdOk(environmentId)) {
    throw new SyncCoreError('invalid-value', 'Invalid environment ID')
  }
  const deviceKey = normalizePublicKey(options.deviceKey)
  const environmentKey = normalizePublicKey(options.environmentKey)
  const own = freshKey()
  const { publicKey: ephemeral, nonce } = own
  const transcript = helloTranscript({ environmentId, environmentKey, deviceKey, ephemeral, nonce })
  const signature = await signChecked(sign, transcript, deviceKey)
  const hello = utf8(
    JSON.stringify({
      v: 1,
      device: toBase64url(deviceKey),
      ephemeral: toBase64url(ephemeral),
      nonce: toBase64url(nonce),
      signature: toBase64url(signature),
      ...(pairingSecret !== undefined && {
        pairing: toBase64url(pairingProof(pairingSecret, transcript)),
      }),
    }),
  )
  return {
    hello,
    finish(bytes) {
      const message = readJson(bytes, 'channel welcome')
      const { v, counter } = message
      if (v !== 1 || !isWhole(counter, 0)) {
        throw new SyncCoreError('malformed', 'Not a channel welcome')
      }
      const parts = { ...readParts(message), counter }
      const welcome = welcomeTranscript(transcript, parts)
      if (!signatureOk(readSignature(message.signature), welcome, environmentKey)) {
        throw new SyncCoreError(
          'authentication',
          'The environment did not sign the welcome with its key',
        )
      }
      return { cipher: openedCipher('client', own, parts.ephemeral, welcome), counter }
    },
  }
}

/** A hello whose signature holds. Whether its device may come in is the environment's to say. */
export interface ReceivedHello {
  deviceKey: Bytes
  fingerprint: string
  /** Whether the device wants to pair, and so must prove the secret. */
  pairs: boolean
  proves(secret: string): boolean
  /** `counter` is the last request that was run for this device. */
  welcome(counter: number): Promise<{ welcome: Bytes; cipher: ChannelCipher }>
}

/** The environment's half. */
export function receiveHello(
  bytes: Uint8Array,
  environment: { environmentId: string; publicKey: Uint8Array; sign: Sign },
  crypto?: FrameCrypto,
): ReceivedHello {
  const message = readJson(bytes, 'channel hello')
  if (message.v !== 1) throw new SyncCoreError('malformed', 'Not a channel hello')
  const deviceKey = publicKeyFrom(message.device, 'A device key')
  const { ephemeral, nonce } = readParts(message)
  const { environmentId, publicKey: environmentKey, sign } = environment
  const transcript = helloTranscript({ environmentId, environmentKey, deviceKey, ephemeral, nonce })
  if (!signatureOk(readSignature(message.signature), transcript, deviceKey)) {
    throw new SyncCoreError('authentication', 'The device did not sign the hello with its key')
  }
  const pairs = message.pairing !== undefined
  const proof = pairs ? fromBase64url(message.pairing, 'A pairing proof', PROOF_BYTES) : undefined
  return {
    deviceKey,
    fingerprint: keyFingerprint(deviceKey),
    pairs,
    proves: (secret) => proof !== undefined && equalBytes(proof, pairingProof(secret, transcript)),
    async welcome(counter) {
      const own = freshKey()
      const parts = { ephemeral: own.publicKey, nonce: own.nonce, counter }
      const welcome = welcomeTranscript(transcript, parts)
      const signature = await signChecked(sign, welcome, environmentKey)
      const answer = {
        v: 1,
        counter,
        ephemeral: toBase64url(own.publicKey),
        nonce: toBase64url(own.nonce),
        signature: toBase64url(signature),
      }
      const cipher = openedCipher('environment', own, ephemeral, welcome, crypto)
      return { welcome: utf8(JSON.stringify(answer)), cipher }
    },
  }
}

function freshKey(): Ephemeral {
  const secret = p256.utils.randomSecretKey()
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES))
  return { secret, publicKey: p256.getPublicKey(secret, false), nonce }
}

function openedCipher(
  side: ChannelSide,
  own: Ephemeral,
  other: Uint8Array,
  transcript: Uint8Array,
  frames?: FrameCrypto,
): ChannelCipher {
  // The shared point comes with a byte for its form before its coordinate.
  const shared = p256.getSharedSecret(own.secret, other, true).subarray(1)
  return new ChannelCipher(deriveKeys(shared, transcript), side, sha256(transcript), frames)
}

function readParts(message: Record<string, unknown>): { ephemeral: Bytes; nonce: Bytes } {
  return {
    ephemeral: publicKeyFrom(message.ephemeral, 'An ephemeral key'),
    nonce: fromBase64url(message.nonce, 'A nonce', NONCE_BYTES),
  }
}

function readSignature(text: unknown): Uint8Array {
  return fromBase64url(text, 'A signature', SIGNATURE_BYTES)
}
