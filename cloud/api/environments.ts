/** How an account's machines are enrolled and removed, and how keys come into its keyring. */

import { digestOf } from '@zarvo/basics/node/digest'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isUuid } from '@zarvo/basics/values'
import { MissingLogic } from '@zarvo/contracts/cloud/controller'
import {
  ENVIRONMENT_LIMITS,
  ENVIRONMENT_PLATFORMS,
  type EnvironmentMethods,
  type JoinRequest,
} from '@zarvo/contracts/cloud/environments'
import { enrolmentRequest, keyFingerprint, publicKeyFrom } from '@zarvo/sync-core'
import { onDevice } from '../accounts/sessions.ts'
import { CallRefusal } from '../base/refusal.ts'
import { newSecret } from '../base/secrets.ts'
import { joinRequests, joinState } from '../environments/join-requests.ts'
import {
  isPresent,
  isSignedBy,
  Keyring,
  outside,
  recordIn,
  tellEnvironments,
} from '../environments/index.ts'
import { currentCall } from './call.ts'

/**
 * What enrollment has to know of a row that already has the same id. The aliases in its query give
 * the columns these names.
 */
interface Kept {
  accountId: string
  deviceId: string | null
  publicKey: string
  status: string
}

/**
 * Methods that act for a particular device start from `callingDevice`, the others from
 * `currentCall`. Messages to other machines are pushed to `afterwards` and not sent at once, since
 * a change that fails must not be announced.
 */
