/** Asks a worker for the ways of connections, the most urgent first and never more than it can do soon. */
import type { CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import type { Route, RouteNode } from '@zarvo/modules/canvas-core'
import { onScopeDispose, shallowRef, watch } from 'vue'
import type { RoutingAnswer, RoutingRequest } from './routing-worker.ts'
import type { RouteJob } from './use-canvas-routes.ts'

export interface RoutingOptions {
  /** None as long as no worker is needed. */
  jobs: () => readonly RouteJob[]
  nodes: () => readonly RouteNode[]
  /** Changes when cards have moved for good: every way may have changed then. */
  settled: () => ReadonlyMap<string, CardLayout>
}

export function useRoutingWorker({ jobs, nodes, settled }: RoutingOptions) {
  const routes = shallowRef<ReadonlyMap<string, Route>>(new Map())
  let known = new Map<string, RouteJob>()
  /** By connection, the most urgent first. */
  let queue = new Map<string, RouteJob>()
  let urgent = 0
  let asked: readonly RouteJob[] = []
  let sentNodes: readonly RouteNode[] | undefined
  let worker: Worker | undefined

  function ask(): void {
    if (asked.length > 0 || queue.size === 0) return
    if (!worker) {
      worker = new Worker(new URL('./routing-worker.ts', import.meta.url), { type: 'module' })
      worker.addEventListener('message', ({ data }: MessageEvent<RoutingAnswer>) => take(data))
    }
    asked = [...queue.values()]
    const request: RoutingRequest = { jobs: asked, urgent }
    urgent = 0
    if (sentNodes !== nodes()) request.nodes = sentNodes = nodes()
    worker.postMessage(request)
  }

  function take(answer: RoutingAnswer): void {
    const next = new Map(routes.value)
    answer.forEach((route, index) => {
      const job = asked[index]!
      // What has changed since is asked for again; until then this is nearer than what was.
      if (queue.get(job.id) === job) queue.delete(job.id)
      if (known.has(job.id) && !isSameRoute(next.get(job.id), route)) next.set(job.id, route)
    })
    asked = []
    routes.value = next
    ask()
  }

  watch(
    [jobs, settled],
    ([current, boxes], [, before]) => {
      const changed = current.filter((job) => known.get(job.id) !== job)
      const next = new Map(changed.map((job) => [job.id, job]))
      known = new Map(current.map((job) => [job.id, job]))
      const hasMoved = boxes !== before
      urgent = hasMoved ? 0 : next.size
      for (const job of hasMoved ? current : queue.values()) {
        if (known.has(job.id) && !next.has(job.id)) next.set(job.id, job)
      }
      queue = next
      const isGone = [...routes.value.keys()].some((id) => !known.has(id))
      if (isGone) routes.value = new Map([...routes.value].filter(([id]) => known.has(id)))
      ask()
    },
    { immediate: true },
  )
  onScopeDispose(() => worker?.terminate())

  return routes
}

/** A line that stays as it was keeps its record, and is not drawn again. */
const isSameRoute = (a: Route | undefined, b: Route) =>
  a?.path === b.path &&
  a.blocked === b.blocked &&
  a.label.x === b.label.x &&
  a.label.y === b.label.y &&
  a.segments.length === b.segments.length
