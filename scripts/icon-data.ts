// Writes the icon and emoji data of the component kit from the published sets, in the line forms
// that the kit reads: `node scripts/run.mjs scripts/icon-data.ts`. Fails when the installed icon set
// lacks an icon that the interface names.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { FILLED_ICONS, OUTLINE_ICONS, PICKED_ICON_FALLBACKS } from '../ui/icons/names.ts'

type IconNode = [element: string, attributes: Record<string, string>]
type IconSet = Record<string, IconNode[]>

const output = resolve('ui/icons/generated')
mkdirSync(output, { recursive: true })

const outline = readJson<IconSet>('node_modules/@tabler/icons/tabler-nodes-outline.json')
const filled = readJson<IconSet>('node_modules/@tabler/icons/tabler-nodes-filled.json')
const details = readJson<Record<string, { tags?: (string | number)[] }>>(
  'node_modules/@tabler/icons/icons.json',
)

writeText('tabler-paths', 'tablerPaths', iconLines(outline, sorted(Object.keys(outline))))
writeText('tabler-filled', 'tablerFilled', iconLines(filled, sorted(Object.keys(filled))))
// Only icons with a filled form can be searched for.
writeText(
  'tabler-tags',
  'tablerTags',
  sorted(Object.keys(filled)).map((name) => {
    const tags = (details[name]?.tags ?? []).flatMap((tag) => String(tag).split(/[\s|]+/))
    return `${name}|${[...new Set(tags.filter(Boolean))].join(' ')}`
  }),
)

// The icons of the first screen, apart from the whole sets that load later.
const pickedFilled = PICKED_ICON_FALLBACKS.filter((name) => name !== 'users')
writeText('named-outline', 'namedOutline', iconLines(outline, Object.values(OUTLINE_ICONS)))
writeText(
  'named-filled',
  'namedFilled',
  iconLines(filled, [...Object.values(FILLED_ICONS), ...pickedFilled]),
)

const logos = readdirSync('ui/icons/logos').filter((file) => file.endsWith('.svg'))
writeText(
  'logos',
  'logoArtwork',
  logos.map((file) => {
    const svg = readFileSync(`ui/icons/logos/${file}`, 'utf8').trim()
    return `${basename(file, '.svg')}|${svg}`
  }),
)

writeEmoji()

function iconLines(set: IconSet, names: string[]): string[] {
  return [...new Set(names)].map((name) => {
    const nodes = set[name]
    if (!nodes) throw new Error(`The installed icon set has no icon "${name}".`)
    const paths = nodes.map(([element, attributes]) => {
      if (element !== 'path') throw new Error(`"${name}" is drawn with <${element}>.`)
      return set === filled ? attributes['d'] : marker(attributes) + attributes['d']
    })
    return [name, ...paths].join('|')
  })
}

/** The first character of an outline path says how it differs from a plain stroke. */
function marker({ fill, stroke, opacity }: Record<string, string>): string {
  if (fill) return stroke === 'none' ? '!' : '*'
  return opacity ? '~' : ''
}

interface Emoji {
  emoji: string
  group?: number
  label: string
  order?: number
  tags?: string[]
  hexcode: string
}

/** Emoji by category, in the order of the standard, with English and Portuguese search words. */
function writeEmoji() {
  const { groups } = readJson<{ groups: Record<string, string> }>(
    'node_modules/emojibase-data/meta/groups.json',
  )
  const emoji = readJson<Emoji[]>('node_modules/emojibase-data/en/data.json')
  const portuguese = new Map(
    readJson<Emoji[]>('node_modules/emojibase-data/pt/data.json').map((entry) => [
      entry.hexcode,
      entry,
    ]),
  )
  const categories = Object.entries(groups)
    .filter(([, id]) => id !== 'component')
    .map(([group, id]) => ({
      id,
      label: id,
      emoji: emoji
        .filter((entry) => entry.group === Number(group))
        .toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
        .map((entry) => {
          const translated = portuguese.get(entry.hexcode)
          const words = [
            ...(entry.tags ?? []),
            ...(translated ? [translated.label, ...(translated.tags ?? [])] : []),
          ]
          return [entry.emoji, entry.label, [...new Set(words)].join(' ')]
        }),
    }))
  writeFileSync(
    `${output}/emoji.ts`,
    '// Written by scripts/icon-data.ts.\n' +
      'export const emojiData: { id: string; label: string; emoji: [emoji: string, name: string, keywords?: string][] }[] =\n' +
      `${JSON.stringify(categories)}\n`,
  )
}

function writeText(file: string, name: string, lines: string[]) {
  const text = lines.join('\n')
  writeFileSync(
    `${output}/${file}.ts`,
    `// Written by scripts/icon-data.ts.\nexport const ${name} = ${JSON.stringify(text)}\n`,
  )
}

function readJson<Value>(path: string): Value {
  return JSON.parse(readFileSync(path, 'utf8')) as Value
}

function sorted(names: string[]): string[] {
  return names.toSorted()
}
