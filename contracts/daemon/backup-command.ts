/** What pages ask of the backups of this device. */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'

export type BackupCommand =
  | { type: 'list' | 'problems' | 'back-up-now' }
  /** `store` names what is backed up, as in `content/personal`. */
  | { type: 'snapshots'; store: string }
  /** Replaces a store by a copy, after stopping the reviewed instance of the service. */
  | { type: 'restore'; snapshot: string; instanceId: string }

export function parseBackupCommand(value: unknown): BackupCommand {
  const command = jsonObject(value) ? value : {}
  const { type, store, snapshot, instanceId } = command
  const has = (...keys: string[]) => onlyKeys(command, ['type', ...keys])
  if ((type === 'list' || type === 'problems' || type === 'back-up-now') && has()) return { type }
  if (type === 'snapshots' && has('store')) {
    if (typeof store !== 'string' || store.length > 200 || !/^[a-z]+(\/[\w-]+){1,2}$/.test(store)) {
      throw new Error('Invalid backup store.')
    }
    return { type, store }
  }
  if (
    type === 'restore' &&
    has('snapshot', 'instanceId') &&
    typeof snapshot === 'string' &&
    snapshot.length >= 1 &&
    snapshot.length <= 4096 &&
    typeof instanceId === 'string' &&
    instanceId !== ''
  ) {
    return { type, snapshot, instanceId }
  }
  throw new Error('Invalid backup command.')
}
