import type { CalendarColor } from './calendar.ts'

/** The icon that a person chose for an item: an icon name or one emoji, perhaps tinted. */
export interface ContentIcon {
  name: string
  color?: CalendarColor
}

/** Null removes the item's icon. */
export interface IconCommand {
  type: 'set-icon'
  id: string
  icon: ContentIcon | null
}
