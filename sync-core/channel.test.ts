/*
 * These tests run both halves of the channel handshake in memory and then pass frames between the
 * two ciphers it yields. A hello from the device side goes to the environment side, whose welcome
 * goes back to the device side, after which each end holds a cipher with its own counters.
 * Refusals are told apart by their message text, so a case passes just when the intended check is
 * the one that stops it. Frame tests depend on the order of their calls, since opening a frame
 * moves the receiver's count on.
 */
import { webcrypto } from 'node:crypto'
import { describe, expect, it } from 'vitest'
import { type ChannelCipher, counterBytes } from './cipher.ts'
import { fromUtf8, toBase64url, utf8 } from './encoding.ts'
import { receiveHello, startChannel } from './handshake.ts'
import type { Sign } from './identities.ts'
import { testEnvironment, type TestKey, testKey } from './testing.ts'

/**
 * Used by both helpers below, so that the key the device expects is by default the one that signs
 * the welcome.
 */
const environment = testKey(2)
const secret = toBase64url(new Uint8Array(32).fill(7))

interface Device {
  publicKey: Uint8Array
  sign: Sign
}

/** A key as a browser holds it: it cannot be taken out, and signs in either form. */
async function browserKey(): Promise<Device> {
  const curve = { name: 'ECDSA', namedCurve: 'P-256' }
  // `false` keeps the private key from being exported; a public key stays exportable, which the
  // next step needs.
  const keys = await webcrypto.subtle.generateKey(curve, false, ['sign', 'verify'])
  const publicKey = new Uint8Array(await webcrypto.subtle.exportKey('raw', keys.publicKey))
  const use = { name: 'ECDSA', hash: 'SHA-256' }
  return {
    publicKey,
    // WebCrypto returns the two 32-byte numbers side by side and leaves the second one high or low
    // as it falls.
    sign: async (message) =>
      new Uint8Array(await webcrypto.subtle.sign(use, keys.privateKey, message)),
  }
}

function begin(device: Device, pairingSecret?: string) {
  const { publicKey: deviceKey, sign } = device
  const environmentKey = environment.publicKey
  return startChannel({
    environmentId: testEnvironment,
    environmentKey,
    deviceKey,
    sign,
    pairingSecret,
  })
}

function receive(hello: Uint8Array, { publicKey, sign }: TestKey = environment) {
  return receiveHello(hello, { environmentId: testEnvironment, publicKey, sign })
}

/** Both ends of a channel that just opened. */
async function openChannel(): Promise<[client: ChannelCipher, server: ChannelCipher]> {
  const { hello, finish } = await begin(testKey(1))
  // The 3 is the request count reported to the device; frame numbers start at 0 regardless.
  const { welcome, cipher } = await receive(hello).welcome(3)
  return [finish(welcome).cipher, cipher]
}

