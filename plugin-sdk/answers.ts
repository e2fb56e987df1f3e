/** What plugins are told of the person's content, and how they ask for it. */
import type {
  CalendarPage,
  CommentList,
  ConnectedItem,
  ConnectedResult,
  ContentOwner,
  PredicateEntry,
  RelationEnd,
  RelationEntry,
  TaskPage,
} from '@zarvo/content-domain/answers'
import type { ContentEditor } from '@zarvo/content-domain/resources'
import type { JsonObject } from '@zarvo/basics/json'
import type { CalendarQuery } from '@zarvo/contracts/daemon/content/calendar-query'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import type { TaskQuery } from '@zarvo/contracts/daemon/content/task-query'
import type { TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'

/** By item: the revision that the plugin has read, or null for one that it makes. */
export type Revisions = Record<string, number | null>

/** What became of a change. One that was not saved says why; it may still be tried again. */
export type WriteOutcome =
  | { status: 'saved'; id?: string; message?: undefined }
  | { status: 'needs-attention'; message: string; id?: undefined }

/** One Desk, several, or all of them. */
type OfDesks<Query> = Omit<Query, 'storeId' | 'workIds'> & {
  workId?: string
  workIds?: 'all' | readonly string[]
}
export type PluginTaskQuery = OfDesks<TaskQuery>
export type PluginCalendarQuery = OfDesks<CalendarQuery>

/** A Desk that items of an answer belong to, with the icon that people chose for it. */
export type PluginOwner = ContentOwner & { icon?: ContentIcon }
type WithIcons<Page> = Omit<Page, 'owners'> & { owners: PluginOwner[] }
export type PluginTaskPage = WithIcons<TaskPage>
export type PluginCalendarPage = WithIcons<CalendarPage>

/** Where a plugin that plans finds itself. */
export interface PlanningContext {
  /** The person's own store. */
  storeId: string | null
  accountId: string | null
  owner: { name: string; picture?: string } | null
  /** The chosen Desk. */
  work: { id: string; title: string } | null
  inbox: { id: string; title: string } | null
}

export interface TaskDefaults {
  id: string
  source: 'personal' | 'teamspace'
  /** Of the teamspace. */
  name: string
  editable: boolean
  /** Null while nobody has saved any. */
  revision: number | null
  settings: TaskSettings
}

/** Somebody who can be given a task. */
export interface Assignee {
  accountId: string
  name: string
  image?: string
  /** They can read the Desk. */
  reaches: boolean
  you?: true
}

export type AccessOffer = 'readable' | 'shared' | 'declined'

export interface Journal {
  baseId: string
  eventRuzavureId: string
}

/** An event whose note is wanted. */
export interface EventTarget {
  workId: string
  resourceId: string
  /** The day of an occurrence. */
  date?: string
  title?: string
  titleMentions?: TitleMention[]
}

/** The event that a record is the note on. */
export interface NotedEvent {
  resourceId: string
  date?: string
  /** The event's Desk, while the window holds it. */
  workId?: string
  baseId: string
  mine: boolean
  note: { title: string; titleMentions?: TitleMention[] }
}

export interface FoundItem {
  id: string
  kind: string
  title: string
  workId: string
  /** Names an occurrence that was never saved. */
  slot?: string
}

export interface SearchAnswer {
  groups: {
    kind: string
    title: string
    results: (FoundItem & { owner: string; snippet?: unknown; detail?: string })[]
    more: boolean
  }[]
  /** Something could not be searched now. */
  partial: boolean
}

/** A record of one of the plugin's own types. */
export interface PluginRecord {
  id: string
  workId: string
  type: string
  parentId: string | null
  title: string
  fields: JsonObject
  revision: number
  createdAt: string
  updatedAt: string
  editedBy?: ContentEditor
}

export interface PluginRecordQuery {
  types: string[]
  workIds?: 'all' | readonly string[]
  text?: string
  /** The `next` of the page before. */
  after?: string
  limit?: number
}

export interface PluginRecordPage {
  records: PluginRecord[]
  owners: PluginOwner[]
  next: string | null
}

/** How an item looks beside its name. */
interface Look {
  image?: string
  picked?: ContentIcon
}

/** What the window has in front. */
export interface FocusedItem extends Look {
  id: string
  kind: string
  title: string
  workId: string
}

export interface RelationsOf {
  id: string
  direction: 'incoming' | 'outgoing' | 'all'
  predicate?: string
  cursor?: string
}

type LookingEnd = RelationEnd & Look
export interface PluginRelation extends Omit<RelationEntry, 'ends' | 'via'> {
  ends: { subject: LookingEnd; object: LookingEnd }
  via?: LookingEnd
}

export interface PluginRelationPage {
  items: PluginRelation[]
  next: string | null
}

export interface PluginConnections extends Omit<ConnectedResult, 'groups'> {
  groups: (Omit<ConnectedResult['groups'][number], 'items'> & {
    items: (ConnectedItem & Look)[]
  })[]
}

export type Predicate = PredicateEntry

/** Something to relate to, or to mention. */
export interface ContentTarget {
  id: string
  kind: string
  title: string
  workId: string
  path?: string
  group?: string
  icon?: { path: string }
  image?: string
  iconName?: string
  iconColor?: string
}

export interface FoundTargets {
  targets: (ContentTarget & { found?: boolean; detail?: string })[]
  /** Why some plugins find nothing. */
  notices: string[]
}

export interface NewRelation {
  subject: string
  predicate: string
  object: string
  /** A text that the source holds exactly once. */
  evidence?: { source: string; quote: string }
}

export interface CommentFocus {
  id: string
  kind: string
  title: string
  workId: string
  /** A file's. */
  version?: string
  /** Where a comment is being started. */
  draft?: CommentAnchor
  /** The thread that is to be shown. */
  thread?: string
}

/** Somebody who can be mentioned. */
export interface MentionedPerson {
  accountId: string
  name: string
  email?: string
  /** They can read the item. */
  reaches: boolean
}

export interface PluginCommentList extends CommentList {
  /** The threads whose text the page has no more. */
  detached: string[]
  /** By account: who the list names. */
  people: Record<string, { name: string; image?: string }>
}

export interface FolderEntries {
  entries: { path: string; name: string; kind: ProjectEntry['kind'] }[]
  /** Where the next page begins. */
  next: number | null
}

export interface ProgramOptions {
  /** One that the manifest names. */
  executable: string
  args?: string[]
  input?: string
  /** Runs it in a pseudo-terminal. */
  pty?: boolean
  /** 0 lets it run until it is stopped. */
  timeoutMs?: number
}

/** What a program wrote since it was last read. */
export interface ProgramOutput {
  stdout: string
  stderr: string
  /** Until the last of the output was read. */
  running: boolean
  exitCode?: number
  /** Some was dropped. */
  truncated?: boolean
}
