/** What a menu is made of, and how its list is filtered and grouped before it is drawn. */
import type { ContentColor } from '../agent-look/index.ts'

export interface EditorMenuSeparator {
  type: 'separator'
  id: string
  group?: undefined
}

export interface EditorMenuAction {
  id: string
  label: string
  icon: string
  /** Present for an action that switches something on and off. */
  pressed?: boolean
}

export interface EditorMenuEntry {
  type?: undefined
  id: string
  label: string
  /** The accessible name, when it must differ from the label. */
  ariaLabel?: string
  /** Words that the search matches beside the label. */
  keywords?: string
  /** The heading that this item stands under, together with its neighbours of the same group. */
  group?: string
  /** Present for an item that can be checked. */
  checked?: boolean
  /** Draws a checkable item as a switch; choosing it leaves the menu open. */
  toggle?: boolean
  disabled?: boolean
  destructive?: boolean
  /** The leading picture: the first of these that is present. */
  avatar?: { name: string; src?: string | null }
  picked?: { icon: string; color?: ContentColor | null }
  icon?: string
  image?: { src: string; monochrome?: boolean }
  iconPath?: string
  /** A muted note after the label. */
  suffix?: string
  timestamp?: string | number
  /** What the timestamp is of. */
  timestampLabel?: string
  /** A key hint at the end of the row. */
  shortcut?: string
  /** A button at the end of the row that does something else than choose the item. */
  action?: EditorMenuAction
  /** Further choices for this item, behind a "more" button and a right-click. */
  menu?: { label: string; items: EditorMenuItem[] }
}

export type EditorMenuItem = EditorMenuEntry | EditorMenuSeparator

export function isEntry(item: EditorMenuItem): item is EditorMenuEntry {
  return item.type === undefined
}

/** Whether choosing an item flips a switch in place. */
export function isSwitch(item: EditorMenuEntry): boolean {
  return Boolean(item.toggle) && item.checked !== undefined
}

/** The items that hold every word of the search, in any order. Separators go while one searches. */
export function filterItems(items: readonly EditorMenuItem[], search: string): EditorMenuItem[] {
  const words = search.trim().toLowerCase().split(/\s+/).filter(Boolean)
  if (words.length === 0) return [...items]
  return items.filter((item) => {
    if (!isEntry(item)) return false
    const text = `${item.label} ${item.keywords ?? ''}`.toLowerCase()
    return words.every((word) => text.includes(word))
  })
}

export interface ItemGroup<Item> {
  heading?: string
  items: [Item, ...Item[]]
}

/** Runs of neighbours of the same group: a heading is shown again after an item of another one. */
export function groupItems<Item extends { group?: string }>(
  items: readonly Item[],
): ItemGroup<Item>[] {
  const groups: ItemGroup<Item>[] = []
  for (const item of items) {
    const last = groups.at(-1)
    if (last && last.heading === item.group) last.items.push(item)
    else groups.push({ heading: item.group, items: [item] })
  }
  return groups
}
