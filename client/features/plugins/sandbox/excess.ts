/**
 * To take in a large message holds up the window for as long as it took to make. What the window would
 * refuse for its size is therefore refused before, where only the plugin itself has to wait.
 */
import { PLUGIN_VALUE_BYTES } from '@zarvo/plugin-sdk/json-value'

const LEAST_PARTS = 10_000

/** Why a value is too large for the window, in a sentence; nothing where it may pass. */
export function excessOf(value: unknown, bytes = PLUGIN_VALUE_BYTES): string | undefined {
  let parts = Math.max(LEAST_PARTS, bytes / 8)
  let units = bytes
  const open = [value]
  while (open.length > 0) {
    const part = open.pop()
    parts -= 1
    if (typeof part === 'string') units -= part.length
    else if (ArrayBuffer.isView(part) || part instanceof ArrayBuffer) units -= part.byteLength
    else if (typeof part === 'object' && part !== null) {
      // The window refuses maps and sets, but only once it has taken them in.
      const isList = Array.isArray(part) || part instanceof Map || part instanceof Set
      const members: Iterable<unknown> = isList ? part : Object.entries(part).flat()
      for (const member of members) {
        if (open.length > parts) break
        open.push(member)
      }
    }
    if (open.length > parts) return 'Plugin data is too complex.'
    if (units < 0) return 'Plugin message or value exceeds its size limit.'
  }
  return undefined
}
