/**
 * Pairing codes. An environment shows one on its screen, as a text or as the QR code of a link; whoever
 * reads it there knows the environment's key and a secret that is good once.
 */

import { fromBase64url, readJson, toBase64url, utf8 } from './encoding.ts'
import { environmentIdOk, FINGERPRINT, publicKeyFrom } from './identities.ts'

export const OFFER_PREFIX = 'zarvo-pair:'
export const SECRET_BYTES = 32

const MAX_CODE = 2048
const MAX_NAME = 120
/** The code rides in the link's fragment, which never reaches a server. */
const FRAGMENT = '#pair='

export interface PairingOffer {
  v: 1
  environmentId: string
  key: string
  secret: string
  name: string
  /** The keyring that the environment belongs to; absent while it belongs to none. */
  anchor?: string
}

export function pairingCode(offer: PairingOffer): string {
  return OFFER_PREFIX + toBase64url(utf8(JSON.stringify(offer)))
}

export function pairingLink(appUrl: string, code: string): string {
  return appUrl.replace(/#.*$/s, '') + FRAGMENT + code
}

/** The code in what was scanned or pasted, which may be a link of any origin. */
export function pairingCodeFrom(text: unknown): string | undefined {
  const scanned = typeof text === 'string' ? text.trim() : ''
  if (scanned.startsWith(OFFER_PREFIX)) return scanned
  const at = scanned.indexOf(FRAGMENT)
  if (at < 0 || !/^https?:\/\//.test(scanned)) return undefined
  const [parameter = ''] = scanned.slice(at + FRAGMENT.length).split('&', 1)
  try {
    const code = decodeURIComponent(parameter)
    return code.startsWith(OFFER_PREFIX) ? code : undefined
  } catch {
    return undefined
  }
}

/** Nothing when the text is no code that this version can read. */
export function parsePairingOffer(code: unknown): PairingOffer | undefined {
  if (typeof code !== 'string' || !code.startsWith(OFFER_PREFIX) || code.length > MAX_CODE) {
    return undefined
  }
  try {
    const bytes = fromBase64url(code.slice(OFFER_PREFIX.length), 'A pairing code')
    const { v, environmentId, key, secret, name, ...rest } = readJson(bytes, 'pairing code')
    if (v !== 1 || !environmentIdOk(environmentId)) return undefined
    if (typeof name !== 'string' || name.length > MAX_NAME) return undefined
    publicKeyFrom(key)
    fromBase64url(secret, 'A pairing secret', SECRET_BYTES)
    const offer = { v, environmentId, key: key as string, secret: secret as string, name } as const
    if (!('anchor' in rest)) return offer
    const { anchor } = rest
    return typeof anchor === 'string' && FINGERPRINT.test(anchor) ? { ...offer, anchor } : undefined
  } catch {
    return undefined
  }
}
