/**
 * Drawings of any icon of the set by name. The data come in two parts: the filled forms, fetched when
 * the first icon or picker needs them, and the much larger outlines, fetched only for a name that has
 * no filled form.
 */
import { shallowRef } from 'vue'
import {
  filledGlyph,
  outlineGlyph,
  parseIconLines,
  type TablerGlyph,
  type TablerIconLookup,
} from '../icons/index.ts'
import { loadOnce } from './load-once.ts'

type IconPaths = ReadonlyMap<string, string[]>

export interface FilledIcons {
  /** In the order that pickers list them. */
  names: string[]
  paths: IconPaths
}

export const loadTablerFilled = loadOnce(async (): Promise<FilledIcons> => {
  const { tablerFilled } = await import('../icons/generated/tabler-filled.ts')
  const paths = parseIconLines(tablerFilled)
  return { names: [...paths.keys()], paths }
})

export const loadTablerPaths = loadOnce(async (): Promise<IconPaths> => {
  const { tablerPaths } = await import('../icons/generated/tabler-paths.ts')
  return parseIconLines(tablerPaths)
})

const filled = shallowRef<FilledIcons>()
const outlines = shallowRef<IconPaths>()
const glyphs = new Map<string, TablerGlyph>()

/**
 * The drawing of one icon, for use inside computed values and templates: it answers nothing until the
 * data it needs are here, and whoever asked is drawn again when they arrive.
 */
export const tablerIcon: TablerIconLookup = (name) => {
  if (!filled.value) {
    hold(loadTablerFilled, filled)
    return undefined
  }
  const known = glyphs.get(name)
  if (known) return known

  const filledPaths = filled.value.paths.get(name)
  if (filledPaths) return remember(name, filledGlyph(filledPaths))
  if (!outlines.value) {
    hold(loadTablerPaths, outlines)
    return undefined
  }
  const paths = outlines.value.get(name)
  return paths ? remember(name, outlineGlyph(paths)) : null
}

/** The drawings of several icons as plain data, null for a name that the set does not hold. */
export async function tablerIcons(
  names: readonly string[],
): Promise<Record<string, TablerGlyph | null>> {
  const { paths } = await loadTablerFilled()
  const outlinePaths = names.every((name) => paths.has(name)) ? undefined : await loadTablerPaths()
  const drawing = (name: string) => {
    const filledPaths = paths.get(name)
    if (filledPaths) return filledGlyph(filledPaths)
    const outline = outlinePaths?.get(name)
    return outline ? outlineGlyph(outline) : null
  }
  return Object.fromEntries(names.map((name) => [name, drawing(name)]))
}

/** Keeps what a load brings. A failure leaves the holder empty, so the next lookup tries again. */
function hold<Data>(load: () => Promise<Data>, holder: { value: Data | undefined }): void {
  load().then(
    (data) => {
      holder.value = data
    },
    () => undefined,
  )
}

function remember(name: string, glyph: TablerGlyph): TablerGlyph {
  glyphs.set(name, glyph)
  return glyph
}
