/** A person's cloud account, and the choices that follow them to every device. */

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
import { distinctIds, type FolderPin, folderPins } from './preference-lists.ts'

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
