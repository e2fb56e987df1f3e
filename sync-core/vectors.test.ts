/*
 * Pins the exact bytes of the handshake, the channel, the signatures and the join code, from fixed
 * keys and nonces. The values build on each other: the welcome transcript takes in the hello, and
 * the channel keys and the binding come from the welcome. A change to an early step therefore
 * shows in the later ones too.
 */
import { createHash, createHmac } from 'node:crypto'
import { p256 } from '@noble/curves/nist.js'
import { expect, it } from 'vitest'
import { ChannelCipher, deriveKeys } from './cipher.ts'
import { toBase64url, utf8 } from './encoding.ts'
import { transcriptFields } from './fields.ts'
import { helloTranscript, pairingProof, welcomeTranscript } from './handshake.ts'
import { joinCode } from './join-code.ts'
import { relayChallenge } from './requests.ts'
import { testAccount, testEnvironment, testKey } from './testing.ts'

/** What other versions of Zarvo compute; a change here cuts this one off from them. */
it('builds the bytes that every device and environment builds', () => {
  const [device, environment, client, server] = [1, 2, 3, 4].map(testKey)
  const bytes = (byte: number, length: number) => new Uint8Array(length).fill(byte)
  const digest = (content: Uint8Array) => createHash('sha256').update(content).digest('base64url')

  const hello = helloTranscript({
    environmentId: testEnvironment,
    environmentKey: environment!.publicKey,
    deviceKey: device!.publicKey,
    ephemeral: client!.publicKey,
    nonce: bytes(5, 16),
  })
  const parts = { ephemeral: server!.publicKey, nonce: bytes(6, 16), counter: 9 }
  const welcome = welcomeTranscript(hello, parts)
  // `bytes(3, 32)` is the secret of `client`, which is `testKey(3)`. The compressed point has 33
  // bytes; dropping its first leaves the 32 of the x coordinate.
  const shared = p256.getSharedSecret(bytes(3, 32), server!.publicKey, true).subarray(1)
  const keys = deriveKeys(shared, welcome)
  const binding = createHash('sha256').update(welcome).digest()
  const secret = toBase64url(bytes(7, 32))

  // Each cipher is new, so `ping` and `pong` are the first message of their side. `record` takes
  // the text of a body as it stands, since that is what gets signed.
  expect({
    fingerprint: device!.fingerprint,
    hello: digest(hello),
    proof: toBase64url(pairingProof(secret, hello)),
    binding: toBase64url(binding),
    ping: toBase64url(new ChannelCipher(keys, 'client', binding).seal(utf8('ping'))),
    pong: toBase64url(new ChannelCipher(keys, 'environment', binding).seal(utf8('pong'))),
    record: digest(transcriptFields('record', utf8('e30'))),
    challenge: digest(relayChallenge(testEnvironment, bytes(8, 32))),
    joinCode: joinCode(testAccount, device!.publicKey),
  }).toEqual({
    fingerprint: 'JWsb4ydF0dHJ1JEhzIe8RRxPLfp1bYm0yRCvrrYliuA',
    hello: 'MrZUrLFkCtEtuEV5PB78eOPC_drNSxkyC8AzxrI53IE',
    proof: 'c4J9J3fvQlGB0hf54rZXBtkM_rXjylasySGtMjYtb7I',
    binding: 'Q_tIqNz_1S2yFowYp6ftBeYgZhlfDjuySVyKyeU4d6o',
    ping: 'AAAAAAAAAADUrIls_VkdpVgFOt6Qv6hAgy0eTA',
    pong: 'AAAAAAAAAADNpNZYigHK4JM9IxWAdREKmJcN9Q',
    record: 'jFq1t3au90ebsCIkq6VFDvVS1GXgc0sx1jZGxd1KiK8',
    challenge: 'IriRgk2N09iHa_l1icZQMIE5dSIsj1oyAg3YoGJPoJ8',
    joinCode: 'VS1V-G2R3-MV5Z',
  })
  // Computes the proof a second way, with Node's own HMAC. The key is the 32 raw bytes, not their
  // base64url text.
  expect(toBase64url(pairingProof(secret, hello))).toBe(
    createHmac('sha256', bytes(7, 32)).update(transcriptFields('pair', hello)).digest('base64url'),
  )
})
