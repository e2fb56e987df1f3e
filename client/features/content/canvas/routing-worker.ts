/** Finds the ways of connections beside the page, which has to draw meanwhile. */
import { type Route, routeConnection, routeField, type RouteNode } from '@zarvo/modules/canvas-core'
import type { RouteJob } from './use-canvas-routes.ts'

export interface RoutingRequest {
  /** The cards, unless they are those of the last request. */
  nodes?: readonly RouteNode[]
  jobs: readonly RouteJob[]
  /** How many of them, at the start, belong to what is being dragged. */
  urgent: number
}

/** As many as could be done in time, in the order of the jobs: one at least. */
export type RoutingAnswer = readonly Route[]

/** What is asked next may be about a card that is being dragged, and the page draws every answer. */
const LONGEST_MS = 100

let field = routeField([])

self.addEventListener('message', ({ data }: MessageEvent<RoutingRequest>) => {
  const { nodes, jobs, urgent } = data
  if (nodes) field = routeField(nodes)
  const routes: Route[] = []
  const end = performance.now() + LONGEST_MS
  for (const { from, to, options } of jobs) {
    routes.push(routeConnection(from, to, field, options))
    if (routes.length === urgent || performance.now() > end) break
  }
  self.postMessage(routes satisfies RoutingAnswer)
})
