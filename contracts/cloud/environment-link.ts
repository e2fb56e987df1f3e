/**
 * What an environment asks of the cloud by itself, without the session of a person. It proves itself
 * with its credential and a signature of each request.
 */

import type { SignedRecord } from '../relay/signed-record.ts'
import type { JoinRequest } from './environments.ts'

/** Each method is posted to below this path, with its argument as the body. */
export const ENVIRONMENT_LINK_PATH = '/api/environment-link/'

/** The time of the request in milliseconds and its signature, joined by a point. */
export const ENVIRONMENT_SIGNATURE_HEADER = 'x-zarvo-signature'

/** The signed records by which an account's devices and environments trust each other. */
export interface KeyringListing {
  records: SignedRecord[]
  /** Fingerprints of the keys that left. */
  removed: string[]
  removals: SignedRecord[]
}

export interface EnvironmentLinkMethods {
  /** For its connection to the relay. Nothing while the cloud has no relay. */
  ticket(): { relay: string; ticket: string } | undefined
  keyring(): KeyringListing
  addRecord(argument: { record: SignedRecord }): void
  joins(): { requests: JoinRequest[] }
  /** Lets the key of a request in with the record that it brings, or turns it down without one. */
  answerJoin(argument: { id: string; record?: SignedRecord }): void
}
export type EnvironmentLinkMethod = keyof EnvironmentLinkMethods
