/**
 * This computer as one of its owner's environments: what the local service tells of it, and what a
 * window asks. The service holds the key and signs; a window only shows and decides.
 */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isUuid } from '@zarvo/basics/values'
import type { SignedRecord } from '../relay/signed-record.ts'

export interface EnvironmentAccess {
  enrollment:
    | 'enrolled'
    | 'signed-out'
    /** This computer was removed from the account's servers. */
    | 'removed'
    /** Another computer uses this one's identity. */
    | 'taken'
    /** The cloud was not reached yet. */
    | 'waiting'
  /** The link to the relay. */
  connection:
    | 'online'
    | 'connecting'
    /** Lost, and tried again. */
    | 'offline'
    /** The cloud has no relay. */
    | 'unavailable'
    | 'revoked'
    | 'stopped'
  keyring: 'member' | 'outside'
  /** The keys that the keyring trusts. */
  paired: KeyringKey[]
  joinRequests?: EnvironmentJoinRequest[]
  /** This computer's own request to be let in. */
  asking?: JoinAsk
  /** What answers a command, under its name. */
  pairing?: { code: string; expiresAt: string }
  removal?: SignedRecord
  ticket?: { relay: string; ticket: string }
  agentSession?: { token: string }
}

export interface KeyringKey {
  fingerprint: string
  label: string
  /** This computer's own key; those of its windows have the same `deviceId`. */
  self?: true
  role: 'device' | 'environment'
  deviceId?: string
  environmentId?: string
  /** The public key in base64url. */
  key: string
}

export interface EnvironmentJoinRequest {
  requestId: string
  /** The person compares it with the one that the asker shows. */
  code: string
  label: string
  expiresAt: string
  /** Told when the asker is a machine that is being connected as a server. */
  environmentId?: string
}

export interface JoinAsk {
  state: 'pending' | 'denied' | 'expired'
  code: string
  expiresAt: string
  /** The names of the devices that can allow it. */
  approvers: string[]
}

export type EnvironmentCommand =
  | { type: 'status' | 'pairing-code' | 'request-join' }
  | { type: 'sign-removal'; fingerprints: string[] }
  | { type: 'allow-join'; requestId: string; code: string }
  | { type: 'deny-join'; requestId: string }
  | { type: 'admit-window'; publicKey: string }
  | { type: 'ticket'; environmentId: string }
  | { type: 'agent-session'; environmentId: string; agent?: string }

type Checks = Record<string, (value: unknown) => boolean>

const isFingerprint = (value: unknown) => hasUnits(value, 43, 43)

const FIELDS: Record<EnvironmentCommand['type'], Checks> = {
  status: {},
  'pairing-code': {},
  'request-join': {},
  'sign-removal': {
    fingerprints: (value) =>
      Array.isArray(value) &&
      value.length <= 1000 &&
      value.length > 0 &&
      value.every(isFingerprint),
  },
  'allow-join': { requestId: isUuid, code: (value) => hasUnits(value, 1, 40) },
  'deny-join': { requestId: isUuid },
  'admit-window': { publicKey: (value) => hasUnits(value, 1, 100) },
  ticket: { environmentId: isUuid },
  'agent-session': {
    environmentId: isUuid,
    agent: (value) => value === undefined || isUuid(value),
  },
}

export function isEnvironmentCommand(value: unknown): value is EnvironmentCommand {
  if (!jsonObject(value) || typeof value.type !== 'string') return false
  if (!Object.hasOwn(FIELDS, value.type)) return false
  const checks = FIELDS[value.type as EnvironmentCommand['type']]
  return (
    onlyKeys(value, ['type', ...Object.keys(checks)]) &&
    Object.entries(checks).every(([name, check]) => check(value[name]))
  )
}
