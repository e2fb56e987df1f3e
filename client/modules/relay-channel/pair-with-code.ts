/**
 * Pairs this device with an environment by the code on its screen. Whichever of the two is in the
 * account's keyring lets the other one in.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { CHANNEL_METHODS, type KeyringJoin } from '@zarvo/contracts/relay'
import {
  type KeyringListing,
  keyringRecordSignedBy,
  pairingCodeFrom,
  type PairingOffer,
  parsePairingOffer,
  publicKeyFrom,
  readKeyringRecord,
  toBase64url,
  verifyKeyring,
} from '@zarvo/sync-core'
import { connectEnvironment } from './connection.ts'
import {
  type DeviceIdentity,
  deviceKey,
  type DeviceKeyStore,
  rememberMembership,
} from './device-key.ts'
import { RelayChannelError } from './error.ts'
import { memberKeys, signMember } from './keyring-signing.ts'
import type { RelayConnection } from './relay-connection.ts'

export interface PairingOptions {
  /** What was scanned or pasted. */
  code: string
  keys: DeviceKeyStore
  /** The account's keyring, as the cloud lists it. */
  keyring(): Promise<KeyringListing>
  accountId: string
  ticket(environmentId: string): Promise<{ relay: string; ticket: string }>
  /** This device's name in the keyring. */
  label: string
  /** This device's id in the cloud. */
  deviceId: string
  WebSocket?: typeof WebSocket
}

export interface Pairing {
  environmentId: string
  /** Who was let in: nobody, this device, or the environment. */
  admitted: 'already' | 'device' | 'environment'
}

/**
 * A code from elsewhere could bring a stranger's machine into the keyring: whoever calls this with the
 * code of a link first names the machine to the person and asks.
 */
export async function pairWithCode(options: PairingOptions): Promise<Pairing> {
  const offer = parsePairingOffer(pairingCodeFrom(options.code))
  if (!offer) throw new RelayChannelError('invalid-code')
  const { environmentId } = offer
  const device = await identityFor(offer, options)
  if (offer.anchor !== undefined && offer.anchor === device.anchor && device.record) {
    return { environmentId, admitted: 'already' }
  }
  if (offer.anchor === undefined && !device.record) throw new RelayChannelError('pair-member-first')

  const environmentKey = publicKeyFrom(offer.key)
  const connection = connectEnvironment({
    environmentId,
    environmentKey,
    device,
    ticket: () => options.ticket(environmentId),
    pairingSecret: offer.secret,
    reconnect: false,
    WebSocket: options.WebSocket,
  })
  try {
    await connection.ready()
    if (offer.anchor === undefined) {
      await bringIn(offer, device, connection, options)
      return { environmentId, admitted: 'environment' }
    }
    await askIn(offer.anchor, environmentKey, device, connection, options)
    return { environmentId, admitted: 'device' }
  } finally {
    connection.close()
  }
}

/** This device as far as it counts for the offer's keyring. */
async function identityFor(offer: PairingOffer, options: PairingOptions): Promise<DeviceIdentity> {
  const { keys, keyring, accountId } = options
  const device = await deviceKey(keys)
  const { anchor } = device
  if (offer.anchor === undefined || anchor === undefined) return device
  if (offer.anchor === anchor) {
    // A key that was unpaired never comes back. A list that cannot be read says nothing of it.
    const removed = device.record ? await keyring().then(removedIn, () => []) : []
    if (!removed.includes(device.fingerprint)) return device
    await keys.clear()
    return deviceKey(keys)
  }
  if (verifyKeyring({ ...(await keyring()), anchor, accountId }).size > 0) {
    throw new RelayChannelError('other-keyring')
  }
  // Nobody is left in the keyring that it belonged to.
  const { publicKey, fingerprint, sign } = device
  return { publicKey, fingerprint, sign }
}

const removedIn = ({ removed }: KeyringListing) => removed

/** The environment signs this device in. */
async function askIn(
  anchor: string,
  environmentKey: Uint8Array,
  device: DeviceIdentity,
  connection: RelayConnection,
  { label, deviceId, accountId, keys }: PairingOptions,
): Promise<void> {
  const answer = fieldsOf(
    await connection.request(CHANNEL_METHODS.pairingAdmission, { label, deviceId }),
  )
  const { entry, fingerprint, record } = readKeyringRecord(answer.record)
  const isRight =
    answer.anchor === anchor &&
    fingerprint === device.fingerprint &&
    entry.role === 'device' &&
    entry.accountId === accountId &&
    entry.deviceId === deviceId &&
    keyringRecordSignedBy(record, environmentKey)
  if (!isRight) {
    throw new RelayChannelError('handshake', "The environment's admission does not match its code.")
  }
  await rememberMembership(keys, anchor, record)
}

/** This device signs the environment in, and shows it the way there from the keyring's first key. */
async function bringIn(
  { key, name, environmentId }: PairingOffer,
  device: DeviceIdentity,
  connection: RelayConnection,
  { keyring: read, accountId }: PairingOptions,
): Promise<void> {
  const keyring = await read()
  const { anchor } = device
  if (anchor === undefined || !memberKeys({ device, keyring, accountId })) {
    throw new RelayChannelError('not-member')
  }
  const record = await signMember(device, accountId, {
    key: toBase64url(publicKeyFrom(key)),
    role: 'environment',
    label: name,
    environmentId,
  })
  const join: KeyringJoin = { anchor, records: [...keyring.records, record] }
  await connection.request(CHANNEL_METHODS.keyringJoin, join)
}
