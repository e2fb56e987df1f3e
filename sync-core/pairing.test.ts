/*
 * Tests the way of a pairing code from an offer to a text or link and back. `pairingCodeFrom` only
 * finds the code in what was scanned, while `parsePairingOffer` judges what is in it. Both answer
 * bad input with `undefined` and do not throw.
 */
import { expect, it } from 'vitest'
import { toBase64url } from './encoding.ts'
import {
  OFFER_PREFIX,
  pairingCode,
  pairingCodeFrom,
  pairingLink,
  type PairingOffer,
  parsePairingOffer,
} from './pairing.ts'
import { testEnvironment, testKey } from './testing.ts'

const offer: PairingOffer = {
  v: 1,
  environmentId: testEnvironment,
  key: testKey(2).text,
  secret: toBase64url(new Uint8Array(32)),
  name: 'Estúdio',
  anchor: testKey(2).fingerprint,
}
const code = pairingCode(offer)

it('finds the code in what was scanned or pasted', () => {
  // A link may arrive with its colon escaped. The code has just one, since base64url uses none.
  const escaped = code.replace(':', '%3A')
  const cases: [string, string | undefined][] = [
    [`  ${code}\n`, code],
    [pairingLink('https://phone.example/#old', code), code],
    [`https://phone.example/#pair=${escaped}&theme=dark`, code],
    [`ftp://phone.example/#pair=${code}`, undefined],
    ['https://phone.example/#pair=other', undefined],
    ['https://phone.example/#pair=%E0%A4%A', undefined],
    ['', undefined],
  ]
  for (const [text, found] of cases) expect(pairingCodeFrom(text), text).toBe(found)
  expect(pairingLink('https://phone.example/#old', code)).toBe(
    `https://phone.example/#pair=${code}`,
  )
})

it('reads the offer of a code, and nothing of a code that breaks a rule', () => {
  expect(parsePairingOffer(code)).toEqual(offer)
  expect(parsePairingOffer(pairingCode({ ...offer, more: 1 } as PairingOffer))).toEqual(offer)
  // 65 bytes that begin with 4 have the shape of an uncompressed P-256 point, so length and first
  // byte give no reason to refuse it.
  const offCurve = toBase64url(new Uint8Array(65).fill(4))
  const broken: Record<string, unknown>[] = [
    { v: 2 },
    { environmentId: testEnvironment.toUpperCase() },
    { key: offCurve },
    { secret: toBase64url(new Uint8Array(31)) },
    { name: 'n'.repeat(121) },
    { anchor: '' },
    { anchor: offer.anchor?.slice(1) },
  ]
  for (const fields of broken) {
    const changed = pairingCode({ ...offer, ...fields } as PairingOffer)
    expect(parsePairingOffer(changed), JSON.stringify(fields)).toBeUndefined()
  }
  // An unknown member alone is ignored, as `more` shows above, so here it is the length that
  // refuses the code.
  const long = pairingCode({ ...offer, filler: 'x'.repeat(1500) } as PairingOffer)
  expect(long.length).toBeGreaterThan(2048)
  for (const text of [long, code.slice(1), `${OFFER_PREFIX}%`, undefined]) {
    expect(parsePairingOffer(text)).toBeUndefined()
  }
})
