/** Icon drawings as data: the paths of one icon on the set's 24 by 24 grid. */

export interface IconPath {
  d: string
  fill?: string
  stroke?: string
  opacity?: string
}

export interface TablerGlyph {
  /** Drawn filled with the current colour; otherwise as strokes. */
  filled: boolean
  paths: IconPath[]
}

/**
 * Reads one path of the outline data. Its first character may mark it: `*` is filled too, `!` is
 * filled and has no stroke, `~` is drawn at half opacity.
 */
export function iconPathEntry(entry: string): IconPath {
  const d = entry.slice(1)
  switch (entry[0]) {
    case '*':
      return { d, fill: 'currentColor' }
    case '!':
      return { d, fill: 'currentColor', stroke: 'none' }
    case '~':
      return { d, opacity: '.5' }
    default:
      return { d: entry }
  }
}

/** Reads icon data: a line for each icon, its name and its paths separated by bars. */
export function parseIconLines(text: string): Map<string, string[]> {
  return new Map(
    text.split('\n').map((line) => {
      const [name = '', ...paths] = line.split('|')
      return [name, paths]
    }),
  )
}

export function filledGlyph(paths: readonly string[]): TablerGlyph {
  return { filled: true, paths: paths.map((d) => ({ d })) }
}

export function outlineGlyph(paths: readonly string[]): TablerGlyph {
  return { filled: false, paths: paths.map(iconPathEntry) }
}
