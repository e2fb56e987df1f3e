/** A person's cloud account, and the choices that follow them to every device. */

import { fieldsOf, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { distinct } from '../daemon/content/family-checks.ts'
import {
  callerId,
  cloudEntity,
  type CloudRow,
  createdAt,
  IdField,
  IdRefField,
  json,
  neverServed,
  text,
  updatedAt,
  valid,
} from './entity.ts'
import { isNotificationsOff, type NotificationSetting } from './notification-settings.ts'

/** Content names people by the id of their account; each caller sees its own only. */
export const Account = cloudEntity(
  'accounts',
  {
    id: IdField('account'),
    /** The sign-in identity that the account belongs to. */
    identitySubject: text(neverServed),
    createdAt: createdAt(),
  },
  { apiPrefilter: () => ({ id: callerId() }) },
)
export type Account = InstanceType<typeof Account>

/** A folder that the person pinned on one of their servers. */
export interface FolderPin {
  environmentId: string
  path: string
}

const preferences = {
  accountId: IdRefField('account'),
  /** The person's order of the activity bar's top items. */
  activityOrder: json<string[]>(() => [], valid(distinctIds, 'Invalid activity order')),
  /** Activities off the bar; they stay enabled and keep their place in the order. */
  hiddenActivities: json<string[]>(() => [], valid(distinctIds, 'Invalid hidden activities')),
  hiddenDeskSections: json<string[]>(() => [], valid(distinctIds, 'Invalid hidden Desk sections')),
  folderPins: json<FolderPin[]>(() => [], valid(folderPins, 'Invalid pinned folders')),
  notificationsOff: json<NotificationSetting[]>(
    () => [],
    valid(isNotificationsOff, 'Invalid notification settings'),
  ),
  updatedAt: updatedAt(),
}
export type AccountPreferences = CloudRow<typeof preferences>

/** One row for each account, which that account alone writes. */
export const AccountPreferences = cloudEntity('account_preferences', preferences, {
  id: 'accountId',
  apiPrefilter: () => ({ accountId: callerId() }),
  allowApiInsert: own,
  allowApiUpdate: own,
})

function own(row?: AccountPreferences): boolean {
  return row !== undefined && row.accountId !== '' && row.accountId === callerId()
}

export function distinctIds(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length <= 100 &&
    distinct(value) &&
    value.every((id) => hasUnits(id, 1, 200))
  )
}

export function isFolderPin(value: unknown): value is FolderPin {
  const pin = fieldsOf(value)
  const { environmentId, path } = pin
  return (
    onlyKeys(pin, ['environmentId', 'path']) &&
    hasUnits(environmentId, 1, 200) &&
    hasUnits(path, 1, 4096) &&
    !path.includes('\0')
  )
}

/** In the order in which they were pinned. */
export function folderPins(value: unknown): value is FolderPin[] {
  return (
    Array.isArray(value) &&
    value.length <= 200 &&
    value.every(isFolderPin) &&
    distinct(value.map(({ environmentId, path }) => `${environmentId}\0${path}`))
  )
}
