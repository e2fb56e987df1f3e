/**
 * What the engine needs from whoever uses it, and what it offers them. Everything here is
 * synchronous: the engine has no timers, asks no network and reads no clock but the given one.
 */

import type { ContentAnswers } from '@zarvo/content-domain/answers'
import type { StoreSearchHit, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type {
  SyncCommit,
  SyncDocuments,
  SyncItem,
  SyncLogRequest,
  SyncPage,
  SyncResult,
  SyncSeen,
} from '@zarvo/contracts/cloud/sync'
import type { SyncAttention } from '@zarvo/contracts/daemon/account'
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
   * Erases what had been in the trash for thirty days at a time. When there is anything, `beforeErase`
   * runs first, to keep a copy of the store.
   */
  eraseExpired(time: Date, beforeErase: () => void): void
  /** Lets go of what the feed of changes says of long ago, as far as later changes say it too. */
  forgetTouched(): void
  /** Writes a copy of the store as it stands into a file of its own. */
  copyTo(path: string): void
  /** Raises every revision above those that windows saw before a backup replaced the store. */
  raiseRevisions(by: number): void

  /** For a store that other devices follow. */
  readonly origin: Origin
  /** What a personal store holds beyond that with which each begins. */
  readonly earlier: Earlier | undefined
  /** All of it, for the personal store of an account; the bytes of its files are put first. */
  commitsToJoin(storeId: string): Iterable<SyncCommit>
  /** For a copy of a store whose origin is elsewhere. */
  readonly replica: Replica

  close(): void
}

/**
 * A store as the devices that hold copies of it ask for it. What each may see and do is decided here, by
 * the person who uses it.
 */
export interface Origin {
  /** Names the present feed, unless it still is the one that a device has followed so far. */
  otherRun(seen: SyncSeen): string | undefined
  /** Does what was done on a device, one change after the other, and answers each. */
  append(commits: readonly unknown[], viewer: Viewer): SyncResult[]
  log(request: SyncLogRequest, viewer: Viewer): SyncPage
  documents(vectors: Readonly<Record<string, string | null>>, viewer: Viewer): SyncDocuments
  bytes(digest: string, viewer: Viewer): Uint8Array | undefined
}

/** How much somebody wrote before they had an account. */
export interface Earlier {
  desks: number
  items: number
}

/**
 * A copy of a store that follows its origin. It knows no network: whoever keeps it sends what `unsent`
 * gives and hands on the answers, reads all pages that `next` asks for, and then has it settled.
 */
export interface Replica {
  /** Whether it ever was whole; before that it is no store to show. */
  readonly isFilled: boolean
  /** The latest entry of the origin's feed that it knows of. */
  readonly seen: SyncSeen | undefined

  /**
   * The first changes that the origin has not answered, within a number and a size. What waits for its
   * files is left out, with all that may build on it.
   */
  unsent(limit: number, bytes: number): SyncCommit[]
  /** The digest of the next file that a change waits for. */
  readonly lackingUpload: string | undefined
  /** The origin has the file, or it cannot be had here any more. */
  uploaded(digest: string, isThere: boolean): void
  /** The origin lacks something that a change builds on: the change with all of it. */
  withWholeDocuments(commit: SyncCommit): SyncCommit
  uploadAgain(commit: SyncCommit): void
  answered(answers: readonly { commit: SyncCommit; result: SyncResult }[]): void

  /** What the origin's log is to be asked next. */
  readonly next: SyncLogRequest
  /** What the origin's documents are to be asked to go with a page. */
  vectors(page: SyncPage): Record<string, string | null>
  /** Documents that have to be read whole, since they say what the origin never took. */
  outdated(limit: number): string[]
  renew(ids: readonly string[], documents: SyncDocuments): void
  takeIn(request: SyncLogRequest, page: SyncPage, documents: SyncDocuments): void
  /** After the last page. Answers whether that was all; otherwise the log has to be asked once more. */
  settle(): boolean
  /** The origin's feed is another one than before, of this name: what it may lack is sent again. */
  startOver(epoch: string): void
  /** Forgets what the origin has had since before a time. */
  forgetSent(before: Date): void

  /** How many changes the origin has not accepted yet. */
  readonly pending: number
  pendingItems(limit: number): { id: string; title: string }[]
  readonly attention: SyncAttention[]
  /** Does a refused change once more; answers whether it fits now, and then sends it again. */
  retry(itemId: string, commitId: string): boolean
  giveUp(itemId: string, commitId: string): void
  /** A refused change, the item as the person had left it, and how that stands now. */
  both(
    itemId: string,
    commitId: string,
  ): { commits: SyncCommit[]; item?: SyncItem; current?: SyncItem } | undefined
  allUnsent(): SyncCommit[]
  /** Sends what did not come of an operation here. */
  send(commits: Iterable<SyncCommit>): void

  /** The digest of the bytes of a file's version. */
  digestOf(versionId: string): string | undefined
  /** The bytes of a version have come, and can be searched. */
  fetched(versionId: string): void
  /** Erases all that it holds, to be filled anew for whoever signs in next. */
  clear(): void
}

/** The stores that a device holds. Each opens when it is first asked for. */
export interface HeldStores {
  personal(): Store
  /** Every held store, the personal one first. */
  all(): Store[]
  get(storeId: string): Store | undefined
}
