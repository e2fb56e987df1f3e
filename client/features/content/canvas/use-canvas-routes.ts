/** The way of every connection around the cards. A way that is still right is not looked for again. */
import type { CanvasConnection, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import {
  portOnBox,
  routeConnection,
  type RouteEnd,
  routeField,
  type RouteNode,
} from '@zarvo/modules/canvas-core'
import type { RoutedConnection } from '@zarvo/modules/ui-kit'
import { computed } from 'vue'

export const FROM_PORT = { side: 'right', offset: 0.5 } as const
export const TO_PORT = { side: 'left', offset: 0.5 } as const

const LETTER_WIDTH = 7
const LABEL_PADDING = 24
const WIDEST_LABEL = 220

export function endOn(
  nodeId: string,
  box: CardLayout,
  { side, offset } = FROM_PORT as { side: RouteEnd['side']; offset: number },
): RouteEnd {
  return { ...portOnBox(box, side, offset), side, nodeId }
}

export function useCanvasRoutes(
  connections: () => readonly CanvasConnection[],
  boxes: () => ReadonlyMap<string, CardLayout>,
  nameOf: (connection: CanvasConnection) => string,
) {
  const field = computed(() =>
    routeField([...boxes()].map(([id, box]): RouteNode => ({ id, ...box }))),
  )
  const routes = computed((): RoutedConnection[] => {
    const lanes = new Map<string, number>()
    return connections().flatMap((edge) => {
      const from = boxes().get(edge.from)
      const to = boxes().get(edge.to)
      // Its card was removed a moment ago.
      if (!from || !to) return []
      const pair = `${edge.from} ${edge.to}`
      const lane = lanes.get(pair) ?? 0
      lanes.set(pair, lane + 1)
      const route = routeConnection(
        endOn(edge.from, from, edge.fromPort ?? FROM_PORT),
        endOn(edge.to, to, edge.toPort ?? TO_PORT),
        field.value,
        {
          lane,
          waypoints: edge.waypoints,
          labelWidth: Math.min(WIDEST_LABEL, edge.label.length * LETTER_WIDTH + LABEL_PADDING),
        },
      )
      return [{ edge, route, name: nameOf(edge) }]
    })
  })
  return { field, routes }
}
