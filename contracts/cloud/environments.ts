/**
 * The machines on which a person works: the local service of each signed-in desktop, and servers that
 * were enrolled with a token. The cloud records them, routes devices to them and keeps the signed
 * records of the account's keyring; it instructs none of them and can add no key.
 */

import { Allow } from 'remult'
import type { SignedRecord } from '../relay/signed-record.ts'
import { type CloudController, cloudController } from './controller.ts'
import {
  callerId,
  choice,
  cloudEntity,
  createdAt,
  fixed,
  flag,
  json,
  moment,
  neverServed,
  optionalText,
  text,
} from './entity.ts'
import type { AgentCredential, EnrollToken } from './enrolment.ts'
import type { KeyringListing } from './environment-link.ts'

export const ENVIRONMENT_PLATFORMS = ['linux', 'macos', 'windows'] as const
export type EnvironmentPlatform = (typeof ENVIRONMENT_PLATFORMS)[number]

/**
 * A desktop whose person signed out takes no work, but keeps its key for the next sign-in. A removed
 * environment is retired for good, while Desks that name it keep its id.
 */
export const ENVIRONMENT_STATUSES = ['active', 'signed-out', 'removed'] as const

export const ENVIRONMENT_LIMITS = { name: 120, version: 64, harnesses: 32, harness: 64 } as const

export const Environment = cloudEntity(
  'environments',
  {
    /** Made once by the environment's local service and never changed. */
    id: text(fixed),
    accountId: text(fixed),
    /** The desktop whose own local service it is; null for machines enrolled by token. */
    deviceId: optionalText(fixed),
    name: text({ required: true, maxLength: ENVIRONMENT_LIMITS.name }),
    /** The P-256 key with which it signs its requests: an uncompressed point in base64url. */
    publicKey: text(fixed),
    platform: choice(ENVIRONMENT_PLATFORMS, 'linux', fixed),
    /** Its version and the agent harnesses found there, as of its latest enrolment. */
    version: text(fixed),
    harnesses: json<string[]>(() => [], fixed),
    status: choice(ENVIRONMENT_STATUSES, 'active', fixed),
    /** SHA-256 of the credential that goes with its requests. */
    credentialHash: text(neverServed),
    /** Whether the relay has a live connection from it. */
    online: flag(fixed),
    /** The relay's latest report, written in batches. */
    lastSeenAt: moment(fixed),
    removedAt: moment(fixed),
    createdAt: createdAt(),
  },
  { apiPrefilter: () => ({ accountId: callerId() }), allowApiUpdate: Allow.authenticated },
)
export type Environment = InstanceType<typeof Environment>

/** A key that asks to be let into the keyring; the code that people compare is computed from it. */
export interface JoinRequest {
  id: string
  publicKey: string
  label: string
  /** The device that asks, and its environment where the key is that of its local service. */
  deviceId?: string
  environmentId?: string
  createdAt: string
  expiresAt: string
}

export interface JoinState {
  id: string
  state: 'waiting' | 'admitted' | 'denied' | 'expired'
  expiresAt: string
}

export interface EnvironmentMethods {
  /** Without `again` a removed environment is not taken back. The credential is told only once. */
  enrollDesktop(argument: {
    environmentId: string
    name: string
    publicKey: string
    platform: EnvironmentPlatform
    version: string
    harnesses: string[]
    again?: boolean
    /** When it was asked, in milliseconds, and what the key signed of that: others know the id too. */
    at: number
    signature: string
  }): Promise<{ credential: string }>
  /** Enrols one other machine, once, within an hour. */
  createEnrollToken(): Promise<EnrollToken>
  /** Nothing on the machine itself is touched. */
  removeEnvironment(argument: { environmentId: string; removal?: SignedRecord }): Promise<void>
  /** Routing only: the environment still admits none but keys of its keyring. */
  clientTicket(argument: { environmentId: string }): Promise<{ relay: string; ticket: string }>
  /** What phones and browsers read their keyring from; each checks it by itself. */
  keyring(): Promise<KeyringListing>
  /** No environment accepts the key afterwards; the device that held it stays signed in. */
  removeKey(argument: { fingerprint: string; removal?: SignedRecord }): Promise<void>
  requestJoin(argument: { publicKey: string; label: string }): Promise<JoinState>
  joinRequest(argument: { id: string }): Promise<JoinState>
  pendingJoins(): Promise<{ requests: JoinRequest[] }>
  denyJoin(argument: { id: string }): Promise<JoinState>
  /** Stores the member record that a paired phone signed. */
  admitJoin(argument: { id: string; member: SignedRecord }): Promise<void>
  /** A token with which a headless server reads a Desk's content for one agent session. */
  startAgentSession(argument: {
    environmentId: string
    storeId: string
    agent?: string
  }): Promise<{ token: string }>
  agentCredentials(argument: { environmentId: string }): Promise<{ credentials: AgentCredential[] }>
  /** The agent runs there again once one of its chats is opened on that server. */
  revokeAgentCredential(argument: { environmentId: string; agent: string }): Promise<void>
}

export const EnvironmentController: CloudController<EnvironmentMethods> =
  cloudController<EnvironmentMethods>('Environment', 'environments', {
    enrollDesktop: {},
    createEnrollToken: {},
    removeEnvironment: {},
    clientTicket: {},
    keyring: {},
    removeKey: {},
    requestJoin: {},
    joinRequest: {},
    pendingJoins: {},
    denyJoin: {},
    admitJoin: {},
    startAgentSession: {},
    agentCredentials: {},
    revokeAgentCredential: {},
  })
