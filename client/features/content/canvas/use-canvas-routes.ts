/**
 * The way of every connection around the cards. Where cards are few it is found at once; among many of
 * them a worker looks for it, and first for those whose cards are being moved.
 */
import type {
  CanvasConnection,
  CanvasPort,
  CardLayout,
} from '@zarvo/contracts/daemon/content/canvas'
import {
  portOnBox,
  type Route,
  routeConnection,
  type RouteEnd,
  routeField,
  type RouteOptions,
} from '@zarvo/modules/canvas-core'
import type { RoutedConnection } from '@zarvo/modules/ui-kit'
import { computed } from 'vue'
import type { CardRect } from '../../editors/index.ts'
import { type ContentTargets, onCanvas } from './use-content-targets.ts'
import { useRoutingWorker } from './use-routing-worker.ts'

export const FROM_PORT = { side: 'right', offset: 0.5 } as const
export const TO_PORT = { side: 'left', offset: 0.5 } as const

const LETTER_WIDTH = 7
const LABEL_PADDING = 24
const WIDEST_LABEL = 220
/** So many cards are no work. */
const FEW = 50

/** What a connection's way depends on, besides the cards. */
export interface RouteJob {
  id: string
  from: RouteEnd
  to: RouteEnd
  options: RouteOptions
}

export interface CanvasRoutesOptions {
  connections: () => readonly CanvasConnection[]
  /** The cards as they show, and as they were before a gesture moved some of them. */
  boxes: () => ReadonlyMap<string, CardLayout>
  settledBoxes: () => ReadonlyMap<string, CardLayout>
  /** The place in a card's content that an end is bound to, in the card's own measure. */
  placeIn: ContentTargets['placeIn']
  nameOf: (connection: CanvasConnection) => string
}

/** An end on a card, or on a place inside of it. */
export function endOn(
  nodeId: string,
  box: CardLayout,
  { side, offset }: CanvasPort,
  place?: CardRect,
): RouteEnd {
  return { ...portOnBox(place ? onCanvas(place, box) : box, side, offset), side, nodeId }
}

export function useCanvasRoutes({
  connections,
  boxes,
  settledBoxes,
  placeIn,
  nameOf,
}: CanvasRoutesOptions) {
  const isFew = computed(() => boxes().size <= FEW)
  const nodes = computed(() => [...boxes()].map(([id, box]) => ({ id, ...box })))
  const field = computed(() => routeField(nodes.value))

  /** What hasn't changed keeps its job: while a card is dragged, that is nearly all. */
  let former = new Map<string, { basis: readonly unknown[]; job: RouteJob }>()
  const jobs = computed((): RouteJob[] => {
    const lanes = new Map<string, number>()
    const current: typeof former = new Map()
    for (const edge of connections()) {
      const from = boxes().get(edge.from)
      const to = boxes().get(edge.to)
      // Its card was removed a moment ago.
      if (!from || !to) continue
      const pair = `${edge.from} ${edge.to}`
      const lane = lanes.get(pair) ?? 0
      lanes.set(pair, lane + 1)
      const start = placeIn(edge.from, edge.fromTarget)
      const end = placeIn(edge.to, edge.toTarget)
      const basis = [edge, from, to, lane, start, end]
      const known = former.get(edge.id)
      const isSame = known?.basis.every((part, index) => part === basis[index])
      current.set(
        edge.id,
        isSame && known
          ? known
          : {
              basis,
              job: jobOf(
                edge,
                endOn(edge.from, from, edge.fromPort ?? FROM_PORT, start),
                endOn(edge.to, to, edge.toPort ?? TO_PORT, end),
                lane,
              ),
            },
      )
    }
    former = current
    return [...current.values()].map(({ job }) => job)
  })

  const workerRoutes = useRoutingWorker({
    jobs: () => (isFew.value ? [] : jobs.value),
    nodes: () => nodes.value,
    settled: settledBoxes,
  })
  const found = computed((): ReadonlyMap<string, Route> => {
    if (!isFew.value) return workerRoutes.value
    return new Map(
      jobs.value.map(({ id, from, to, options }) => [
        id,
        routeConnection(from, to, field.value, options),
      ]),
    )
  })

  const routes = computed((): RoutedConnection[] =>
    connections().flatMap((edge) => {
      const route = found.value.get(edge.id)
      return route ? [{ edge, route, name: nameOf(edge) }] : []
    }),
  )

  return {
    routes,
    /** The way of a connection that is being drawn. Among many cards it minds its own two only. */
    sketch(from: RouteEnd, to: RouteEnd): Route {
      const own = nodes.value.filter(({ id }) => id === from.nodeId || id === to.nodeId)
      return routeConnection(from, to, isFew.value ? field.value : routeField(own))
    },
  }
}

const jobOf = (
  { id, waypoints, label }: CanvasConnection,
  from: RouteEnd,
  to: RouteEnd,
  lane: number,
): RouteJob => ({
  id,
  from,
  to,
  options: {
    lane,
    // A worker takes plain values only.
    waypoints: waypoints?.map(({ x, y }) => ({ x, y })),
    labelWidth: Math.min(WIDEST_LABEL, label.length * LETTER_WIDTH + LABEL_PADDING),
  },
})
