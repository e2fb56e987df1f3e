/**
 * A drawn diagram whose nodes can be moved by hand. Its geometry is read once from the picture, and offsets
 * always count from there: the source stays as it is, and so does the library's own layout.
 */
import { clamp } from '@zarvo/basics/clamp'
import type { CanvasPoint, CardLayout, CardSide } from '@zarvo/contracts/daemon/content/canvas'
import type { MermaidNodePosition, MermaidNodeTarget } from '@zarvo/contracts/daemon/mermaid'
import { routeConnection, routeField } from '../canvas-core/index.ts'
import { labelPosition } from './label-position.ts'
import type { DiagramModel } from './model.ts'
import { NODE, resolveMermaidNode } from './nodes.ts'
import { readDiagram } from './renderer.ts'

/** Where a node lies in the picture as it was drawn. */
export interface SceneNode {
  element: SVGGElement
  box: CardLayout
  transform: string
  editable: boolean
  label: string
}

export interface MermaidScene {
  root: SVGSVGElement
  type: DiagramModel['diagram']
  nodes: ReadonlyMap<string, SceneNode>
  /** Shows the picture with these offsets, and makes room for what they need. */
  apply: (positions: readonly MermaidNodePosition[]) => void
  /** The nearest offset that leaves a node inside the picture. */
  clamp: (target: MermaidNodeTarget, offset: CanvasPoint) => CanvasPoint
  /** The movable node that an element belongs to. */
  target: (element: Element) => MermaidNodeTarget | undefined
}

interface Moved {
  element: SVGGraphicsElement
  transform: string
}

interface Edge {
  group: SVGGElement
  line: SVGPathElement
  path: string
  from: string
  to: string
  start: CanvasPoint
  end: CanvasPoint
  fromSide: CardSide
  toSide: CardSide
  markers: (Moved & { isAtEnd: boolean })[]
  label?: Moved & { box: CardLayout }
}

const FURTHEST = 10_000
/** Left free around everything in a picture. */
const MARGIN = 8
/** Around the members of a group, whose title stands above them. */
const GROUP = { side: 12, top: 36 }
/** Lines go around all nodes of a diagram of this size, and only around their own two in a larger one. */
const MOST_OBSTACLES = 40
const STAYS: CanvasPoint = { x: 0, y: 0 }

const plus = (a: CanvasPoint, b: CanvasPoint): CanvasPoint => ({ x: a.x + b.x, y: a.y + b.y })
const moved = (box: CardLayout, by: CanvasPoint): CardLayout => ({ ...box, ...plus(box, by) })
const middle = ({ x, y, width, height }: CardLayout) => ({ x: x + width / 2, y: y + height / 2 })
const distance = (a: CanvasPoint, b: CanvasPoint) => Math.hypot(a.x - b.x, a.y - b.y)

function around(points: readonly CanvasPoint[]): CardLayout {
  const x = Math.min(...points.map((point) => point.x))
  const y = Math.min(...points.map((point) => point.y))
  return {
    x,
    y,
    width: Math.max(...points.map((point) => point.x)) - x,
    height: Math.max(...points.map((point) => point.y)) - y,
  }
}

const corners = ({ x, y, width, height }: CardLayout): CanvasPoint[] => [
  { x, y },
  { x: x + width, y },
  { x, y: y + height },
  { x: x + width, y: y + height },
]

function transformOf(element: Element): string {
  return element.getAttribute('transform') ?? ''
}

function translate({ element, transform }: Moved, { x, y }: CanvasPoint): void {
  if (x === 0 && y === 0) {
    if (transform) element.setAttribute('transform', transform)
    else element.removeAttribute('transform')
  } else element.setAttribute('transform', `translate(${x} ${y}) ${transform}`.trimEnd())
}

/** The text of a node; its lines are pieces that stand at a place of their own. */
function labelOf(node: Element): string {
  const text = node.querySelector('text')
  const pieces = [...(text?.querySelectorAll('tspan') ?? [])]
  const words = pieces.length
    ? pieces.map((piece) => `${piece.hasAttribute('x') ? ' ' : ''}${piece.textContent}`).join('')
    : (text?.textContent ?? '')
  return words.replace(/\s+/g, ' ').trim()
}

/** The side of a node that a line leaves on which goes this way. */
function sideTowards(from: CanvasPoint, to: CanvasPoint): CardSide {
  const x = to.x - from.x
  const y = to.y - from.y
  if (Math.abs(x) > Math.abs(y)) return x >= 0 ? 'right' : 'left'
  return y >= 0 ? 'bottom' : 'top'
}

