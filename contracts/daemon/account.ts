/**
 * The person's account as the local service holds it: what a window asks of it, and what it answers.
 * The service keeps the session; a window only ever sees the profile.
 */

import { jsonObject, type JsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { isChallengeToken } from '../cloud/challenge.ts'
import type { AccountSignInFailure } from '../cloud/profile.ts'
import type { StoreSearchPage } from '../cloud/search.ts'
import {
  type EnvironmentAccess,
  type EnvironmentCommand,
  isEnvironmentCommand,
} from './environment-access.ts'

export const CLOUD_METHODS = ['GET', 'POST', 'PUT', 'DELETE'] as const

/** A request of the cloud's own client, which the service sends on with the account's session. */
export interface CloudRequest {
  method: (typeof CLOUD_METHODS)[number]
  /** The path and query of the address. */
  path: string
  body?: string
}

/** The address of a mail that the cloud is asked to send, and what shows that a person asks. */
interface MailRequest {
  email: string
  locale: string
  challenge?: string
}

/** What a window asks of the account's content; the fields besides the type depend on that. */
export type SyncCommand = JsonObject & { type: string }

export type AccountCommand =
  | { type: 'status' | 'sign-in-methods' | 'social-sign-in-cancel' | 'remove-picture' }
  | { type: 'sign-in'; email: string; password: string }
  | ({ type: 'sign-up'; password: string } & MailRequest)
  | ({ type: 'resend-verification' | 'reset-password' } & MailRequest)
  | { type: 'social-sign-in'; provider: string }
  /** Refused while changes wait for the cloud, unless these may be lost here. */
  | { type: 'sign-out'; discardUnsent?: boolean }
  | { type: 'update-profile'; name: string }
  /** The encoded picture in base64. */
  | { type: 'set-picture'; picture: string }
  | { type: 'sync'; sync: SyncCommand }
  | { type: 'cloud'; request: CloudRequest }
  | { type: 'environment'; environment: EnvironmentCommand }

export interface AccountProfile {
  userId: string
  /** May be empty. */
  name: string
  email: string
  /** A `data:` address. */
  picture?: string
}

export interface SignInMethods {
  password: boolean
  providers: string[]
}

/** A mail that was written into a file, because this computer's own cloud sends none. */
export interface MailFile {
  path: string
  text: string
}

/** Every answer tells how the account stands; the rest answers the command. */
export interface AccountAnswer {
  account?: AccountProfile
  /** A sign-in for which the person is away at a provider's page, or which failed there. */
  signingIn?: { provider: string; failure?: AccountSignInFailure }
  /** The cloud's origin. */
  cloud?: string
  sync?: SyncStatus
  environment?: EnvironmentAccess
  failure?: AccountSignInFailure
  authorizationUrl?: string
  methods?: SignInMethods
  /**
   * The mail with the link to a new password, from this computer's own cloud alone; null when the
   * address has no account there.
   */
  mail?: MailFile | null
  /** What the cloud answered to a request; absent when it did not. */
  response?: { status: number; body: string }
}

export const SYNC_PROBLEMS = [
  'partial',
  'other-store',
  'missing-desk',
  'missing-parent',
  'cycle',
  'missing-document',
  'policy-mismatch',
  'forbidden',
  'base-content',
  'record-fields',
  'invalid',
  'no-longer-applies',
] as const

export type SyncProblem = (typeof SYNC_PROBLEMS)[number]

/** An item of which two versions are kept, because they could not be merged. */
export interface SyncAttention {
  id: string
  commitId: string
  title: string
  problem: SyncProblem
  /** Told when the cloud refused this device's change; otherwise another one's does not fit here. */
  from?: 'this-device'
}

export interface SyncDevice {
  id: string
  name: string
  platform: string
  thisDevice: boolean
}

/** How this device's content stands with the account's other devices. */
export interface SyncStatus {
  state: 'preparing' | 'synced' | 'syncing' | 'offline' | 'needs-attention' | 'removed'
  /** The account's personal store. */
  storeId?: string
  /** Changes of this device that the cloud has not accepted yet. */
  pending: number
  pendingResources: { id: string; title: string }[]
  /** Told when more resources wait than are listed. */
  pendingCut?: boolean
  attention: SyncAttention[]
  workspaces?: { pending: number; attention: number }[]
  /** Light answers leave the devices out. */
  devices?: SyncDevice[]
  /** Content that was saved here before the person had an account, and waits for an answer. */
  earlier?: { desks: number; items: number }
  failure?: 'signed-out' | 'offline' | 'cloud' | 'pending' | 'refused' | 'unexpected'
  problem?: string
  exported?: string
  fetched?: { versionId: string; done: boolean; problem?: string }
  searched?: StoreSearchPage | 'offline'
  /** The answer to a list over several Desks, as a content request has it. */
  queried?: { result: unknown }
}

const FIELDS: Record<AccountCommand['type'], { required: string[]; optional?: string[] }> = {
  status: { required: [] },
  'sign-in-methods': { required: [] },
  'sign-in': { required: ['email', 'password'] },
  'sign-up': { required: ['email', 'password', 'locale'], optional: ['challenge'] },
  'resend-verification': { required: ['email', 'locale'], optional: ['challenge'] },
  'reset-password': { required: ['email', 'locale'], optional: ['challenge'] },
  'social-sign-in': { required: ['provider'] },
  'social-sign-in-cancel': { required: [] },
  'sign-out': { required: [], optional: ['discardUnsent'] },
  'update-profile': { required: ['name'] },
  'set-picture': { required: ['picture'] },
  'remove-picture': { required: [] },
  sync: { required: ['sync'] },
  cloud: { required: ['request'] },
  environment: { required: ['environment'] },
}

const shortText = (value: unknown) => hasUnits(value, 0, 1000)

const CHECKS: Record<string, (value: unknown) => boolean> = {
  email: shortText,
  password: shortText,
  locale: shortText,
  provider: shortText,
  name: shortText,
  challenge: isChallengeToken,
  discardUnsent: (value) => typeof value === 'boolean',
  picture: (value) => typeof value === 'string',
  sync: (value) => jsonObject(value) && typeof value.type === 'string',
  request: isCloudRequest,
  environment: isEnvironmentCommand,
}

/** The shell passes these commands on unread, so the service checks every field. */
export function parseAccountCommand(value: unknown): AccountCommand {
  const { type, ...fields } = jsonObject(value) ? value : {}
  if (typeof type === 'string' && Object.hasOwn(FIELDS, type)) {
    const { required, optional = [] } = FIELDS[type as AccountCommand['type']]
    const complete = required.every((name) => Object.hasOwn(fields, name))
    const known = onlyKeys(fields, [...required, ...optional])
    const valid = () => Object.entries(fields).every(([name, field]) => CHECKS[name]?.(field))
    if (complete && known && valid()) return value as AccountCommand
  }
  throw new Error('Invalid account command.')
}

function isCloudRequest(value: unknown): value is CloudRequest {
  return (
    jsonObject(value) &&
    onlyKeys(value, ['method', 'path', 'body']) &&
    isOneOf(CLOUD_METHODS, value.method) &&
    typeof value.path === 'string' &&
    ['string', 'undefined'].includes(typeof value.body)
  )
}
