/** The account's devices, as the cloud lists them. */

import type { Device } from '@zarvo/contracts/cloud/devices'
import type { SyncDevice } from '@zarvo/contracts/daemon/account'
import type { SignedRecord } from '@zarvo/contracts/relay'
import type { Cloud, Secrets } from '../account/index.ts'
import { within } from '../base/within.ts'

export interface AccountDevices {
  /** The list, or the last one when the cloud does not answer soon: a window waits for it to open. */
  list(deviceId: string): Promise<SyncDevice[]>
  /** The removal of its keys is signed by this computer, where that is in the keyring. */
  remove(deviceId: string, removal?: SignedRecord): Promise<void>
}

const PATIENCE = 3000

export function devicesAt(cloud: Cloud, secrets: () => Secrets | undefined): AccountDevices {
  let last: Device[] = []
  const read = async () => {
    last = await cloud.ask<Device[]>('/api/devices?_limit=200', { secrets: secrets() })
  }
  return {
    async list(ownId) {
      await within(
        PATIENCE,
        read().catch(() => undefined),
      )
      return last
        .filter(({ status }) => status === 'active')
        .map(({ id, name, platform }) => ({ id, name, platform, thisDevice: id === ownId }))
    },
    remove: (deviceId, removal) =>
      cloud.call('revokeDevice', secrets() ?? { session: '' }, { deviceId, removal }),
  }
}
