/** Where the recording pill stands on the screen, and how it remembers that. */
import { readFileSync, writeFileSync } from 'node:fs'
import { clamp } from '@zarvo/basics/clamp'
import type { Point, Rectangle } from 'electron'

export const PILL = { width: 116, height: 40 }

export interface PillPlace extends Point {
  displayId: number
}

/** The place that a file remembers; nothing when it is missing or makes no sense. */
export function readPlace(file: string): PillPlace | undefined {
  try {
    const { x, y, displayId } = JSON.parse(readFileSync(file, 'utf8'))
    return [x, y, displayId].every(Number.isFinite) ? { x, y, displayId } : undefined
  } catch {
    return undefined
  }
}

export function writePlace(file: string, { x, y, displayId }: PillPlace): void {
  writeFileSync(file, JSON.stringify({ x, y, displayId }))
}

/** The nearest place at which the whole pill lies in an area of the screen. */
export function clampPill({ x, y }: Point, area: Rectangle): Point {
  return {
    x: Math.round(clamp(x, area.x, area.x + area.width - PILL.width)),
    y: Math.round(clamp(y, area.y, area.y + area.height - PILL.height)),
  }
}

/** Against the right edge, a little below the middle. */
export function defaultPlace(area: Rectangle): Point {
  return {
    x: area.x + area.width - PILL.width,
    y: Math.round(area.y + 0.7 * area.height - PILL.height / 2),
  }
}

export function pillCenter({ x, y }: Point): Point {
  return { x: x + PILL.width / 2, y: y + PILL.height / 2 }
}
