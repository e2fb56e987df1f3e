/** Lists that the menu groups show. */
import type { EditorMenuItem } from '../../menu/index.ts'

/**
 * Both menus in `items` hold this same array, so a change to it shows in each.
 */
export const actions: EditorMenuItem[] = [
  { id: 'open', label: 'Open', icon: 'external-link', shortcut: '↵' },
  { id: 'rename', label: 'Rename', icon: 'rename', shortcut: 'F2' },
  { id: 'copy', label: 'Copy link', icon: 'link', shortcut: '⌘C' },
  { id: 'share', label: 'Share', icon: 'users', disabled: true },
  { type: 'separator', id: 'before-trash' },
  { id: 'trash', label: 'Move to trash', icon: 'trash', destructive: true },
]

/**
 * One of the two sort entries is checked and neither is a toggle, while each view entry is a
 * toggle with a state of its own.
 */
export const checks: EditorMenuItem[] = [
  { id: 'name', label: 'Name', group: 'Sort by', checked: true },
  { id: 'date', label: 'Date changed', group: 'Sort by', checked: false },
  { id: 'archived', label: 'Show archived', group: 'View', checked: false, toggle: true },
  { id: 'compact', label: 'Compact rows', group: 'View', checked: true, toggle: true },
]

/**
 * The plan's time is reckoned once, when the module loads: 300,000 milliseconds, or five minutes,
 * earlier.
 */
export const items: EditorMenuItem[] = [
  {
    id: 'plan',
    label: 'Plan for the spring release',
    picked: { icon: 'flag', color: 'teal' },
    timestamp: Date.now() - 5 * 60_000,
    action: { id: 'pin', label: 'Pin', icon: 'pin', pressed: true },
    menu: { label: 'Plan', items: actions },
  },
  {
    id: 'ana',
    label: 'Ana Souza',
    avatar: { name: 'Ana Souza' },
    suffix: 'ana@example.com',
    menu: { label: 'Ana Souza', items: actions },
  },
  { id: 'agent', label: 'Claude Code', icon: 'claude-code', suffix: 'this computer' },
]

/**
 * Ids count from 0 and labels from 1, so `place-0` reads "Place 1" and has the even keywords. Each
 * set of keywords falls to 170 places.
 */
export const cities: EditorMenuItem[] = Array.from({ length: 340 }, (_, index) => ({
  id: `place-${index}`,
  label: `Place ${index + 1}`,
  keywords: index % 2 ? 'odd island' : 'even harbour',
  icon: 'map-pin',
}))