export const environmentLogic: EnvironmentMethods = {
  // Enrolls a computer or renews its enrollment. The order counts: the form is checked first, then
  // the proof of the key, and only then is the existing row consulted, so somebody without the key
  // learns nothing about an id.
  async enrollDesktop({
    environmentId,
    name,
    publicKey,
    platform,
    version,
    harnesses,
    again,
    ...proof
  }) {
    const { cloud, accountId, deviceId } = callingDevice()
    const { database, now } = cloud
    // The limits for name and version get names of their own, because the parameters already use
    // the short ones.
    const { name: nameLimit, version: versionLimit, ...limits } = ENVIRONMENT_LIMITS
    // A version may be empty, while the name and each harness need at least one unit.
    if (
      !isUuid(environmentId) ||
      !hasUnits(name, 1, nameLimit) ||
      !hasUnits(version, 0, versionLimit) ||
      !isOneOf(ENVIRONMENT_PLATFORMS, platform) ||
      !Array.isArray(harnesses) ||
      harnesses.length > limits.harnesses ||
      !harnesses.every((harness) => hasUnits(harness, 1, limits.harness))
    ) {
      throw new CallRefusal('This is no enrollment of a computer.')
    }
    // The signature covers the environment, the account and the time, so a proof made for one
    // account does not fit another. It is built on demand, after the time has been found present.
    const signed = () => enrolmentRequest(environmentId, accountId, proof.at)
    if (!isPresent(proof.at, now()) || !isSignedBy(publicKey, signed(), proof.signature)) {
      throw new CallRefusal('This computer could not prove its key. Check its clock.', 403)
    }
    const kept = database.get<Kept>(
      `SELECT account_id AS accountId, device_id AS deviceId, public_key AS publicKey, status
       FROM environments WHERE id = ?`,
      environmentId,
    )
    const isOwn = kept?.accountId === accountId
    // An id is bound to its key. Say the row holds key K1 and K2 arrives: the same device of the
    // same account may replace it, while another device or account gets 409. With K1 itself the
    // check passes even from another account, and the row then moves there.
    if (kept && kept.publicKey !== publicKey && !(isOwn && kept.deviceId === deviceId)) {
      throw new CallRefusal('Another computer uses this server identity.', 409, 'taken')
    }
    // Without this, a routine repeat of the enrollment would quietly undo a removal. `again` has
    // to be exactly true.
    if (isOwn && kept.status === 'removed' && again !== true) {
      throw new CallRefusal('This computer was removed from your servers.', 403, 'removed')
    }
    // The plain credential leaves in this answer alone and the table keeps its digest. Enrolling
    // again overwrites that digest, so the earlier credential stops matching.
    const credential = newSecret()
    // One statement serves new and known computers. In the update, a bare `account_id` means the
    // row's old value, so the comparison for the name holds although the account is set in the
    // same statement. `online` and `created_at` keep their values on a conflict.
    database.run(
      `INSERT INTO environments
         (id, account_id, device_id, name, public_key, platform, version, harnesses, status,
          credential_hash, online, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, 'active', ?, 0, ?)
       ON CONFLICT (id) DO UPDATE SET
         -- A person's own name for it stays, and means nothing to somebody else.
         name = CASE WHEN account_id = excluded.account_id THEN name ELSE excluded.name END,
         account_id = excluded.account_id, device_id = excluded.device_id,
         public_key = excluded.public_key, platform = excluded.platform,
         version = excluded.version, harnesses = excluded.harnesses, status = 'active',
         credential_hash = excluded.credential_hash, removed_at = NULL`,
      environmentId,
      accountId,
      deviceId,
      name,
      publicKey,
      platform,
      version,
      JSON.stringify(harnesses),
      digestOf(credential),
      now().getTime(),
    )
    return { credential }
  },

  // Needs no device, so a person can remove a machine from any session.
  async removeEnvironment({ environmentId, removal }) {
    const { caller, cloud, afterwards } = currentCall()
    const { accountId } = caller
    const { database, relay } = cloud
    // The row is marked and not deleted, because `enrollDesktop` has to recognize a removed
    // computer. A second removal also succeeds and keeps the first time.
    const removed = database.run(
      `UPDATE environments
       SET status = 'removed', credential_hash = '', online = 0, removed_at = ifnull(removed_at, ?)
       WHERE id = ? AND account_id = ?`,
      cloud.now().getTime(),
      String(environmentId),
      accountId,
    )
    if (removed === 0) throw unknownEnvironment()
    new Keyring(database, accountId).removeWhere(
      (key) => key.environmentId === environmentId,
      removal && recordIn(removal),
    )
    // The removed machine hears of it by its own id. The others are told to look at the keyring,
    // which has just lost its keys.
    afterwards.push(() => {
      relay.tell(environmentId, 'revoked')
      tellEnvironments(database, relay, accountId, 'keyring')
    })
  },

  async clientTicket({ environmentId }) {
    const { cloud, accountId, deviceId } = callingDevice()
    // Removed and signed-out environments get the same answer as unknown ones.
    const known = cloud.database.get(
      `SELECT 1 FROM environments WHERE id = ? AND account_id = ? AND status = 'active'`,
      String(environmentId),
      accountId,
    )
    if (!known) throw unknownEnvironment()
    const access = cloud.relay.channelTicket(environmentId, deviceId)
    // The environment is known at this point, so this is a passing trouble of the relay and
    // answers 503, not 404.
    if (!access) throw new CallRefusal('Your servers can’t be reached right now.', 503, 'no-relay')
    return access
  },

  async keyring() {
    const { caller, cloud } = currentCall()
    return new Keyring(cloud.database, caller.accountId).listing()
  },

  async removeKey({ fingerprint, removal }) {
    const { caller, cloud, afterwards } = currentCall()
    if (!hasUnits(fingerprint, 43, 43)) throw new CallRefusal('This names no key.')
    new Keyring(cloud.database, caller.accountId).remove(
      [fingerprint],
      removal && recordIn(removal),
    )
    afterwards.push(() =>
      tellEnvironments(cloud.database, cloud.relay, caller.accountId, 'keyring'),
    )
  },

  // Asks for a key to be let into the account's keyring. A key already trusted for this device is
  // admitted at once, and any other waits for a device that can sign for it.
  async requestJoin({ publicKey, label }) {
    const { cloud, accountId, deviceId, afterwards } = callingDevice()
    const { database } = cloud
    if (!hasUnits(label, 1, ENVIRONMENT_LIMITS.name))
      throw new CallRefusal('This request has no name.')
    const fingerprint = fingerprintOf(publicKey)
    const keyring = new Keyring(database, accountId)
    const known = keyring.trusted().get(fingerprint)
    const isRemoved = keyring.listing().removed.includes(fingerprint)
    // A removed key cannot ask again, and a trusted key cannot be claimed by a device other than
    // its own.
    if (isRemoved || (known && known.deviceId !== deviceId)) throw outside()
    const requests = joinRequests(database, cloud.now())
    // Finds the environment that this device enrolled with the same key. A device without one asks
    // with no environment.
    const own = database.get<{ id: string }>(
      'SELECT id FROM environments WHERE device_id = ? AND public_key = ?',
      deviceId,
      publicKey,
    )
    const asked = { accountId, deviceId, environmentId: own?.id, publicKey, label }
    const request = requests.ask(asked, known ? 'admitted' : 'waiting')
    // Nobody has to decide about a key that is already known, so only a waiting request is
    // announced.
    if (!known) afterwards.push(() => tellEnvironments(database, cloud.relay, accountId, 'joins'))
    return joinState(request)
  },

  async joinRequest({ id }) {
    const { cloud, deviceId } = callingDevice()
    const request = joinRequests(cloud.database, cloud.now()).find(String(id))
    // Covers a missing request and one of another device with the same answer.
    if (request?.deviceId !== deviceId) throw unknownRequest()
    return joinState(request)
  },

  async pendingJoins() {
    const { cloud, accountId, deviceId } = callingDevice()
    const requests: JoinRequest[] = joinRequests(cloud.database, cloud.now()).waiting(accountId)
    // Only devices with a trusted key may see who is waiting. An empty list is given without that
    // check, as it shows nobody.
    if (requests.length > 0 && !holdsKey(new Keyring(cloud.database, accountId), deviceId)) {
      throw outside()
    }
    return { requests }
  },

  // Takes no signed record, unlike `admitJoin`, and so leaves the keyring as it is.
  async denyJoin({ id }) {
    const { cloud, accountId, afterwards } = callingDevice()
    const request = joinRequests(cloud.database, cloud.now()).answer(
      accountId,
      String(id),
      'denied',
    )
    if (!request) throw unknownRequest()
    afterwards.push(() => tellEnvironments(cloud.database, cloud.relay, accountId, 'joins'))
    return joinState(request)
  },

  async admitJoin({ id, member }) {
    const { cloud, accountId, deviceId, afterwards } = callingDevice()
    const { database } = cloud
    const record = recordIn(member)
    // The calling device must itself own the key that signed the record. A record signed by no
    // known key has no signer and fails the same comparison.
    const signer = new Keyring(database, accountId).signerOf(record)
    if (signer?.deviceId !== deviceId) throw outside()
    joinRequests(database, cloud.now()).admit(accountId, String(id), record)
    // Two things changed: a request is no longer waiting, and the keyring has a new member.
    afterwards.push(() => {
      tellEnvironments(database, cloud.relay, accountId, 'joins')
      tellEnvironments(database, cloud.relay, accountId, 'keyring')
    })
  },

  createEnrollToken: later,
  startAgentSession: later,
  agentCredentials: later,
  revokeAgentCredential: later,
}

/**
 * Being async, it rejects instead of throwing at the caller. The API answers that with status 501.
 */
async function later(): Promise<never> {
  throw new MissingLogic('Environment')
}

/**
 * Replaces the caller with its two ids, so that the methods get a device id that is certainly
 * there.
 */
function callingDevice() {
  const { caller, ...call } = currentCall()
  const { accountId, deviceId } = onDevice(caller)
  return { ...call, accountId, deviceId }
}

function holdsKey(keyring: Keyring, deviceId: string): boolean {
  return [...keyring.trusted().values()].some((key) => key.deviceId === deviceId)
}

/**
 * Turns any failure to read the key into a refusal. A plain error would be logged as a fault and
 * answered with status 500.
 */
function fingerprintOf(publicKey: unknown): string {
  try {
    return keyFingerprint(publicKeyFrom(publicKey))
  } catch {
    throw new CallRefusal('This is no public key.')
  }
}

function unknownEnvironment(): CallRefusal {
  return new CallRefusal('This is none of your servers.', 404, 'unknown-environment')
}

function unknownRequest(): CallRefusal {
  return new CallRefusal('This request is not waiting any more.', 404, 'unknown-request')
}
