/** Icons that people choose for their own items: an emoji, or any icon of the set with a colour. */
import { inject, hasInjectionContext, type InjectionKey } from 'vue'
import type { ContentColor } from '../agent-look/index.ts'
import { sanitizePathData, svgDataAddress } from '../svg/index.ts'
import type { TablerGlyph } from './glyph.ts'

export interface IconChoice {
  /** An emoji, or the name of an icon of the outline set. */
  name: string
  color?: ContentColor
}

/**
 * The drawing of an icon by its name in the set: nothing while the data are still loading (asking
 * starts that), null when no such icon exists.
 */
export type TablerIconLookup = (name: string) => TablerGlyph | null | undefined

export const TABLER_ICONS_KEY: InjectionKey<TablerIconLookup> = Symbol('tabler-icons')

/** The lookup of the component tree, or nothing where none was provided. */
export function useTablerIcons(): TablerIconLookup | undefined {
  return hasInjectionContext() ? inject(TABLER_ICONS_KEY, undefined) : undefined
}

/** Names of the set are lowercase words; every other choice is an emoji. */
export function isEmojiIcon(name: string): boolean {
  return name !== '' && !/^[a-z0-9-]+$/.test(name)
}

/** "arrow-back-up" reads "arrow back up". */
export function iconNameLabel(name: string): string {
  return name.replaceAll('-', ' ')
}

const EMOJI_LIMIT = 16

export interface PickedIconGlyph {
  emoji?: string
  /** A black drawing as an SVG data address; whoever shows it applies the colour. */
  glyph?: string
  color?: ContentColor
}

/** A picked icon as plain data, for places that hold no components; nothing when it cannot be drawn. */
export function pickedIconGlyph(
  choice: IconChoice,
  lookup: TablerIconLookup | undefined,
): PickedIconGlyph | undefined {
  if (isEmojiIcon(choice.name)) {
    return choice.name.length <= EMOJI_LIMIT ? { emoji: choice.name } : undefined
  }
  const drawing = lookup?.(choice.name)
  if (!drawing) return undefined
  const paths = drawing.paths.map(
    ({ d, fill, stroke, opacity }) =>
      `<path d="${sanitizePathData(d)}"` +
      (fill ? ' fill="black"' : '') +
      (stroke ? ' stroke="none"' : '') +
      (opacity ? ` opacity="${opacity}"` : '') +
      '/>',
  )
  const style = drawing.filled
    ? 'fill="black"'
    : 'fill="none" stroke="black" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"'
  return {
    glyph: svgDataAddress(
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" ${style}>${paths.join('')}</svg>`,
    ),
    ...(choice.color && { color: choice.color }),
  }
}
