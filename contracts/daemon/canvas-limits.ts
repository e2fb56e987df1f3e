/** How large a canvas and what stands on it may be. Lengths are canvas units. */

/** How far a point may lie from the middle. */
export const MAX_CANVAS_COORDINATE = 100_000

/** The bounds of a card's box. */
export const CARD_LAYOUT_LIMITS = {
  minWidth: 240,
  maxWidth: 2000,
  minHeight: 240,
  maxHeight: 1600,
} as const

/** The text size of a Markdown card, in CSS pixels. */
export const MARKDOWN_FONT_SIZE = { default: 16, min: 8, max: 72, step: 2 } as const

/** How many points may bend one connection. */
export const MAX_ROUTING_POINTS = 16
