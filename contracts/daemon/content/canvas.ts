/**
 * What a canvas holds: cards that each show another item in a box on an unbounded plane, and the
 * connections drawn between them. The checks look at form and bounds alone; whether a connection's
 * cards exist is for the store to say. A page's file upload and event reference live here too,
 * since the same operations carry them.
 */

import { isText } from '@zarvo/basics/text'
import { isBase64, isOneOf, within } from '@zarvo/basics/values'
import {
  CARD_LAYOUT_LIMITS,
  MARKDOWN_FONT_SIZE,
  MAX_CANVAS_COORDINATE,
  MAX_ROUTING_POINTS,
} from '../canvas-limits.ts'
import {
  type MarkdownTarget,
  type MermaidNodePosition,
  type MermaidNodeTarget,
  parseMarkdownTarget,
  parseMermaidPositions,
  parseMermaidTarget,
} from '../mermaid.ts'
import {
  contentId,
  type ContentReference,
  MAX_CONTENT_FILE_BYTES,
  record,
  reference,
  text,
} from './identity.ts'
import type { TitleMention } from './title-mentions.ts'

export const CANVAS_PRESETS = ['blank', 'research', 'interface'] as const
export type CanvasPreset = (typeof CANVAS_PRESETS)[number]

export interface CanvasPoint {
  x: number
  y: number
}

/** A card's box in canvas units. */
export interface CardLayout extends CanvasPoint {
  width: number
  height: number
}

export interface CardPresentation {
  /** The card shows as a compact tile at `compactPosition`. */
  compact?: boolean
  compactPosition?: CanvasPoint
  /** The card is drawn without its background. */
  transparent?: boolean
  /** Text size of a Markdown card, in CSS pixels. */
  fontSize?: number
  /** Where the person moved the nodes of a Mermaid card. */
  nodePositions?: MermaidNodePosition[]
}

export interface CanvasCard extends CardPresentation {
  id: string
  /** The item that the card shows. */
  target: ContentReference
  layout: CardLayout
}

export const CARD_SIDES = ['top', 'right', 'bottom', 'left'] as const
export type CardSide = (typeof CARD_SIDES)[number]

/** A place on a card's edge: a side, and how far along it from 0 to 1. */
export interface CanvasPort {
  side: CardSide
  offset: number
}

/** A place inside a card's content that a connection ends at. */
export type CanvasContentTarget =
  | { kind: 'markdown'; target: MarkdownTarget }
  | { kind: 'mermaid'; target: MermaidNodeTarget }

export interface CanvasConnection {
  id: string
  /** The cards that the connection joins. */
  from: string
  to: string
  label: string
  fromPort?: CanvasPort
  toPort?: CanvasPort
  fromTarget?: CanvasContentTarget
  toTarget?: CanvasContentTarget
  waypoints?: CanvasPoint[]
}

export interface CanvasGraph {
  cards: CanvasCard[]
  connections: CanvasConnection[]
}

/** The commands on a canvas page; `id` names the page. */
export type CanvasCommand =
  | {
      type: 'create-canvas'
      id: string
      parentId: string
      title: string
      titleMentions?: TitleMention[]
      preset: CanvasPreset
    }
  | { type: 'set-canvas-preset'; id: string; preset: CanvasPreset }
  | { type: 'add-canvas-card'; id: string; card: CanvasCard }
  | { type: 'layout-canvas-card'; id: string; cardId: string; layout: CardLayout }
  | { type: 'present-canvas-card'; id: string; cardId: string; presentation: CardPresentation }
  | { type: 'remove-canvas-card'; id: string; cardId: string }
  | { type: 'add-canvas-connection'; id: string; connection: CanvasConnection }
  | { type: 'edit-canvas-connection'; id: string; connection: CanvasConnection }
  | { type: 'label-canvas-connection'; id: string; connectionId: string; label: string }
  | { type: 'remove-canvas-connection'; id: string; connectionId: string }

/** The bytes of a new file, or of a file's new version. */
export interface FileUpload {
  mediaType: string
  base64: string
}

/** The calendar event whose note a page is; `date` is the day of one occurrence. */
export interface EventReference {
  storeId: string
  resourceId: string
  date?: string
}

/** How a card may show, beside what it shows and where. */
export const presentationFields = [
  'compact',
  'compactPosition',
  'transparent',
  'fontSize',
  'nodePositions',
] as const satisfies readonly (keyof CardPresentation)[]

function isPoint({ x, y }: Record<string, unknown>): boolean {
  return (
    within(x, -MAX_CANVAS_COORDINATE, MAX_CANVAS_COORDINATE) &&
    within(y, -MAX_CANVAS_COORDINATE, MAX_CANVAS_COORDINATE)
  )
}

export function preset(value: unknown): asserts value is CanvasPreset {
  if (!isOneOf(CANVAS_PRESETS, value)) throw new Error('Choose a supported canvas preset.')
}

export function canvasPoint(value: unknown): asserts value is CanvasPoint {
  if (!isPoint(record(value, ['x', 'y']))) throw new Error('Invalid canvas point.')
}

