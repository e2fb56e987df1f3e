/**
 * What the engine needs from whoever uses it, and what it offers them. Everything here is
 * synchronous: the engine has no timers, asks no network and reads no clock but the given one.
 */

import type { ContentAnswers } from '@zarvo/content-domain/answers'
import type { StoreSearchHit, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import type { RecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import type { ContentMethod, ContentParameters } from '@zarvo/contracts/daemon/content/request'

/** Who asks. Without an account only a personal store that belongs to nobody yet opens. */
export interface Viewer {
  accountId?: string
  deviceId?: string
}

/** An editor who is not the person; an item keeps the name until a person changes it. */
export interface AgentEditor {
  kind: 'agent'
  label: string
}

export interface ApplyContext {
  viewer: Viewer
  by?: AgentEditor
  /** The time of the change, by default now. */
  at?: Date
  /** The change comes from calendar sync, which alone may link events to outside calendars. */
  sync?: boolean
}

/** File bytes, named by the SHA-256 digest (hex) of what they hold. */
export interface ContentBytes {
  /** Returns once the bytes would survive a crash; putting the same bytes again is harmless. */
  put(digest: string, bytes: Uint8Array): void
  get(digest: string): Uint8Array | undefined
  has(digest: string): boolean
}

/** A type of record that an installed plugin declares. */
export interface DeclaredRecordType {
  kind: RecordKind
  /** The JSON schema of the record's fields, as the plugin's manifest gives it. */
  schema: unknown
  titleField: string
  searchFields: string[]
}

export interface DeclaredPredicate {
  code: string
  label: string
  inverseLabel: string
  /** False while the plugin that declares it is off. */
  available: boolean
}

/** What installed plugins declare, switched off ones included: records outlive their plugin. */
export interface Declarations {
  recordTypes: DeclaredRecordType[]
  predicates: DeclaredPredicate[]
}

/** A saved change, told right after it is committed and before it is answered. */
export interface CommittedChange {
  storeId: string
  sequence: number
}

export interface StoreServices {
  bytes: ContentBytes
  clock: () => Date
  declarations: () => Declarations
  committed: (change: CommittedChange) => void
  /** Hears of every failure that is no refusal; `apply` answers those with `busy`. */
  fault: (failure: unknown) => void
}

/** A store is an origin, where changes get their final order, or follows one as a replica. */
export type StoreRole = 'origin' | 'replica'

export type StoreIdentity =
  | { kind: 'personal'; storeId: string; role: StoreRole; accountId?: string }
  | {
      kind: 'workspace'
      storeId: string
      role: StoreRole
      workspaceId: string
      /** The workspace's general teamspace, whose policy is the store's own. */
      general: { id: string; policyId: string }
    }

/** A member of a workspace as its store has to know them. */
export interface StorePerson {
  accountId: string
  role: 'owner' | 'admin' | 'member' | 'guest'
  /** The role in each teamspace that the person belongs to. */
  teamspaces: Record<string, 'member' | 'manager'>
}

/** One saved operation as others are told of it. */
export interface Announcement {
  sequence: number
  /** The Desks whose items changed; what belongs to no Desk counts under the store's inbox. */
  workIds: string[]
}

/** The methods that one store answers by itself. */
export type StoreMethod = Exclude<
  ContentMethod,
  'home' | 'homes' | 'apply' | 'tasks-across' | 'calendar-across'
>

/** One open content store. */
export interface Store {
  readonly identity: StoreIdentity
  /** The position of the last saved operation in the change feed. */
  readonly sequence: number

  /**
   * Checks and saves one operation, whole or not at all. Never throws: a refusal is an answer, and
   * the same operation sent again gets its first receipt.
   */
  apply(operation: unknown, context: ApplyContext): ContentOutcome
  /** Answers a read; fails with a `ContentRefusal`, whose message is for the person. */
  request<Method extends StoreMethod>(
    request: { method: Method } & ContentParameters[Method],
    viewer: Viewer,
  ): ContentAnswers[Method]
  search(query: StoreSearchQuery, viewer: Viewer): StoreSearchHit[]

  /** The operations saved after a position, in order. */
  announcements(after: number): Announcement[]

  /** Gives a personal store that is nobody's yet to its first account. */
  adopt(accountId: string): void
  /** Replaces what a workspace store knows of its people, on which their rights rest. */
  keepPeople(people: readonly StorePerson[]): void
  /** Makes the access policy of a new teamspace. */
  keepTeamspace(teamspace: TeamspacePlacement): void

  /**
   * Erases what has been in the trash for thirty days. When there is anything, `beforeErase` runs
   * first, to keep a copy of the store.
   */
  eraseExpired(beforeErase: () => void): void
  /** Writes a copy of the store as it stands into a file of its own. */
  copyTo(path: string): void
  /** Raises every revision above those that windows saw before a backup replaced the store. */
  raiseRevisions(by: number): void

  close(): void
}

/** The stores that a device holds. Each opens when it is first asked for. */
export interface HeldStores {
  personal(): Store
  /** Every held store, the personal one first. */
  all(): Store[]
  get(storeId: string): Store | undefined
}