/** Nothing while the picture has no size, and for diagrams whose nodes can't be moved. */
export async function createMermaidScene(
  root: SVGSVGElement,
  source: string,
): Promise<MermaidScene | undefined> {
  const model = await readDiagram(source)
  const holder = root.parentElement
  const screen = root.getScreenCTM()
  if (!model || !holder || holder.clientWidth === 0 || !screen) return undefined

  const { x: left, y: top, width, height } = root.viewBox.baseVal
  const toPicture = screen.inverse()
  const boxOf = (element: SVGGraphicsElement): CardLayout => {
    const matrix = element.getScreenCTM()
    const box = element.getBBox()
    if (!matrix) return { x: box.x, y: box.y, width: box.width, height: box.height }
    return around(
      corners(box).map((corner) =>
        DOMPoint.fromPoint(corner).matrixTransform(toPicture.multiply(matrix)),
      ),
    )
  }

  const named = new Set(model.nodes)
  const nodes = new Map<string, SceneNode>()
  for (const element of root.querySelectorAll<SVGGElement>(`${NODE}, g.cluster[data-id]`)) {
    const id = element.dataset['id'] ?? ''
    const isUnique = () =>
      resolveMermaidNode(root, { diagram: model.diagram, id }).status === 'resolved'
    nodes.set(id, {
      element,
      box: boxOf(element),
      transform: transformOf(element),
      editable: named.has(id) && element.matches(NODE) && isUnique(),
      label: labelOf(element) || id,
    })
  }
  const boxes = [...nodes].filter(([, { element }]) => element.matches(NODE))

  const find = (selector: string, id: string) =>
    root.querySelector<SVGGElement>(`${selector}[data-id="${CSS.escape(id)}"]`)
  /** Relations have no name in the source: they are drawn in its order. */
  const relations = root
    .querySelectorAll<SVGGElement>('g.relation:not([data-id^=edgeNote])')
    .values()

  const edges = model.lines.flatMap(({ id, from, to }): Edge[] => {
    const group = id === undefined ? relations.next().value : find('g.edge', id)
    const line = group?.querySelector<SVGPathElement>('path:not(.marker)')
    if (!group || !line || !nodes.has(from) || !nodes.has(to)) return []
    const length = line.getTotalLength()
    const at = (place: number): CanvasPoint => {
      const { x, y } = line.getPointAtLength(clamp(place, 0, length))
      return { x, y }
    }
    const start = at(0)
    const end = at(length)
    const markers = [...group.querySelectorAll<SVGGraphicsElement>('.marker')].map((element) => {
      const place = middle(boxOf(element))
      const isAtEnd = distance(place, end) < distance(place, start)
      return { element, transform: transformOf(element), isAtEnd }
    })
    const label = find('g.edgeLabel', group.dataset['id'] ?? '')
    return [
      {
        group,
        line,
        path: line.getAttribute('d') ?? '',
        from,
        to,
        start,
        end,
        fromSide: sideTowards(start, at(1)),
        toSide: sideTowards(end, at(length - 1)),
        markers,
        ...(label && {
          label: { element: label, transform: transformOf(label), box: boxOf(label) },
        }),
      },
    ]
  })

  const nearest = (place: CanvasPoint) =>
    [...nodes].reduce<[string, number]>(
      (best, [id, { box }]) => {
        const away = distance(middle(box), place)
        return away < best[1] ? [id, away] : best
      },
      ['', Infinity],
    )[0]
  const cardinalities = [...root.querySelectorAll<SVGGraphicsElement>('.edgeTerminals > text')].map(
    (element) => ({
      element,
      transform: transformOf(element),
      owner: nearest(middle(boxOf(element))),
    }),
  )

  const groups = model.groups.flatMap(({ id, members }) => {
    const cluster = nodes.get(id)?.element
    const frame = cluster?.querySelector('rect')
    if (!cluster || !frame) return []
    const number = (name: string) => Number(frame.getAttribute(name))
    const box = { x: number('x'), y: number('y'), width: number('width'), height: number('height') }
    const title = cluster.querySelector<SVGTextElement>('text')
    return [{ frame, box, members, title: title && { element: title, transform: '' } }]
  })

  function drawEdge(
    edge: Edge,
    offsetOf: (id: string) => CanvasPoint,
    shown: ReadonlyMap<string, CardLayout>,
  ): void {
    const { group, line, path, from, to, markers, label } = edge
    const fromOffset = offsetOf(from)
    const toOffset = offsetOf(to)
    const isWhole = fromOffset.x === toOffset.x && fromOffset.y === toOffset.y
    translate({ element: group, transform: '' }, isWhole ? fromOffset : STAYS)
    if (isWhole) {
      line.setAttribute('d', path)
      for (const marker of markers) translate(marker, STAYS)
      if (label) translate(label, fromOffset)
      return
    }
    const start = plus(edge.start, fromOffset)
    const end = plus(edge.end, toOffset)
    // A line ends where its arrow head begins, a little before the node. The node's box takes that in, or
    // the line would turn inside its head.
    const obstacles = [...shown].flatMap(([id, box]) => {
      const ends = [...(id === from ? [start] : []), ...(id === to ? [end] : [])]
      if (shown.size > MOST_OBSTACLES && ends.length === 0) return []
      return { id, ...(ends.length ? around([...corners(box), ...ends]) : box) }
    })
    const route = routeConnection(
      { ...start, side: edge.fromSide, nodeId: from },
      { ...end, side: edge.toSide, nodeId: to },
      routeField(obstacles),
    )
    line.setAttribute('d', route.path)
    for (const marker of markers) translate(marker, marker.isAtEnd ? toOffset : fromOffset)
    if (label) {
      const place = labelPosition(route.points, label.box, [...shown.values()])
      const now = middle(label.box)
      translate(label, { x: place.x - now.x, y: place.y - now.y })
    }
  }

  /** Groups hold their members, and are never smaller than they were drawn. */
  function drawGroups(shown: ReadonlyMap<string, CardLayout>): void {
    for (const { frame, box, members, title } of groups.toReversed()) {
      const held = members.flatMap((id) => shown.get(id) ?? [])
      const x = Math.min(box.x, ...held.map((member) => member.x - GROUP.side))
      const y = Math.min(box.y, ...held.map((member) => member.y - GROUP.top))
      const right = held.map((member) => member.x + member.width + GROUP.side)
      const bottom = held.map((member) => member.y + member.height + GROUP.side)
      const size = {
        x,
        y,
        width: Math.max(box.x + box.width, ...right) - x,
        height: Math.max(box.y + box.height, ...bottom) - y,
      }
      for (const [name, value] of Object.entries(size)) frame.setAttribute(name, String(value))
      if (title) translate(title, { x: middle(size).x - middle(box).x, y: y - box.y })
    }
  }

  /** The picture grows to the right and down; what it showed before stays where it is on the screen. */
  function fit(): void {
    const content = root.getBBox()
    const shown = {
      width: Math.max(width, content.x + content.width - left + MARGIN),
      height: Math.max(height, content.y + content.height - top + MARGIN),
    }
    const room = holder!.clientWidth
    const scale = Math.min(1, room / width)
    root.setAttribute('viewBox', `${left} ${top} ${shown.width} ${shown.height}`)
    Object.assign(root.style, {
      maxWidth: 'none',
      width: `${shown.width * scale}px`,
      height: `${shown.height * scale}px`,
      marginInline: `${(room - width * scale) / 2}px 0`,
    })
  }

  return {
    root,
    type: model.diagram,
    nodes,
    apply(positions) {
      const offsets = new Map(
        positions.flatMap(({ diagram, id, x, y }) =>
          diagram === model.diagram && nodes.get(id)?.editable ? [[id, { x, y }]] : [],
        ),
      )
      const offsetOf = (id: string) => offsets.get(id) ?? STAYS
      const shown = new Map(boxes.map(([id, { box }]) => [id, moved(box, offsetOf(id))]))
      for (const [id, node] of nodes) translate(node, offsetOf(id))
      for (const edge of edges) drawEdge(edge, offsetOf, shown)
      for (const text of cardinalities) translate(text, offsetOf(text.owner))
      drawGroups(shown)
      fit()
    },
    clamp({ id }, { x, y }) {
      const box = nodes.get(id)?.box
      const limit = (offset: number, least: number) =>
        Math.round(Math.max(Math.min(offset, FURTHEST), -FURTHEST, least)) || 0
      return {
        x: limit(x, box ? left + MARGIN - box.x : -FURTHEST),
        y: limit(y, box ? top + MARGIN - box.y : -FURTHEST),
      }
    },
    target(element) {
      const node = element.closest<SVGGElement>(NODE)
      const id = node?.dataset['id']
      if (!node || id === undefined || !root.contains(node) || !nodes.get(id)?.editable) return
      return { kind: 'node', diagram: model.diagram, id }
    },
  }
}
