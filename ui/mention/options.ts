/** Suggestions for a mention, made from a Desk's content and from people. */
import type { ContentColor } from '../agent-look/index.ts'
import { svgDataAddress } from '../svg/index.ts'

export interface MentionOption {
  /** Unique within a list. */
  id: string
  /** What the list shows and the mention reads. */
  label: string
  /** The mention's target; empty while it is not a link yet. */
  href: string
  kind?: string
  /** The heading that the suggestion stands under. */
  group?: string
  /** Text that ranking matches and nobody sees, such as a path. */
  keywords?: string
  /** A muted second text. */
  detail?: string
  /** The picture: the first of these that is present. */
  pickedIcon?: string
  pickedColor?: ContentColor
  image?: { src: string; monochrome?: boolean }
  icon?: string
  /** Found by a search elsewhere, which has ranked it already. */
  found?: boolean
  disabled?: boolean
  /** What Tab turns the query into, for a suggestion that opens further. */
  completion?: string
}

/** What a content service says of an item that can be mentioned. */
export interface MentionEntry {
  id: string
  kind: string
  title: string
  group: string
  /** The item's place, separated by slashes. */
  path?: string
  detail?: string
  iconName?: string
  iconColor?: ContentColor
  image?: string
  /** The icon of a plugin's record. */
  icon?: { path: string }
  found?: boolean
}

export interface MentionPerson {
  accountId: string
  name: string
  email?: string
  /** Whether the person can read what the mention is written in. */
  reaches: boolean
}

export interface MentionPeopleTexts {
  people: string
  others: string
  cannotSee: string
}

/** Icon names by content kind. */
export const MENTION_KIND_ICONS: Readonly<Record<string, string>> = {
  overview: 'file-text',
  work: 'file-text',
  page: 'file-text',
  folder: 'folder',
  file: 'file',
  'web-link': 'world',
  task: 'circle-check',
}

export function mentionResourceOptions(entries: readonly MentionEntry[]): MentionOption[] {
  return entries.map((entry) => {
    const path = entry.path ?? entry.title
    const detail = entry.detail ?? mentionPathFolder(path)
    return {
      id: `resource:${entry.id}`,
      label: entry.title,
      href: `zarvo:${entry.id}`,
      kind: mentionKind(entry.kind),
      group: entry.group,
      keywords: path,
      ...entryPicture(entry),
      ...(detail && { detail }),
      ...(entry.found && { found: true }),
    }
  })
}

/** Those who can read the content come first; the others follow with a word about it. */
export function mentionPeopleOptions(
  people: readonly MentionPerson[],
  texts: MentionPeopleTexts,
): MentionOption[] {
  const reached = people.filter(({ reaches }) => reaches)
  const others = people.filter(({ reaches }) => !reaches)
  return [...reached, ...others].map(({ accountId, name, email, reaches }) => ({
    id: `person:${accountId}`,
    label: name.trim() || email || accountId,
    href: `zarvo:${accountId}`,
    kind: 'person',
    icon: 'user',
    ...(email && { keywords: email }),
    ...(reaches ? { group: texts.people } : { group: texts.others, detail: texts.cannotSee }),
  }))
}

const PERSON_LINK = /^zarvo:(account__[0-9a-hjkmnp-tv-z]{26})$/

/** The account that a person's mention names, or nothing for any other link. */
export function accountMentionId(href: string | null | undefined): string | undefined {
  return PERSON_LINK.exec(href ?? '')?.[1]
}

/** "Plans/Q3" of "Plans/Q3/Budget". */
export function mentionPathFolder(path: string): string | undefined {
  const end = path.lastIndexOf('/')
  return end < 0 ? undefined : path.slice(0, end)
}

/** A plugin's icon as an image of one colour. Nothing but path syntax reaches the markup. */
export function pluginPathImage(path: string): { src: string; monochrome: true } {
  const d = path.replaceAll(/[^MLHVCSQTAZmlhvcsqtazEe0-9.,+\-\s]/g, '')
  return {
    src: svgDataAddress(
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="black" ' +
        `stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><path d="${d}"/></svg>`,
    ),
    monochrome: true,
  }
}

function mentionKind(kind: string): string {
  if (kind.startsWith('plugin:')) return 'record'
  return kind === 'work' ? 'overview' : kind
}

function entryPicture(
  entry: MentionEntry,
): Pick<MentionOption, 'pickedIcon' | 'pickedColor' | 'image' | 'icon'> {
  if (entry.iconName) {
    return {
      pickedIcon: entry.iconName,
      ...(entry.iconColor && { pickedColor: entry.iconColor }),
    }
  }
  if (entry.image) return { image: { src: entry.image } }
  if (Object.hasOwn(MENTION_KIND_ICONS, entry.kind)) return { icon: MENTION_KIND_ICONS[entry.kind] }
  return entry.icon ? { image: pluginPathImage(entry.icon.path) } : { icon: 'file' }
}
