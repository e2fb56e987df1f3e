/** What the content service answers to each content request. */

import type { ViewSummary } from '@zarvo/contracts/daemon/content/base-views'
import type {
  CalendarContent,
  CalendarOccurrenceKey,
  CalendarRecurrence,
  CalendarSpan,
  PlannedTask,
} from '@zarvo/contracts/daemon/content/calendar'
import type { CalendarExternalLink } from '@zarvo/contracts/daemon/content/calendar-external'
import type { CommentAgentRequest, CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { ContentGrantRole } from '@zarvo/contracts/daemon/content/grants'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type {
  ContentOperation,
  ContentOutcome,
  ContentReceipt,
} from '@zarvo/contracts/daemon/content/operation'
import type { UserPredicate } from '@zarvo/contracts/daemon/content/relations'
import type { ConnectedGroupKey } from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentMethod } from '@zarvo/contracts/daemon/content/request'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields } from '@zarvo/contracts/daemon/content/ruzavures'
import type { SharedDocumentFormat } from '@zarvo/contracts/daemon/content/shared-documents'
import type { TaskDates, TaskDependency } from '@zarvo/contracts/daemon/content/task-commands'
import type {
  FixedSchedule,
  TaskOccurrenceKey,
  TaskRecurrence,
  TaskSchedule,
} from '@zarvo/contracts/daemon/content/task-dates'
import type { TaskSettingsAnswer } from '@zarvo/contracts/daemon/content/task-query'
import type { TaskCategory, TaskContent } from '@zarvo/contracts/daemon/content/task-settings'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import type { BaseRecordCounts } from './base-record-counts.ts'
import type {
  ContentDownload,
  ContentEditor,
  ContentHome,
  ContentResource,
  ContentTombstone,
  FileVersion,
  RecordResource,
  ShortcutResolution,
} from './resources.ts'

/** One page of a container's children. */
export interface ContentList {
  resources: ContentResource[]
  /** Continues the listing; absent at its end. */
  next?: string
}

export interface ContentChange {
  receipt: ContentReceipt
  /** The changed items as they stand now. */
  resources: (ContentResource | ContentTombstone)[]
}

export interface ContentChangePage {
  changes: ContentChange[]
  /** Where the next read goes on. */
  cursor: number
}

export interface DocumentState {
  format: SharedDocumentFormat
  /** An update in base64 that holds the document, or what the asker lacks of it. */
  state: string
  revision: number
}

/** A Desk that items of an answer belong to. */
export interface ContentOwner {
  workId: string
  title: string
}

/** A page of an answer that is read by its cursor; null at the end. */
interface Page<Item> {
  items: Item[]
  next: string | null
}

export interface TaskBlocker extends TaskDependency {
  title: string
  satisfied: boolean
}

export interface TaskItem extends Omit<TaskContent, 'description'>, TaskDates {
  id: string
  workId: string
  parentId: string
  category: TaskCategory
  stateId: string
  overdue: boolean
  subtasks?: { done: number; total: number }
  blockers: TaskBlocker[]
  occurrence?: TaskOccurrenceKey & { successorId?: string }
  skippedAt?: string
  /** Null for an occurrence that is not saved yet. */
  revision: number | null
  createdAt: string
  updatedAt: string
  /** What follows comes only with the query's `details`. */
  description?: RichDocument
  editedBy?: ContentEditor
  recurrence?: TaskRecurrence
  schedule?: TaskSchedule
}

export interface TaskPage extends Page<TaskItem>, TaskSettingsAnswer {
  owners: ContentOwner[]
}

export interface CalendarItem extends CalendarContent, CalendarSpan {
  id: string
  workId: string
  /** With their present titles and states. */
  tasks: (PlannedTask & { title: string; category: TaskCategory })[]
  external?: CalendarExternalLink[]
  occurrence?: CalendarOccurrenceKey
  revision: number | null
  updatedAt: string
}

export interface CalendarSeriesItem {
  id: string
  recurrence: CalendarRecurrence
  segments: {
    id: string
    from: string | null
    schedule: FixedSchedule
    external?: CalendarExternalLink[]
  }[]
}

export interface CalendarPage extends Page<CalendarItem> {
  /** The series that the page's occurrences belong to. */
  series: CalendarSeriesItem[]
  owners: ContentOwner[]
}

