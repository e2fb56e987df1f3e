/** The devices of an account, and the store that every account has. */

import { digestOf } from '@zarvo/basics/node/digest'
import { Device, type DeviceDomain, type SyncDomain } from '@zarvo/contracts/cloud/devices'
import { repo } from 'remult'
import { useOnDevice } from '../accounts/sessions.ts'
import { CallRefusal } from '../base/refusal.ts'
import { newSecret } from '../base/secrets.ts'
import { Keyring, recordIn, tellEnvironments } from '../environments/index.ts'
import { currentCall } from './call.ts'

export const deviceLogic: DeviceDomain = {
  /** People name their devices; everything else about one follows from the methods below. */
  saving(_, { isNew, fields }) {
    // Applies to changes through the records alone. The methods below write status and credentials
    // by SQL, which does not pass through here.
    const changed = fields.toArray().filter((field) => field.valueChanged())
    if (!isNew && changed.some(({ metadata }) => metadata.key !== 'name')) {
      throw new CallRefusal('Only the name of a device can be changed.')
    }
  },
}

export const syncLogic: SyncDomain = {
  // Worked out anew for each call, as the caller differs.
  visibleStores: () => ({ accountId: currentCall().caller.accountId }),

  async registerDevice({ name, platform }) {
    const { caller, cloud } = currentCall()
    const credential = newSecret()
    const credentialHash = digestOf(credential)
    const { accountId } = caller
    // Goes through the repository and not SQL, so that the entity's own checks run. An empty name
    // is refused here, before the session is tied to the device.
    const { id } = await repo(Device).insert({ accountId, name, platform, credentialHash })
    useOnDevice(cloud.database, caller.session, id)
    return { deviceId: id, credential }
  },

  async resumeDevice({ credential }) {
    const { caller, cloud } = currentCall()
    const renewed = newSecret()
    const kept = digestOf(String(credential))
    // Accepts the current credential or the one before it, and keeps the presented one as the
    // previous. From C, a first resume stores (R1, C). If R1 is lost, C still matches and the pair
    // becomes (R2, C), so R1 is void. A revoked device matches nothing.
    const device = cloud.database.get<{ id: string }>(
      `UPDATE devices SET credential_hash = ?, previous_hash = ?, status = 'active'
       WHERE account_id = ? AND ? IN (credential_hash, previous_hash) AND status != 'revoked'
       RETURNING id`,
      digestOf(renewed),
      kept,
      caller.accountId,
      kept,
    )
    if (!device) throw unknownDevice()
    useOnDevice(cloud.database, caller.session, device.id)
    return { deviceId: device.id, credential: renewed }
  },

  async signOutDevice() {
    const { caller, cloud } = currentCall()
    if (caller.deviceId === undefined) throw unknownDevice()
    cloud.database.run(`UPDATE devices SET status = 'signed-out' WHERE id = ?`, caller.deviceId)
    // Touches active environments only, or a removed one would turn into one that is merely signed
    // out.
    cloud.database.run(
      `UPDATE environments SET status = 'signed-out' WHERE device_id = ? AND status = 'active'`,
      caller.deviceId,
    )
  },

  // Removes a device together with its environments and their keys. Revoking twice succeeds and
  // keeps the first time.
  async revokeDevice({ deviceId, removal }) {
    const { caller, cloud, afterwards } = currentCall()
    const { accountId } = caller
    const { database, relay } = cloud
    const now = cloud.now().getTime()
    const revoked = database.run(
      `UPDATE devices SET status = 'revoked', revoked_at = ifnull(revoked_at, ?)
       WHERE id = ? AND account_id = ?`,
      now,
      String(deviceId),
      accountId,
    )
    if (revoked === 0) throw unknownDevice()
    // Returns the environments that were already removed as well, so their keys and channels are
    // dealt with too.
    const removed = database.all<{ id: string }>(
      `UPDATE environments SET status = 'removed', removed_at = ifnull(removed_at, ?)
       WHERE device_id = ? RETURNING id`,
      now,
      deviceId,
    )
    const environments = new Set(removed.map(({ id }) => id))
    // A key may belong to the device directly or to one of its environments, so both are compared.
    new Keyring(database, accountId).removeWhere(
      (key) => key.deviceId === deviceId || environments.has(key.environmentId ?? ''),
      removal && recordIn(removal),
    )
    // Streams and relay cannot be rolled back, so they are touched once the change is saved.
    afterwards.push((streams) => {
      streams.remove(deviceId)
      for (const id of environments) relay.tell(id, 'revoked')
      // They end the channels that the device has open.
      tellEnvironments(database, relay, accountId, 'keyring')
    })
  },

  async ensurePersonalStore() {
    const { caller, cloud, afterwards } = currentCall()
    const { accountId, deviceId } = caller
    const { storeId, isNew } = cloud.stores.personalStoreOf(accountId, deviceId)
    // Other devices are told just when the store was made by this call. Later calls return the
    // same id in silence.
    if (isNew) afterwards.push((streams) => streams.tell(accountId, { type: 'stores' }))
    return { storeId }
  },
}

/**
 * Says the same for an unknown device as for one of another account, so an id cannot be probed.
 */
function unknownDevice(): CallRefusal {
  return new CallRefusal('This device does not belong to your account.', 404, 'unknown-device')
}
