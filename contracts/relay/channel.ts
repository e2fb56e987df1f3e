/** What every environment answers on a channel beside its own work, and how it refuses one. */

import { isOneOf } from '@zarvo/basics/values'
import type { SignedRecord } from './signed-record.ts'

/** The reasons that an environment gives as it closes a channel. */
export const CHANNEL_REFUSALS = {
  /** The device is not in the account's keyring. */
  notPaired: 'not-paired',
  /** The pairing code was used, ran out or was replaced. */
  pairingExpired: 'pairing-expired',
} as const
export type ChannelRefusal = (typeof CHANNEL_REFUSALS)[keyof typeof CHANNEL_REFUSALS]

export const CHANNEL_METHODS = {
  /** Only while pairing: lets the device into the environment's keyring. */
  pairingAdmission: 'pairing.admission',
  /** Only while pairing: brings an environment into the device's keyring. */
  keyringJoin: 'keyring.join',
  status: 'status',
  statusEvents: 'status.events',
} as const

export interface PairingAdmission {
  anchor: string
  record: SignedRecord
}

export interface KeyringJoin {
  anchor: string
  /** They lead from the anchor to the environment's own record. */
  records: SignedRecord[]
}

/** Nothing for free text, which leaves the refusal unexplained. */
export function channelRefusal(reason: unknown): ChannelRefusal | undefined {
  return isOneOf(Object.values(CHANNEL_REFUSALS), reason) ? reason : undefined
}
