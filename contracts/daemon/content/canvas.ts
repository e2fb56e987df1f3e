/**
 * What a canvas holds: cards that each show another item in a box on an unbounded plane, and the
 * connections drawn between them. The checks look at form and bounds alone; whether a connection's
 * cards exist is for the store to say. A page's file upload and event reference live here too,
 * since the same operations carry them.
 */

import type { MarkdownTarget, MermaidNodePosition, MermaidNodeTarget } from '../mermaid.ts'
import type { ContentReference } from './identity.ts'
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
