import { isWebAddress } from '@zarvo/contracts/daemon'

/** A host as people type it: without a scheme, and ending in a domain. */
const BARE_DOMAIN = /^[^\s/:]+\.[a-z]{2,}(?:[/:?#]\S*)?$/i

/** Whether a typed text can be saved as a web link, a missing scheme included. */
export function isTypedAddress(typed: string): boolean {
  const address = typed.trim()
  return isWebAddress(address) || (BARE_DOMAIN.test(address) && isWebAddress(`https://${address}`))
}
