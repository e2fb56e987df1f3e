/**
 * Plugins name what they make by UUIDs, which browsers give only to origins that they trust. That of a
 * sandbox has no name, and is never one of them.
 */
export function offerRandomIds(): void {
  if (typeof crypto.randomUUID === 'function') return
  const randomUUID = () => {
    const bytes = crypto.getRandomValues(new Uint8Array(16))
    // Their version and variant, which say that they are random.
    bytes[6] = (bytes[6]! & 0x0f) | 0x40
    bytes[8] = (bytes[8]! & 0x3f) | 0x80
    const digits = [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('')
    return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
  }
  Object.defineProperty(crypto, 'randomUUID', { value: randomUUID })
}