export interface BaseRecord {
  id: string
  baseId: string
  title: string
  titleMentions?: TitleMention[]
  ruzavures: string[]
  fields: RecordFields
  revision: number
  createdAt: string
  updatedAt: string
}

export interface BaseRecordPage extends Page<BaseRecord> {
  total: number
  /** Null where no record holds a number. */
  summary?: Record<ViewSummary['op'], number | null>
  counts?: BaseRecordCounts
}

export interface RecordPage {
  resources: RecordResource[]
  owners: ContentOwner[]
  next: string | null
}

/** What other content a relation follows from. */
export type RelationProvenance =
  | 'task-dependency'
  | 'task-parent'
  | 'canvas-card'
  | 'canvas-connection'
  | 'calendar-task'
  | 'calendar-desk'

/** One end of a relation; a deleted or unreadable one carries nothing else. */
export type RelationEnd =
  | { ref: ContentReference; available: true; kind: string; title: string; workId: string }
  | { ref: ContentReference; available: false }

export interface RelationEntry {
  id: string
  subject: ContentReference
  object: ContentReference
  predicate: string
  label: string
  inverseLabel: string
  direction: 'incoming' | 'outgoing'
  ends: { subject: RelationEnd; object: RelationEnd }
  /** A link written in a document, the person, or the named agent. */
  addedBy: 'document' | 'user' | { label: string }
  provenance?: RelationProvenance
  /** The item that the relation is made on. */
  via?: RelationEnd
  evidence?: {
    source: ContentReference
    quote: Pick<TextQuote, 'exact' | 'prefix' | 'suffix'>
    /** Whether the source still holds the quote. */
    found: boolean
  }
  /** Only of relations that can be removed. */
  revision?: number
}

export interface ConnectedItem {
  ref: ContentReference
  kind: string
  title: string
  workId: string
  /** The records that the item is reached through. */
  through: { ref: ContentReference; title: string }[]
}

export interface ConnectedGroup extends Page<ConnectedItem> {
  key: ConnectedGroupKey
  label?: string
  /** How many items the group holds in all. */
  count: number
}

export interface ConnectedResult {
  groups: ConnectedGroup[]
  /** By the id of each directly related item, the group it belongs under. */
  direct: Record<string, ConnectedGroupKey>
}

export interface PredicateEntry extends UserPredicate {
  source: 'core' | 'native' | 'plugin' | 'user'
  /** False while the plugin that declares it is off. */
  available: boolean
  /** How many relations use it. */
  usage: number
}

export interface CommentThreadEntry {
  id: string
  resourceId: string
  anchor: CommentAnchor
  revision: number
  createdAt: string
  resolvedAt?: string
  resolvedBy?: string
}

export interface CommentEntry {
  id: string
  threadId: string
  authorId: string
  body: RichDocument
  /** When each reaction was added, by the reaction, a colon and the account id. */
  reactions: Record<string, string>
  agent?: CommentAgentRequest
  editedBy?: ContentEditor
  revision: number
  createdAt: string
  editedAt?: string
  deletedAt?: string
}

export interface CommentList {
  /** The viewer's account and role on the item. */
  account?: string
  role?: ContentGrantRole
  threads: { thread: CommentThreadEntry; comments: CommentEntry[] }[]
}

export interface ContentAnswers {
  home: ContentHome
  homes: ContentHome[]
  apply: ContentOutcome
  read: ContentResource
  versions: FileVersion[]
  download: ContentDownload
  resolve: ShortcutResolution
  list: ContentList
  pending: { operation: ContentOperation }[]
  trash: ContentResource[]
  predicates: PredicateEntry[]
  'rebuild-links': null
  relations: Page<RelationEntry>
  connected: ConnectedResult
  comments: CommentList
  purge: null
  tasks: TaskPage
  calendar: CalendarPage
  'base-records': BaseRecordPage
  'tasks-across': TaskPage
  'calendar-across': CalendarPage
  records: RecordPage
  'file-text': { hits: { id: string; excerpt: string }[] }
  'discard-pending': null
  'document-state': DocumentState
  changes: ContentChangePage
}

/** The answer to one method, as in `ContentAnswer<'list'>`. */
export type ContentAnswer<Method extends ContentMethod> = ContentAnswers[Method]
