/** The installations that take part in an account's sync, and the stores that they sync. */

import { Allow, type EntityFilter, type LifecycleEvent } from 'remult'
import { type CloudController, cloudController, installed } from './controller.ts'
import {
  callerId,
  choice,
  cloudEntity,
  type CloudEntity,
  type CloudRow,
  createdAt,
  fixed,
  IdField,
  moment,
  neverServed,
  optionalText,
  text,
} from './entity.ts'
import type { SignedRecord } from '../relay/index.ts'

export const devicePlatforms = ['linux', 'macos', 'windows', 'android', 'ios'] as const
export type DevicePlatform = (typeof devicePlatforms)[number]

/**
 * A device is parked when its person signs out: its credential stops working, but its paired keys stay
 * for the next sign-in. Once revoked it is removed from the account.
 */
export const deviceStatuses = ['active', 'signed-out', 'revoked'] as const

const device = {
  id: IdField('device'),
  accountId: text({
    ...fixed,
    saving: (_, field, { isNew }) => {
      if (isNew) field.value = callerId() || field.value
    },
  }),
  /** What the person calls it. */
  name: text({ required: true, maxLength: 120 }),
  platform: choice(devicePlatforms, 'linux', fixed),
  status: choice(deviceStatuses, 'active', fixed),
  /** SHA-256 of the credential with which it syncs. */
  credentialHash: text(neverServed),
  revokedAt: moment(fixed),
  createdAt: createdAt(),
}
export type Device = CloudRow<typeof device>

/** Every save of a device first asks the cloud, which may refuse it. */
export interface DeviceDomain {
  saving(device: Device, event: LifecycleEvent<Device>): void | Promise<void>
}

export const Device: CloudEntity<Device> & { domain?: DeviceDomain } = cloudEntity(
  'devices',
  device,
  {
    apiPrefilter: () => ({ accountId: callerId() }),
    allowApiUpdate: Allow.authenticated,
    saving: (row, event) => installed(Device.domain, 'Device').saving(row, event),
  },
)

/** An account owns its personal store and its vault, and each workspace owns one store. */
export const syncStoreKinds = ['personal', 'vault', 'workspace'] as const

const syncStore = {
  id: text({ ...fixed, defaultValue: () => crypto.randomUUID() }),
  /** The owner; for a workspace's store, who created the workspace. */
  accountId: text(fixed),
  workspaceId: optionalText(fixed),
  kind: choice(syncStoreKinds, 'personal', fixed),
  /** The device that made the store; empty for the store of a workspace. */
  createdBy: text(fixed),
  createdAt: createdAt(),
}
export type SyncStore = CloudRow<typeof syncStore>

export const SyncStore: CloudEntity<SyncStore> = cloudEntity('sync_stores', syncStore, {
  apiPrefilter: () => installed(SyncController.domain, 'Sync').visibleStores(),
})

export interface SyncMethods {
  /** Registers the calling installation. No later answer repeats its credential. */
  registerDevice(argument: {
    name: string
    platform: DevicePlatform
  }): Promise<{ deviceId: string; credential: string }>
  /**
   * The device's keys leave the keyring with it. A removal that a trusted key has signed keeps those
   * that they let in.
   */
  revokeDevice(argument: { deviceId: string; removal?: SignedRecord }): Promise<void>
  /** Parks the calling device, known by its credential. */
  signOutDevice(): Promise<void>
  /** Takes a device back, proven by the credential that it kept, and gives it a new one. */
  resumeDevice(argument: { credential: string }): Promise<{ deviceId: string; credential: string }>
  /** Makes the account's personal store, or answers the one that it has. */
  ensurePersonalStore(): Promise<{ storeId: string }>
}

export interface SyncDomain extends SyncMethods {
  /** Which stores the caller may see. */
  visibleStores(): EntityFilter<SyncStore> | Promise<EntityFilter<SyncStore>>
}

export const SyncController: CloudController<SyncMethods, SyncDomain> = cloudController<
  SyncMethods,
  SyncDomain
>('Sync', 'sync', {
  registerDevice: {},
  revokeDevice: {},
  signOutDevice: {},
  resumeDevice: {},
  ensurePersonalStore: {},
})