describe('the handshake', () => {
  it('succeeds with whatever keys and signatures browsers make', async () => {
    // One round would try a single form of the device's signature; over fifty, both are all but
    // certain to occur.
    for (let round = 0; round < 50; round += 1) {
      const device = await browserKey()
      const { hello, finish } = await begin(device, secret)
      const received = receive(hello)
      expect([received.pairs, received.proves(secret)]).toEqual([true, true])
      const { welcome, cipher } = await received.welcome(round)
      const client = finish(welcome)
      expect(client.counter).toBe(round)
      expect(fromUtf8(cipher.open(client.cipher.seal(utf8('olá'))))).toBe('olá')
      expect(fromUtf8(client.cipher.open(cipher.seal(utf8('oi'))))).toBe('oi')
    }
  })

  it('tells who proves the secret of the screen', async () => {
    // Well formed and as long as the right one, so the refusal comes from comparing proofs and not
    // from decoding.
    const other = toBase64url(new Uint8Array(32).fill(8))
    const plain = receive((await begin(testKey(1))).hello)
    expect([plain.pairs, plain.proves(secret)]).toEqual([false, false])
    expect(receive((await begin(testKey(1), secret)).hello).proves(other)).toBe(false)
  })

  it('refuses what somebody between the two changed', async () => {
    const { hello, finish } = await begin(testKey(1))
    // Replaces fields but keeps the old signature, as a carrier without the private key would have
    // to.
    const change = (bytes: Uint8Array, fields: Record<string, unknown>) =>
      utf8(JSON.stringify({ ...JSON.parse(fromUtf8(bytes)), ...fields }))
    const thief = testKey(9)
    expect(() => receive(change(hello, { device: thief.text }))).toThrow('did not sign the hello')
    expect(() => receive(change(hello, { ephemeral: thief.text }))).toThrow(
      'did not sign the hello',
    )

    const { welcome } = await receive(hello).welcome(4)
    expect(() => finish(change(welcome, { counter: 5 }))).toThrow('did not sign the welcome')
    expect(() => finish(change(welcome, { ephemeral: thief.text }))).toThrow(
      'did not sign the welcome',
    )
    // These fail the version and counter checks, which run before the signature is looked at,
    // hence the other message.
    for (const fields of [{ v: 2 }, { counter: -1 }, { counter: 1.5 }, { counter: '3' }]) {
      expect(() => finish(change(welcome, fields))).toThrow('Not a channel welcome')
    }
    // A genuine welcome from the right environment, but for another hello: the signed bytes
    // include that hello's hash.
    const posing = await begin(testKey(1)).then(({ hello: bytes }) => receive(bytes).welcome(0))
    expect(() => finish(posing.welcome)).toThrow('did not sign the welcome')
    const misled = { publicKey: testKey(1).publicKey, sign: thief.sign }
    await expect(begin(misled)).rejects.toThrow('The signer holds another key')
  })
})

describe('the frames', () => {
  it('open once, unchanged and in their order', async () => {
    const [client, server] = await openChannel()
    const frames = ['one', 'two', 'three'].map((text) => client.seal(utf8(text)))
    const [first, second, third] = frames as [Uint8Array, Uint8Array, Uint8Array]
    // Byte 10 lies behind the 8 counter bytes, so the number still reads 0 and it is decryption
    // that fails.
    const changed = Uint8Array.from(first, (byte, at) => (at === 10 ? byte ^ 1 : byte))
    // Thirty bytes pass the length check, which needs at least 24, so the counter is what gets
    // refused.
    const huge = new Uint8Array(30)
    huge.set(counterBytes(Number.MAX_SAFE_INTEGER + 1))

    expect(() => server.open(second)).toThrow('came out of order or again')
    expect(() => server.open(changed)).toThrow('did not open')
    expect(() => server.open(first.subarray(0, -1))).toThrow('did not open')
    expect(() => client.open(first)).toThrow('did not open')
    expect(() => server.open(huge)).toThrow('A channel counter is too large')
    // One byte below the smallest frame, 8 + 16 = 24, and one above the largest, 8 + 262,080 + 16
    // = 262,104.
    for (const length of [23, 262_105]) {
      expect(() => server.open(new Uint8Array(length))).toThrow('Not a channel frame')
    }
    // Still opens after all those refusals, because the count of received frames moves only on
    // success.
    expect(fromUtf8(server.open(first))).toBe('one')
    expect(() => server.open(first)).toThrow('came out of order or again')
    expect([second, third].map((frame) => fromUtf8(server.open(frame)))).toEqual(['two', 'three'])
  })

  it('hold so much and no more', async () => {
    const [client, server] = await openChannel()
    expect(() => client.seal(new Uint8Array(262_081))).toThrow('A channel frame is too large')
    // The refused message took no number, so this frame is number 0 and the server accepts it.
    const frame = client.seal(new Uint8Array(262_080))
    expect(frame.byteLength).toBe(262_104)
    expect(server.open(frame).byteLength).toBe(262_080)
    expect(server.open(client.seal(new Uint8Array())).byteLength).toBe(0)
  })
})
