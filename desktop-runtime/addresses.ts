/**
 * Chromium knows nothing of the application's private scheme, so its pages live on an origin of
 * their own that no server answers for: `zarvo://app/…` is `https://app.zarvo/…` in the browser.
 * Everything the application sees or gives is the private address.
 */

const privateSchemes = new Set<string>()

export function registerPrivateScheme(scheme: string): void {
  privateSchemes.add(scheme)
}

/** Patterns of the browser's addresses for which private schemes answer. */
export function privateAddresses(): string[] {
  return [...privateSchemes].map((scheme) => `https://*.${scheme}/*`)
}

/** The scheme that answers for an address of the browser, if one does. */
export function privateSchemeOf(address: string): string | undefined {
  if (!URL.canParse(address)) return
  const { protocol, hostname } = new URL(address)
  const scheme = hostname.split('.').at(-1) ?? ''
  return protocol === 'https:' && privateSchemes.has(scheme) ? scheme : undefined
}

export function toBrowserAddress(address: string): string {
  const [scheme = '', rest = ''] = address.split('://', 2)
  if (!privateSchemes.has(scheme)) return address
  const path = rest.search(/[/?#]|$/)
  return `https://${rest.slice(0, path)}.${scheme}${rest.slice(path)}`
}

export function fromBrowserAddress(address: string): string {
  const scheme = privateSchemeOf(address)
  if (!scheme) return address
  const [, host = '', rest = ''] = /^https:\/\/([^/?#]*)(.*)$/.exec(address) ?? []
  return `${scheme}://${host.slice(0, -scheme.length - 1)}${rest}`
}
