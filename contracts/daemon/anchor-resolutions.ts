/** Where the anchor markers of an HTML document are on screen, as its preview reports them. */

import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf, within } from '@zarvo/basics/values'
import { sourceMarker } from './content/canvas.ts'
import type { ElementBox } from './source.ts'

const ANCHOR_STATUSES = [
  'resolved',
  'hidden',
  'offscreen',
  'not currently found',
  'ambiguous',
] as const

/** Where the element of one anchor marker is on screen. */
export interface AnchorResolution {
  marker: string
  status: (typeof ANCHOR_STATUSES)[number]
  /** Always there for a resolved anchor. */
  rect?: ElementBox
}

/** What a preview reports for the markers it was asked for; null for anything but one answer each. */
export function anchorResolutions(
  value: unknown,
  markers: readonly string[],
): AnchorResolution[] | null {
  if (!Array.isArray(value) || value.length !== markers.length) return null
  const asked = new Set(markers)
  const resolutions: AnchorResolution[] = []
  for (const entry of value) {
    const resolution = anchorResolution(entry)
    if (!resolution || !asked.delete(resolution.marker)) return null
    resolutions.push(resolution)
  }
  return resolutions
}

function anchorResolution(value: unknown): AnchorResolution | undefined {
  const { marker, status, rect } = fieldsOf(value)
  if (!sourceMarker(marker) || !isOneOf(ANCHOR_STATUSES, status)) return undefined
  const placed = status === 'resolved' || (status === 'ambiguous' && rect !== undefined)
  if (!placed) return { marker, status }
  const { x, y, width, height } = fieldsOf(rect)
  return isOnScreen(x) &&
    isOnScreen(y) &&
    isOnScreen(width) &&
    isOnScreen(height) &&
    width > 0 &&
    height > 0
    ? { marker, status, rect: { x, y, width, height } }
    : undefined
}

function isOnScreen(value: unknown): value is number {
  return within(value, -100_000, 100_000)
}
