/** The checks of what a page asks of its native browser tabs. */
import { jsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import type { BrowserBounds, BrowserCommand } from '@zarvo/contracts/daemon/shell'

export const LONGEST_ADDRESS = 8192
const LARGEST_BOUND = 32_768
const PLAIN_COMMANDS = ['back', 'forward', 'reload', 'stop', 'close'] as const

export function isBrowserId(value: unknown): value is string {
  return typeof value === 'string' && /^[a-zA-Z0-9-]{1,64}$/.test(value)
}

/** A web address in its normal form; nothing but HTTP and HTTPS, and no credentials in it. */
export function browserUrl(value: unknown): URL {
  if (
    typeof value !== 'string' ||
    value.length > LONGEST_ADDRESS ||
    /[\x00-\x20\x7f]/.test(value) ||
    !URL.canParse(value)
  ) {
    throw new Refusal('Enter an HTTP or HTTPS URL.')
  }
  const url = new URL(value)
  const isWeb = url.protocol === 'http:' || url.protocol === 'https:'
  if (!isWeb || !url.hostname || url.username || url.password) {
    throw new Refusal('Enter an HTTP or HTTPS URL without embedded credentials.')
  }
  return url
}

export function browserCommand(value: unknown): BrowserCommand {
  if (!jsonObject(value)) throw new Refusal('Invalid browser command.')
  const { type, id } = value
  if (type === 'layout') {
    if (id !== null && !isBrowserId(id)) throw new Refusal('Invalid browser tab.')
    return { type, id, bounds: browserBounds(value.bounds) }
  }
  if (!isBrowserId(id)) throw new Refusal('Invalid browser tab.')
  if (type === 'open') {
    const url = browserUrl(value.url).href
    return { type, id, url, ...(value.pageEvents === true && { pageEvents: true }) }
  }
  if (type === 'navigate') return { type, id, url: browserUrl(value.url).href }
  const plain = PLAIN_COMMANDS.find((known) => known === type)
  if (!plain) throw new Refusal('Unsupported browser command.')
  return { type: plain, id }
}

function browserBounds(value: unknown): BrowserBounds | null {
  if (value === null) return null
  const { x, y, width, height } = jsonObject(value) ? value : {}
  if (!isBound(x) || !isBound(y) || !isBound(width) || !isBound(height)) {
    throw new Refusal('Invalid browser bounds.')
  }
  return { x, y, width, height }
}

function isBound(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0 && value <= LARGEST_BOUND
}
