/**
 * To take in a large message holds up the window for as long as it took to make. What the window would
 * refuse for its size is therefore refused before, where only the plugin itself has to wait.
 */
import { PLUGIN_VALUE_BYTES } from '@zarvo/plugin-sdk/json-value'

const LEAST_PARTS = 10_000
const PART_BYTES = 8

export interface Weight {
  /** About as many bytes as it travels in. */
  weight: number
  /** Why it is too large for the window, in a sentence; nothing where it may pass. */
  excess?: string
}

export function weigh(value: unknown, bytes = PLUGIN_VALUE_BYTES): Weight {
  const most = Math.max(LEAST_PARTS, bytes / PART_BYTES)
  let parts = 0
  let units = 0
  const open = [value]
  const weighed = (excess?: string) => ({ weight: units + parts * PART_BYTES, excess })
  while (open.length > 0) {
    const part = open.pop()
    parts += 1
    if (typeof part === 'string') units += part.length
    else if (ArrayBuffer.isView(part) || part instanceof ArrayBuffer) units += part.byteLength
    else if (typeof part === 'object' && part !== null) {
      // The window refuses maps and sets, but only once it has taken them in.
      const isList = Array.isArray(part) || part instanceof Map || part instanceof Set
      const members: Iterable<unknown> = isList ? part : Object.entries(part).flat()
      for (const member of members) {
        if (parts + open.length > most) break
        open.push(member)
      }
    }
    if (parts + open.length > most) return weighed('Plugin data is too complex.')
    if (units > bytes) return weighed('Plugin message or value exceeds its size limit.')
  }
  return weighed()
}
