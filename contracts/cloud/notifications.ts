/**
 * The notifications of a person, the same on every device: what was read or cleared on one is so on all
 * of them. The cloud makes them as part of the change they tell of.
 */

import { type CloudController, cloudController } from './controller.ts'
import type { NotificationKind } from './notification-settings.ts'

export const NOTIFICATION_LIMITS = {
  /** Notifications in one answer. */
  list: 100,
  /** References in one mark. */
  mark: 200,
  /** Characters of the text around a mention. */
  excerpt: 160,
  /** Threads in one call about follows. */
  threads: 200,
  /** Characters of a push subscription's address, of each of its keys and of its device's label. */
  endpoint: 2048,
  key: 256,
  label: 80,
  /** Push subscriptions of one account; a new one evicts the oldest. */
  subscriptions: 20,
  agentMessage: 500,
  /** Notices of one agent in an hour. */
  agentHourly: 20,
} as const

/** Stable in its store, so that a device knows what it has already shown. */
export interface NotificationReference {
  storeId: string
  id: string
}

export interface AccountNotification extends NotificationReference {
  kind: NotificationKind
  createdAt: string
  readAt?: string | null
  author?: { name: string }
  /** The title of the item it is about. */
  title: string
  excerpt?: string
  resourceId: string
  commentId?: string
  agent?: { reason?: 'waiting' }
}

export interface NotificationMethods {
  /** The newest that are not cleared, and how many are unread. */
  list(): Promise<{ items: AccountNotification[]; unread: number }>
  /** `done` clears notifications, or brings them back when false. */
  mark(argument: { items: NotificationReference[]; read?: boolean; done?: boolean }): Promise<void>
  follow(argument: { storeId: string; threadId: string; following: boolean }): Promise<void>
  follows(argument: { storeId: string; threadIds: string[] }): Promise<{ unfollowed: string[] }>
  /** The key for Web Push, or null where the cloud sends none. */
  pushKey(): Promise<{ publicKey: string | null }>
  subscribePush(argument: {
    endpoint: string
    keys: { p256dh: string; auth: string }
    locale: string
    label?: string
  }): Promise<void>
  unsubscribePush(argument: { endpoint: string }): Promise<void>
}

export const NotificationsController: CloudController<NotificationMethods> =
  cloudController<NotificationMethods>('Notifications', 'notifications', {
    list: {},
    mark: {},
    follow: {},
    follows: {},
    pushKey: {},
    subscribePush: {},
    unsubscribePush: {},
  })
