/*
 * Turns the size and optional place that a page asks for into whole-number bounds inside one work
 * area. `placePopup` picks the area and `fit` clamps the size and then the place to it. An asked
 * place counts only if both coordinates are finite and the middle of the asked rectangle lies on a
 * display. Otherwise the popup is centred over its owner, on the display that holds the owner's
 * middle, else on the first one, else within the owner's own bounds.
 */
import { clamp } from '@zarvo/basics/clamp'
import type { Rectangle } from 'electron'

const SMALLEST = 100

/** What a page asks for; without a place the popup is centred over its owner. */
export interface PopupRequest {
  x?: number
  y?: number
  width: number
  height: number
}

/** Where a popup opens: as the page asks, but whole on one display. */
export function placePopup(
  request: PopupRequest,
  workAreas: readonly Rectangle[],
  owner: Rectangle,
): Rectangle {
  const { x, y, width, height } = request
  if (Number.isFinite(x) && Number.isFinite(y)) {
    const asked = { x: Number(x), y: Number(y), width, height }
    const area = workAreas.find((candidate) => contains(candidate, center(asked)))
    if (area) return fit(asked, area)
  }
  const area =
    workAreas.find((candidate) => contains(candidate, center(owner))) ?? workAreas[0] ?? owner
  // The size is settled before the middle is worked out: a width of 50 grows to 100, so an owner
  // centred at 960 gives x = 910, where the raw width would give 935.
  const size = fit({ x: 0, y: 0, width, height }, area)
  const middle = center(owner)
  return fit({ ...size, x: middle.x - size.width / 2, y: middle.y - size.height / 2 }, area)
}

function fit(wanted: Rectangle, area: Rectangle): Rectangle {
  const width = clamp(Math.round(wanted.width), SMALLEST, area.width)
  const height = clamp(Math.round(wanted.height), SMALLEST, area.height)
  // The upper limit uses the fitted size: on an area from 0 to 1920, a popup 500 wide gets an x of
  // at most 1420.
  return {
    x: clamp(Math.round(wanted.x), area.x, area.x + area.width - width),
    y: clamp(Math.round(wanted.y), area.y, area.y + area.height - height),
    width,
    height,
  }
}

function center({ x, y, width, height }: Rectangle) {
  return { x: x + width / 2, y: y + height / 2 }
}

function contains(area: Rectangle, { x, y }: { x: number; y: number }): boolean {
  // The right and bottom edges are excluded, so a point on the border of two adjoining displays
  // belongs to one of them: x = 1920 is on the right one.
  return x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height
}
