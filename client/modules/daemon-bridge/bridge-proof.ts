/**
 * Whether it is still the bridge that this page came from which answers at its address. When a bridge
 * ends, any program on this computer can take its port, also one of another person. A page therefore
 * says nothing after a lost connection until the other side has shown that it knows the key that both
 * have; while the stream of events is open, that shows it.
 */

/** It stands in the page's markup beside the token. */
const KEY_SELECTOR = 'meta[name="zarvo-bridge-key"]'
const PROOF_TIMEOUT = 10_000

/** A page that was just loaded talks to whoever served it. */
let isTrusted = true
let hasStream = false

export function streamOpened(): void {
  hasStream = true
  isTrusted = true
}

export function streamEnded(): void {
  hasStream = false
  isTrusted = false
}

export function requestLost(): void {
  isTrusted = false
}

/** Whether the bridge has to prove itself before it is told anything. */
export const isProofNeeded = (): boolean => !isTrusted

/** Fails when nobody answers; says no when it is somebody else, or a bridge that was started anew. */
export async function provesItself(): Promise<boolean> {
  const question = crypto.randomUUID()
  const response = await fetch('/__zarvo/proof', {
    method: 'POST',
    body: JSON.stringify(question),
    credentials: 'omit',
    redirect: 'error',
    signal: AbortSignal.timeout(PROOF_TIMEOUT),
  })
  const given = response.ok ? await response.text() : ''
  const isProved = given === (await signed(question))
  // Without a stream nothing would tell when it ends.
  if (isProved && hasStream) isTrusted = true
  return isProved
}

async function signed(question: string): Promise<string> {
  const secret = document.querySelector<HTMLMetaElement>(KEY_SELECTOR)?.content ?? ''
  const bytes = (text: string) => new TextEncoder().encode(text)
  const hash = { name: 'HMAC', hash: 'SHA-256' }
  const key = await crypto.subtle.importKey('raw', bytes(secret), hash, false, ['sign'])
  const signature = new Uint8Array(await crypto.subtle.sign('HMAC', key, bytes(question)))
  return Array.from(signature, (byte) => byte.toString(16).padStart(2, '0')).join('')
}
