/** Where a connection meets a card: ports on its sides, and the six of them that are offered. */
import type { CanvasPoint, CanvasPort, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import type { LocaleInput } from '@zarvo/ui/messages'
import { canvasCoreMessages } from './messages.ts'

export interface ConnectionHandle {
  /** Of its port. */
  key: string
  port: CanvasPort
  point: CanvasPoint
  /** The one by which a card's handles are found. */
  primary: boolean
  label: string
}

const SIDES = ['left', 'right'] as const
const OFFSETS = [0, 0.5, 1]

export const portKey = (port?: CanvasPort) => (port ? `${port.side}:${port.offset}` : 'default')

export function portOnBox(
  { x, y, width, height }: CardLayout,
  side: CanvasPort['side'],
  fraction = 0.5,
): CanvasPoint {
  const part = Math.min(1, Math.max(0, fraction))
  if (side === 'left' || side === 'right') {
    return { x: side === 'left' ? x : x + width, y: y + height * part }
  }
  return { x: x + width * part, y: side === 'top' ? y : y + height }
}

export function connectionHandles(box: CardLayout, locale?: LocaleInput): ConnectionHandle[] {
  const texts = canvasCoreMessages(locale)
  return SIDES.flatMap((side) =>
    OFFSETS.map((offset) => {
      const port = { side, offset }
      return {
        key: portKey(port),
        port,
        point: portOnBox(box, side, offset),
        primary: side === 'right' && offset === 0.5,
        label: texts.handle(side, offset),
      }
    }),
  )
}
