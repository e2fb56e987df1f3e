/** What this device signs as a member of the keyring, and whom it trusts through it. */

import { cutText } from '@zarvo/basics/text'
import {
  type KeyringListing,
  type KeyringRecord,
  MAX_LABEL,
  removalKeep,
  signKeyringEntry,
  signKeyringRemoval,
  type TrustedKeys,
  verifyKeyring,
} from '@zarvo/sync-core'
import type { DeviceIdentity } from './device-key.ts'
import { RelayChannelError } from './error.ts'

export interface AccountKeyring {
  /** As the cloud lists it. */
  keyring: KeyringListing
  accountId: string
}

interface Signing extends AccountKeyring {
  device: DeviceIdentity
}

/** Somebody's wish to join, once the person has compared its code. */
export interface Asker {
  publicKey: string
  label: string
  environmentId?: string
  deviceId?: string
}

/** The key of an environment that this device may connect to. What the cloud says alone is no reason. */
export function trustedEnvironmentKey({
  environmentId,
  keyring,
  accountId,
  anchor,
}: AccountKeyring & { environmentId: string; anchor: string }): Uint8Array {
  const trusted = verifyKeyring({ ...keyring, accountId, anchor })
  for (const key of trusted.values()) {
    if (key.role === 'environment' && key.environmentId === environmentId) return key.publicKey
  }
  throw new RelayChannelError('untrusted-environment')
}

/** Nothing when this device cannot sign, or the keyring trusts none of the keys anyway. */
export async function signRemoval({
  device,
  keyring,
  accountId,
  fingerprints,
}: Signing & { fingerprints: readonly string[] }): Promise<KeyringRecord | undefined> {
  const trusted = memberKeys({ device, keyring, accountId })
  const removed = fingerprints.filter((fingerprint) => trusted?.has(fingerprint))
  if (!trusted || removed.length === 0) return undefined
  const keep = removalKeep(trusted, removed)
  const own = { by: device.fingerprint, at: new Date().toISOString() }
  return signKeyringRemoval(
    { v: 1, kind: 'removal', accountId, removed, keep, ...own },
    device.sign,
    device.publicKey,
  )
}

/** Nothing when this device cannot sign. */
export async function signAdmission({
  device,
  keyring,
  accountId,
  request,
}: Signing & { request: Asker }): Promise<KeyringRecord | undefined> {
  if (!memberKeys({ device, keyring, accountId })) return undefined
  const { publicKey: key, label, environmentId, deviceId } = request
  return signMember(device, accountId, {
    key,
    label: cutText(label, MAX_LABEL),
    ...(environmentId === undefined
      ? { role: 'device', deviceId }
      : { role: 'environment', environmentId }),
  })
}

type Member = { key: string; label: string } & (
  | { role: 'device'; deviceId?: string }
  | { role: 'environment'; environmentId: string }
)

export function signMember(
  device: DeviceIdentity,
  accountId: string,
  member: Member,
): Promise<KeyringRecord> {
  const own = { by: device.fingerprint, at: new Date().toISOString() }
  return signKeyringEntry(
    { v: 1, kind: 'member', accountId, ...member, ...own },
    device.sign,
    device.publicKey,
  )
}

/** All trusted keys, if this device's own is one of them. */
export function memberKeys({ device, keyring, accountId }: Signing): TrustedKeys | undefined {
  const { anchor, fingerprint } = device
  const trusted =
    anchor === undefined ? undefined : verifyKeyring({ ...keyring, accountId, anchor })
  return trusted?.has(fingerprint) ? trusted : undefined
}
