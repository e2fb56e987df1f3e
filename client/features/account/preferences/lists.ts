/** The lists that follow the person, and how the order of activities is completed and changed. */
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { type FolderPin, isFolderPin } from '@zarvo/contracts/cloud/preference-lists'
import {
  isNotificationsOff,
  NOTIFICATION_SETTINGS,
  type NotificationSetting,
} from '@zarvo/contracts/cloud/notification-settings'

export interface PreferenceLists {
  /** Empty until the person first changes the order. */
  activityOrder: string[]
  /** Off the bar; they stay enabled and keep their place. */
  hiddenActivities: string[]
  folderPins: FolderPin[]
  notificationsOff: NotificationSetting[]
}

const MOST_ACTIVITIES = 100
const MOST_PINS = 200

/** The bar's order before the person changes it, the same on every device. */
export const DEFAULT_ACTIVITY_ORDER = [
  'home',
  'plugin:zarvo.inbox:inbox',
  'plugin:zarvo.search:search',
  'desks',
  'plugin:zarvo.calendar:calendar',
  'plugin:zarvo.meetings:meetings',
  'plugin:zarvo.tasks:inbox',
  'plugin:zarvo.agent:agent',
  'terminals',
  'plugin:zarvo.bases:bases',
]

/** Takes what is valid from lists of any origin; what is missing is empty. */
export function cleanLists(
  lists: Partial<Record<keyof PreferenceLists, unknown>>,
): PreferenceLists {
  return {
    activityOrder: validActivities(lists.activityOrder),
    hiddenActivities: validActivities(lists.hiddenActivities),
    folderPins: validPins(lists.folderPins),
    notificationsOff: validOff(lists.notificationsOff),
  }
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

function validActivities(value: unknown): string[] {
  const ids = listOf(value).filter((id) => hasUnits(id, 1, 200))
  return [...new Set(ids)].slice(0, MOST_ACTIVITIES)
}

function validPins(value: unknown): FolderPin[] {
  const pins = new Map<string, FolderPin>()
  for (const pin of listOf(value).filter(isFolderPin)) {
    const { environmentId, path } = pin
    const key = `${environmentId}\0${path}`
    if (!pins.has(key)) pins.set(key, { environmentId, path })
  }
  return [...pins.values()].slice(0, MOST_PINS)
}

function validOff(value: unknown): NotificationSetting[] {
  const known = listOf(value).filter((setting) => isOneOf(NOTIFICATION_SETTINGS, setting))
  const settings = [...new Set(known)]
  return isNotificationsOff(settings) ? settings : []
}

/** The saved order with every default activity: a missing one follows its nearest neighbour before. */
export function completeOrder(saved: readonly string[]): string[] {
  const order = [...saved]
  for (const [place, id] of DEFAULT_ACTIVITY_ORDER.entries()) {
    if (order.includes(id)) continue
    const before = DEFAULT_ACTIVITY_ORDER.slice(0, place).findLast((earlier) =>
      order.includes(earlier),
    )
    order.splice(before === undefined ? order.length : order.indexOf(before) + 1, 0, id)
  }
  return order
}

/**
 * Puts the activities that a device shows into their new order. They share the places that they had
 * together, so that those of other devices stay where they were.
 */
export function reorder(saved: readonly string[], shown: readonly string[]): string[] {
  const order = [...new Set([...completeOrder(saved), ...shown])]
  const next = shown.values()
  return validActivities(order.map((id) => (shown.includes(id) ? (next.next().value ?? id) : id)))
}
