/** What people are notified of, and where else than in the inbox they may hear of it. */

import { isOneOf } from '@zarvo/basics/values'
import { distinct } from '../daemon/content/family-checks.ts'

export const NOTIFICATION_KINDS = ['mention', 'reply', 'assignment', 'agent'] as const
export type NotificationKind = (typeof NOTIFICATION_KINDS)[number]

/** The installed phone app, an alert of the desktop system, or an e-mail. */
export type NotificationChannel = 'push' | 'alert' | 'email'

/** All are on for a new account, which keeps the list of those that it switched off. */
export const NOTIFICATION_SETTINGS = [
  'mention:push',
  'mention:alert',
  'mention:email',
  'reply:push',
  'reply:alert',
  'assignment:push',
  'assignment:alert',
  'agent:push',
  'agent:alert',
] as const satisfies `${NotificationKind}:${NotificationChannel}`[]
export type NotificationSetting = (typeof NOTIFICATION_SETTINGS)[number]

export function notificationOn(
  off: readonly NotificationSetting[] | undefined,
  kind: NotificationKind,
  channel: NotificationChannel,
): boolean {
  const setting = `${kind}:${channel}`
  return isOneOf(NOTIFICATION_SETTINGS, setting) && !off?.includes(setting)
}

export function isNotificationsOff(value: unknown): value is NotificationSetting[] {
  return (
    Array.isArray(value) &&
    distinct(value) &&
    value.every((setting) => isOneOf(NOTIFICATION_SETTINGS, setting))
  )
}
