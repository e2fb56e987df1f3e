// Writes the icon and emoji data of the component kit, and the icons of files, from the published
// sets, in the line forms that their readers take: `node scripts/run.mjs scripts/icon-data.ts`. Fails
// when an installed set lacks an icon that the interface names, or is not made as its reader expects.
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename } from 'node:path'
import { FILLED_ICONS, OUTLINE_ICONS, PICKED_ICON_FALLBACKS } from '../ui/icons/names.ts'

type IconNode = [element: string, attributes: Record<string, string>]
type IconSet = Record<string, IconNode[]>

const output = 'ui/icons/generated'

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
writeFileIcons()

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

type FileIconNames = Record<
  'fileNames' | 'fileExtensions' | 'folderNames' | 'folderNamesExpanded',
  Record<string, string>
>

/**
 * Which names each file icon stands for, and the drawings: as files for the interface, and together
 * for those who need them as data. What an icon is called says which one an open folder has and which
 * one a light window shows, so one table of names serves for all of them.
 */
function writeFileIcons() {
  const folder = 'client/modules/ui-kit/file-icons/generated'
  const pictures = 'client/applications/renderer/public/file-icons'
  const { iconDefinitions, light, ...names } = readJson<
    FileIconNames & { light: FileIconNames; iconDefinitions: Record<string, { iconPath: string }> }
  >('node_modules/material-icon-theme/dist/material-icons.json')
  const hasLightVariant = (icon: string) => `${icon}_light` in iconDefinitions

  for (const table of ['fileNames', 'fileExtensions', 'folderNames'] as const) {
    const icons = new Map<string, Set<string>>()
    for (const [name, icon] of Object.entries(names[table])) {
      const isExpected =
        (light[table][name] ?? icon) === (hasLightVariant(icon) ? `${icon}_light` : icon) &&
        (table !== 'folderNames' || names.folderNamesExpanded[name] === `${icon}-open`)
      if (!isExpected) throw new Error(`The variants of the file icon "${icon}" have other names.`)
      icons.set(icon, (icons.get(icon) ?? new Set()).add(name.toLowerCase()))
    }
    const lines = [...icons].map(([icon, those]) => [icon, ...those].join('|'))
    writeText(table.replace('N', '-n').replace('E', '-e'), table, lines, folder)
  }
  const icons = Object.keys(iconDefinitions)
  writeText('light-variants', 'lightVariants', icons.filter(hasLightVariant), folder)

  rmSync(pictures, { recursive: true, force: true })
  mkdirSync(pictures, { recursive: true })
  const drawings = Object.entries(iconDefinitions).map(([icon, { iconPath }]) => {
    const file = `node_modules/material-icon-theme/icons/${basename(iconPath)}`
    const svg = readFileSync(file, 'utf8').trim()
    writeFileSync(`${pictures}/${icon}.svg`, svg)
    return `${icon}|${svg}`
  })
  writeText('drawings', 'drawings', drawings, folder)
}

function writeText(file: string, name: string, lines: string[], folder = output) {
  const text = lines.join('\n')
  mkdirSync(folder, { recursive: true })
  writeFileSync(
    `${folder}/${file}.ts`,
    `// Written by scripts/icon-data.ts.\nexport const ${name} = ${JSON.stringify(text)}\n`,
  )
}

function readJson<Value>(path: string): Value {
  return JSON.parse(readFileSync(path, 'utf8')) as Value
}

function sorted(names: string[]): string[] {
  return names.toSorted()
}