export function layout(value: unknown): asserts value is CardLayout {
  const box = record(value, ['x', 'y', 'width', 'height'])
  const { minWidth, maxWidth, minHeight, maxHeight } = CARD_LAYOUT_LIMITS
  if (
    !isPoint(box) ||
    !within(box.width, minWidth, maxWidth) ||
    !within(box.height, minHeight, maxHeight)
  ) {
    throw new Error('Invalid canvas card layout.')
  }
}

export function presentation(value: unknown): asserts value is CardPresentation {
  const { compact, transparent, compactPosition, fontSize, nodePositions } = record(
    value,
    presentationFields,
  )
  for (const flag of [compact, transparent]) {
    if (flag !== undefined && typeof flag !== 'boolean') {
      throw new Error('Invalid canvas card presentation.')
    }
  }
  if (compactPosition !== undefined) canvasPoint(compactPosition)
  if (
    fontSize !== undefined &&
    !(
      Number.isInteger(fontSize) && within(fontSize, MARKDOWN_FONT_SIZE.min, MARKDOWN_FONT_SIZE.max)
    )
  ) {
    throw new Error('Invalid Markdown font size.')
  }
  if (nodePositions !== undefined) parseMermaidPositions(nodePositions)
}

export function canvasCard(value: unknown): asserts value is CanvasCard {
  const {
    id,
    target,
    layout: box,
    ...shown
  } = record(value, ['id', 'target', 'layout', ...presentationFields])
  contentId(id)
  reference(target)
  layout(box)
  presentation(shown)
}

function contentTarget(value: unknown): asserts value is CanvasContentTarget {
  const { kind, target } = record(value, ['kind', 'target'])
  if (kind === 'markdown') parseMarkdownTarget(target)
  else if (kind === 'mermaid') parseMermaidTarget(target)
  else throw new Error('Unsupported canvas content target.')
}

function port(value: unknown): asserts value is CanvasPort {
  const { side, offset } = record(value, ['side', 'offset'])
  if (!isOneOf(CARD_SIDES, side) || !within(offset, 0, 1)) {
    throw new Error('Invalid canvas connection port.')
  }
}

export function canvasConnection(value: unknown): asserts value is CanvasConnection {
  const connection = record(value, [
    'id',
    'from',
    'to',
    'label',
    'fromPort',
    'toPort',
    'fromTarget',
    'toTarget',
    'waypoints',
  ])
  contentId(connection.id)
  contentId(connection.from)
  contentId(connection.to)
  text(connection.label, 240)
  for (const target of [connection.fromTarget, connection.toTarget]) {
    if (target !== undefined) contentTarget(target)
  }
  if (connection.waypoints !== undefined) {
    if (!Array.isArray(connection.waypoints) || connection.waypoints.length > MAX_ROUTING_POINTS) {
      throw new Error('A connection supports up to 16 routing points.')
    }
    for (const point of connection.waypoints) canvasPoint(point)
  }
  for (const end of [connection.fromPort, connection.toPort]) if (end !== undefined) port(end)
}

const BASE64_ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'

/** Base64 in the one form that its bytes have: what the padding leaves over is zero. */
function isCanonicalFile(base64: string): boolean {
  const padding = base64.endsWith('==') ? 2 : base64.endsWith('=') ? 1 : 0
  if ((base64.length / 4) * 3 - padding > MAX_CONTENT_FILE_BYTES) return false
  const last = BASE64_ALPHABET.indexOf(base64.charAt(base64.length - padding - 1))
  return padding === 0 || last % (padding === 2 ? 16 : 4) === 0
}

export function upload(value: unknown): asserts value is FileUpload {
  const { mediaType, base64 } = record(value, ['mediaType', 'base64'])
  if (!isText(mediaType, 120) || !/^[a-z0-9!#$&^_.+-]+\/[a-z0-9!#$&^_.+-]+$/.test(mediaType)) {
    throw new Error('Choose a valid file media type.')
  }
  if (!isBase64(base64, MAX_CONTENT_FILE_BYTES)) {
    throw new Error('File bytes must be base64 (16 MiB maximum).')
  }
  if (!isCanonicalFile(base64)) {
    throw new Error('File bytes must use canonical base64 (16 MiB maximum).')
  }
}

export function eventReference(value: unknown): asserts value is EventReference {
  const { storeId, resourceId, date } = record(value, ['storeId', 'resourceId', 'date'])
  contentId(storeId)
  contentId(resourceId)
  if (date !== undefined && !(typeof date === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(date))) {
    throw new Error('An event note names its event’s day as YYYY-MM-DD.')
  }
}

/** Whether a card's target is an image shown natively, which may be made small. */
export function nativeNode(target: { kind: string } | undefined): boolean {
  return target?.kind === 'image'
}

export interface CardLimits {
  minWidth: number
  maxWidth: number
  minHeight: number
  maxHeight: number
}

/** The sizes that a card may be given on the canvas, by what it shows. */
export function cardLimits(target?: { kind: string }): CardLimits {
  return nativeNode(target)
    ? { ...CARD_LAYOUT_LIMITS, minWidth: 16, minHeight: 16 }
    : CARD_LAYOUT_LIMITS
}

/** Whether a value can mark an element of an HTML source as an anchor. */
export function sourceMarker(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,80}$/.test(value)
}
