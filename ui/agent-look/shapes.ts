/** The bodies of the agents, on a 128 by 128 grid, and the point between their eyes. */
import type { AgentShape } from './look.ts'

/**
 * Coordinates are in the units of the grid, and as is usual in SVG y grows downwards, so a larger
 * y sits lower on the body.
 */
export interface Point {
  x: number
  y: number
}

export interface ShapeArt {
  /** A closed SVG path. */
  body: string
  /**
   * Belongs to this one body: drop narrows towards its tip at y 14, and its eyes sit at y 73,
   * lower than those of the other shapes.
   */
  eyes: Point
}

/** A circle whose radius swings in and out: one lobe for each swing. */
export function wavyCirclePath({
  x,
  y,
  radius,
  amplitude,
  lobes,
  phase,
}: {
  x: number
  y: number
  radius: number
  amplitude: number
  lobes: number
  phase: number
}): string {
  // One point for every 2 degrees, joined by straight lines short enough to look like a curve.
  // More lobes would leave fewer points for each of them.
  const steps = 180
  const points = Array.from({ length: steps }, (_, step) => {
    const angle = (step / steps) * 2 * Math.PI
    // The phase is added before the multiplication, so it turns the whole figure by that angle
    // instead of shifting the wave. The number of lobes has to be whole, or the radius at the end
    // of the turn would not meet the one at its start. For puff the reach runs from 44.4 to 51.6;
    // at step 45 the angle is a quarter turn, the cosine is 1 and the point is 64.00 117.60, a
    // lobe at the very bottom.
    const reach = radius + amplitude * Math.cos(lobes * (angle + phase))
    return `${(x + reach * Math.cos(angle)).toFixed(2)} ${(y + reach * Math.sin(angle)).toFixed(2)}`
  })
  // The last step stops 2 degrees short of the full turn, and Z draws the remaining side back to
  // the first point.
  return `M${points.join('L')}Z`
}

/**
 * The record is keyed by AgentShape, so a shape added to that type does not compile until it has a
 * body and eyes here.
 */
export const AGENT_SHAPE_ART: Readonly<Record<AgentShape, ShapeArt>> = {
  bramblet: {
    body: 'M48.9 21.2A16.3 16.3 0 0 1 79.1 21.2A15.8 15.8 0 0 1 104.6 35.5A14.7 14.7 0 0 1 117.1 59.7A14.4 14.4 0 0 1 112.8 85.9A15.2 15.2 0 0 1 93 106A16.2 16.2 0 0 1 64 113.5A16.2 16.2 0 0 1 35 106A15.2 15.2 0 0 1 15.2 85.9A14.4 14.4 0 0 1 10.9 59.7A14.7 14.7 0 0 1 23.4 35.5A15.8 15.8 0 0 1 48.9 21.2Z',
    eyes: { x: 64, y: 62 },
  },
  pebble: {
    body: 'M63.5 18C75.8 17.5 93.3 23.1 102.4 31.1C111.5 39.2 118.4 54.9 118 66.2C117.6 77.6 109.2 91.4 100.1 99.3C91.1 107.3 76.1 113.6 63.5 114C50.8 114.4 33.1 109.7 24.2 101.7C15.3 93.7 9.4 77.4 10.1 66.2C10.7 55.1 19.4 42.6 28.3 34.5C37.3 26.5 51.1 18.6 63.5 18Z',
    eyes: { x: 64, y: 65 },
  },
  puff: {
    body: wavyCirclePath({
      x: 64,
      y: 66,
      radius: 48,
      amplitude: 3.6,
      lobes: 5,
      phase: -Math.PI / 2,
    }),
    eyes: { x: 64, y: 65 },
  },
  bean: {
    body: 'M61.3 30.5C69.1 30.7 78.5 25.7 86.7 27.2C94.9 28.7 105.2 32.7 110.4 39.3C115.7 45.9 118.2 57.5 118 66.9C117.8 76.2 114.8 88.7 109.4 95.5C104 102.3 93.3 106 85.6 107.6C77.9 109.2 70.7 104.8 62.9 104.8C55.2 104.8 46.9 109.3 39.2 107.6C31.5 105.9 21.4 101.5 16.5 94.4C11.7 87.2 9.7 74.4 10 64.7C10.4 54.9 13.7 42.4 18.7 36C23.6 29.6 32.6 27 39.7 26.1C46.8 25.2 53.5 30.3 61.3 30.5Z',
    eyes: { x: 60, y: 63 },
  },
  drop: {
    body: 'M71.4 14C77.1 14.5 80.2 25.3 85.9 32C91.6 38.7 100.6 46.5 105.6 54C110.6 61.5 115.6 69.3 116 77C116.3 84.7 112.5 94.2 107.7 100C102.8 105.8 94 109.5 86.9 112C79.8 114.5 73.1 115.1 65.2 115C57.2 114.8 46.8 114.1 39.2 111C31.6 107.8 23.7 102.5 19.5 96C15.4 89.5 13.1 79.8 14.3 72C15.5 64.2 20.6 56.2 26.8 49C33 41.8 44.2 34.8 51.7 29C59.1 23.2 65.7 13.5 71.4 14Z',
    eyes: { x: 62, y: 73 },
  },
  mochi: {
    body: 'M84.9 19.1C95 20.5 99.3 23.1 104 27.5C108.6 32 111.4 36 112.9 45.6C114.4 55.3 114.4 75.7 112.9 85.4C111.4 95 108.6 99 104 103.5C99.3 107.9 95 110.5 84.9 111.9C74.8 113.4 53.2 113.4 43.1 111.9C33 110.5 28.7 107.9 24 103.5C19.4 99 16.6 95 15.1 85.4C13.6 75.7 13.6 55.3 15.1 45.6C16.6 36 19.4 32 24 27.5C28.7 23.1 33 20.5 43.1 19.1C53.2 17.6 74.8 17.6 84.9 19.1Z',
    eyes: { x: 64, y: 67 },
  },
  squish: {
    body: 'M65.4 12C76.4 12.2 89.8 19 97.9 25.7C105.9 32.3 110.2 42.3 113.8 51.6C117.4 61 121.5 71.8 119.4 81.5C117.3 91.2 110.1 104.1 101.1 109.8C92.1 115.5 76.6 116.6 65.4 115.8C54.2 114.9 42.6 110.6 33.7 104.8C24.9 99.1 15.7 90.3 12.2 81.2C8.7 72.2 9.6 59.9 13 50.5C16.3 41 23.3 31 32 24.6C40.8 18.2 54.4 11.8 65.4 12Z',
    eyes: { x: 62, y: 65 },
  },
}
