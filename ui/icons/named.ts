/** The drawings of the icons that the interface names: a small part of the set, there at once. */
import { namedFilled } from './generated/named-filled.ts'
import { namedOutline } from './generated/named-outline.ts'
import { filledGlyph, outlineGlyph, parseIconLines, type TablerGlyph } from './glyph.ts'
import { FILLED_ICONS, OUTLINE_ICONS } from './names.ts'

const filled = glyphs(namedFilled, filledGlyph)
const outline = glyphs(namedOutline, outlineGlyph)

/** The drawing behind one of the interface's icon words; an unknown word gets the components icon. */
export function namedIcon(name: string): TablerGlyph {
  const glyph =
    filled.get(FILLED_ICONS[name] ?? '') ??
    outline.get(OUTLINE_ICONS[name] ?? '') ??
    outline.get('components')
  if (!glyph) throw new Error('The icon data are incomplete. Write them again.')
  return glyph
}

/** The filled drawing of an icon that people pick often, by its name in the set. */
export function pickedFallback(name: string): TablerGlyph | undefined {
  return filled.get(name)
}

function glyphs(text: string, read: (paths: string[]) => TablerGlyph): Map<string, TablerGlyph> {
  return new Map([...parseIconLines(text)].map(([name, paths]) => [name, read(paths)]))
}
