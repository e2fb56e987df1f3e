/** The icons that people choose for their items: one of the icon set, or one emoji. */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { CALENDAR_COLORS, type CalendarColor } from '../looks.ts'
import { commandTest, recordCheck } from './family-checks.ts'
import { contentId } from './identity.ts'

/** The kinds of item that carry an icon of their own; an agent shows its look instead. */
export const ICON_KINDS = ['work', 'folder', 'page'] as const

export interface ContentIcon {
  /** An icon name, which the set may lack, or one emoji. */
  name: string
  color?: CalendarColor
}

/** Null removes the item's icon. */
export interface IconCommand {
  type: 'set-icon'
  id: string
  icon: ContentIcon | null
}

let emoji: RegExp | undefined

export function isPickedIcon(value: unknown): value is string {
  if (typeof value !== 'string' || value.length > 40) return false
  if (/^[a-z0-9-]+$/.test(value)) return true
  // Costly to build, and written as text since older compilers refuse the flag in a literal.
  emoji ??= new RegExp('^\\p{RGI_Emoji}$', 'v')
  return emoji.test(value)
}

export function validateContentIcon(value: unknown): ContentIcon {
  if (!jsonObject(value) || !onlyKeys(value, ['name', 'color'])) {
    throw new Error('An icon is a name and an optional color.')
  }
  const { name, color } = value
  if (!isPickedIcon(name)) throw new Error('Choose an icon: a Tabler icon name or one emoji.')
  if (color === undefined) return { name }
  if (!isOneOf(CALENDAR_COLORS, color)) throw new Error('Choose an icon color.')
  return { name, color }
}

export const isIconCommand = commandTest(['set-icon'])

const UNSUPPORTED = 'Unsupported icon command.'
const record = recordCheck(UNSUPPORTED)

export function parseIconCommand(value: unknown): IconCommand {
  const { type, id, icon } = record(value, ['type', 'id', 'icon'], ['icon'])
  if (type !== 'set-icon') throw new Error(UNSUPPORTED)
  return { type, id: contentId(id), icon: icon === null ? null : validateContentIcon(icon) }
}
