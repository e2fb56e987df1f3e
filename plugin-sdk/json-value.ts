/**
 * The check that every value passes on its way between the application and a plugin: it is plain JSON
 * within bounds, and what arrives is a copy that shares nothing with what was sent.
 */
import { ensure } from './manifest/rules.ts'

/** The bytes of an ordinary message or value. */
export const PLUGIN_VALUE_BYTES = 65_536

const LEAST_NODES = 10_000
const MAX_DEPTH = 32
/** What no side can write or read any more, however much it is trusted. */
const MOST_LEVELS = 1000

/** An endless bound is for the application's own plugins: their values must only be plain JSON. */
export function jsonValue(value: unknown, maxBytes = PLUGIN_VALUE_BYTES): unknown {
  const isBounded = maxBytes !== Infinity
  const nodes = isBounded ? Math.max(LEAST_NODES, maxBytes / 8) : Infinity
  walk(value, { left: nodes, depth: isBounded ? MAX_DEPTH : MOST_LEVELS, above: new Set() }, 0)
  const text = JSON.stringify(value)
  ensure(!isBounded || !isLonger(text, maxBytes), 'Plugin message or value exceeds its size limit.')
  return JSON.parse(text)
}

/** Whether a text has more UTF-8 bytes than that. */
export function isLonger(text: string, bytes: number): boolean {
  return text.length > bytes || new TextEncoder().encode(text).byteLength > bytes
}

interface Walk {
  left: number
  depth: number
  /** What the value lies in. One of them again would go on for ever where nodes are not counted. */
  above: Set<object>
}

function walk(value: unknown, state: Walk, depth: number): void {
  state.left -= 1
  ensure(state.left >= 0 && depth <= state.depth, 'Plugin data is too complex.')
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return
  if (typeof value === 'number' && Number.isFinite(value)) return
  ensure(
    isContainer(value) && (state.left !== Infinity || !state.above.has(value)),
    'Plugin data must be JSON.',
  )
  state.above.add(value)
  if (Array.isArray(value)) {
    // By its places, since a list may have holes, which a loop over its keys would pass over.
    for (let place = 0; place < value.length; place++) walk(value[place], state, depth + 1)
  } else {
    for (const member of Object.values(value)) walk(member, state, depth + 1)
  }
  state.above.delete(value)
}

function isContainer(value: unknown): value is object {
  if (typeof value !== 'object' || value === null) return false
  if (Array.isArray(value)) return true
  const parent: unknown = Object.getPrototypeOf(value)
  return parent === null || parent === Object.prototype
}
