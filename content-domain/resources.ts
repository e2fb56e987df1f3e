/**
 * The records of a content store as the window and the engine share them. Everything a store keeps
 * is one `ContentResource`, told apart by its `kind`; the fields of each kind are those that the
 * commands' own checks accept, so a part of a record can be sent back in a command as it is.
 */

import type { JsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type { BaseView } from '@zarvo/contracts/daemon/content/base-views'
import type {
  CalendarContent,
  CalendarDuration,
  CalendarEvent,
  CalendarOccurrenceKey,
  CalendarRecurrence,
} from '@zarvo/contracts/daemon/content/calendar'
import type { CalendarExternalLink } from '@zarvo/contracts/daemon/content/calendar-external'
import type {
  CanvasGraph,
  CanvasPreset,
  EventReference,
} from '@zarvo/contracts/daemon/content/canvas'
import type { CommentAgentRequest, CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { AgentProfile } from '@zarvo/contracts/daemon/content/desk-agent'
import type { ContentGrants } from '@zarvo/contracts/daemon/content/grants'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import type { ContentReference, RecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { RelationEvidence, UserPredicate } from '@zarvo/contracts/daemon/content/relations'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields, Ruzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import type {
  TaskDependency,
  TaskTemplateNode,
  NewTask,
} from '@zarvo/contracts/daemon/content/task-commands'
import type {
  FixedSchedule,
  TaskOccurrenceKey,
  TaskRecurrence,
  TaskSchedule,
} from '@zarvo/contracts/daemon/content/task-dates'
import type { TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import type { WebLinkPreview } from '@zarvo/contracts/daemon/content/web-links'
import type {
  WorkRecordView,
  WorkTaskView,
  WorkViewSource,
} from '@zarvo/contracts/daemon/content/work-views'

export type { ContentReference }

/** An agent that changed an item last; a person's next change removes it. */
export interface ContentEditor {
  kind: 'agent'
  label: string
}

/** What every item of a store has, whatever its kind. */
interface ResourceOf<Kind extends string> {
  id: string
  kind: Kind
  /** The store that the item lives in; every read and write of it goes there. */
  homeStoreId: string
  /** The Desk or base that the item belongs to; a Desk's own is its `id`. */
  workId: string
  /** The item that holds this one; null for a Desk. */
  parentId: string | null
  /** The access policy in force. */
  policyId: string
  /** Whether the item carries a policy of its own or takes its parent's. */
  policySource: 'own' | 'parent'
  /** Empty for a shortcut, which shows its original's. */
  title: string
  titleMentions?: TitleMention[]
  /** 0 for an item that the window foresees and no store has saved yet. */
  revision: number
  createdAt: string
  updatedAt: string
  deletedAt?: string
  editedBy?: ContentEditor
}

/** A Desk, or a base when `container` says so; with a profile it is an agent. */
export interface WorkResource extends ResourceOf<'work'> {
  overview: RichDocument
  container?: 'base'
  /** The cloud's id of the teamspace that the Desk sits in. */
  teamspaceId?: string
  archivedAt?: string
  agent?: AgentProfile
  icon?: ContentIcon
}

export interface FolderResource extends ResourceOf<'folder'> {
  document?: RichDocument
  icon?: ContentIcon
}

/** A note; in a base, a record. */
export interface PageResource extends ResourceOf<'page'> {
  document: RichDocument
  /** The Ruzavures that a record carries, its main one first. */
  ruzavures?: string[]
  fields?: RecordFields
  /** The calendar event whose note this is. */
  event?: EventReference
  icon?: ContentIcon
}

export interface FileVersion {
  id: string
  /** Counts a file's versions from 1. */
  number: number
  mediaType: string
  /** Bytes. */
  size: number
  createdAt: string
}

export interface FileResource extends ResourceOf<'file'> {
  currentVersion: FileVersion
}

export interface CanvasResource extends ResourceOf<'canvas'> {
  preset: CanvasPreset
  graph: CanvasGraph
}

export interface ShortcutResource extends ResourceOf<'shortcut'> {
  target: ContentReference
  /** For an overlay: the workspace Desk or folder that it shows in. */
  place?: ContentReference
}

export interface WebLinkResource extends ResourceOf<'web-link'> {
  url: string
  /** The person named the link; otherwise its title follows the address and the preview. */
  named?: true
  preview?: WebLinkPreview
}

/** A saved view that stands in a Desk. */
export type WorkViewResource = ResourceOf<'work-view'> &
  (
    | ({ source: 'tasks' } & WorkTaskView)
    | ({ source: Exclude<WorkViewSource, 'tasks'> } & WorkRecordView)
  )

export interface RuzavureResource extends ResourceOf<'ruzavure'>, Ruzavure {}

/** A saved view of a base. */
export interface ViewResource extends ResourceOf<'view'>, BaseView {}

export interface PolicyResource extends ResourceOf<'policy'> {
  grants: ContentGrants
  /** The teamspace whose own policy this is. */
  teamspace?: string
}

/** The kinds of item that a Desk or base lists as its contents. */
export type CatalogueResource =
  | FolderResource
  | PageResource
  | FileResource
  | CanvasResource
  | ShortcutResource
  | WebLinkResource
  | WorkViewResource
  | RuzavureResource
  | ViewResource

export interface TaskResource extends ResourceOf<'task'>, NewTask {
  dependencies: TaskDependency[]
  /** The open state that a closed task returns to. */
  reopenStateId?: string
  /** The place in its series of a task that was once projected. */
  occurrence?: TaskOccurrenceKey
  /** The next occurrence, made when this one was done or skipped. */
  successorId?: string
  skippedAt?: string
  completedAt?: string
}

/** A Desk's own settings, or the defaults of a teamspace or of the person. */
export interface TaskSettingsResource extends ResourceOf<'task-settings'> {
  settings: TaskSettings
  teamspace?: string
}

/** A stretch of a series under one schedule and template, up to where the next one begins. */
export interface SeriesSegment {
  id: string
  /** The first slot of the stretch; null in the first segment. */
  from: string | null
  /** Slots whose occurrences were deleted one by one. */
  removed: string[]
  /** Where the stretch ended early, when the series was stopped and went on later. */
  stopped?: string
}

export interface TaskSeriesSegment extends SeriesSegment {
  schedule: TaskSchedule
  nodes: TaskTemplateNode[]
}

export interface TaskSeriesResource extends ResourceOf<'task-series'> {
  recurrence: TaskRecurrence
  segments: TaskSeriesSegment[]
  /** The slot from which nothing follows. */
  stopped?: string
}

export interface CalendarEventResource extends ResourceOf<'calendar-event'>, CalendarEvent {
  external?: CalendarExternalLink[]
  occurrence?: CalendarOccurrenceKey
}

export interface CalendarSeriesSegment extends SeriesSegment, CalendarContent {
  schedule: FixedSchedule
  duration: CalendarDuration
  external?: CalendarExternalLink[]
}

export interface CalendarSeriesResource extends ResourceOf<'calendar-series'> {
  recurrence: CalendarRecurrence
  segments: CalendarSeriesSegment[]
  stopped?: string
}

export interface CommentThreadResource extends ResourceOf<'comment-thread'> {
  anchor: CommentAnchor
  resolvedAt?: string
  /** An account id. */
  resolvedBy?: string
}

/** Its `parentId` names the thread. */
export interface CommentResource extends ResourceOf<'comment'> {
  authorId: string
  body: RichDocument
  /** When each reaction was added, by the reaction, a colon and the account id. */
  reactions: Record<string, string>
  agent?: CommentAgentRequest
  editedAt?: string
}

export interface RelationResource extends ResourceOf<'relation'> {
  subject: ContentReference
  predicate: string
  object: ContentReference
  evidence?: RelationEvidence
}

export interface RelationPredicatesResource extends ResourceOf<'relation-predicates'> {
  predicates: UserPredicate[]
}

/** A plugin's record; its type's schema says what its fields hold. */
export interface RecordResource extends ResourceOf<RecordKind> {
  fields: JsonObject
}

export type ContentResource =
  | WorkResource
  | CatalogueResource
  | PolicyResource
  | TaskResource
  | TaskSeriesResource
  | TaskSettingsResource
  | CalendarEventResource
  | CalendarSeriesResource
  | CommentThreadResource
  | CommentResource
  | RelationResource
  | RelationPredicatesResource
  | RecordResource

export type ContentKind = ContentResource['kind']

/** The item of one kind, as in `ContentResourceOf<'page'>`. */
export type ContentResourceOf<Kind extends ContentKind> = Extract<ContentResource, { kind: Kind }>

/** What the change feed says of a deleted item, whose content stays behind. */
export type ContentTombstone = Pick<
  ContentResource,
  'id' | 'kind' | 'homeStoreId' | 'workId' | 'parentId' | 'revision'
> & { deletedAt: string; title?: undefined }

/** A store that this device holds: the person's own, or a workspace's. */
export interface ContentHome {
  storeId: string
  /** The personal store's General, where things go when nothing else is chosen. */
  inboxId: string
  policy: { id: string; audience: 'only-me' | 'workspace' }
  /** The store's registry of relation predicates. */
  predicatesId: string
}

export interface ContentDownload {
  /** The version that the bytes belong to, which may not be the one asked for. */
  version: FileVersion
  base64: string
}

/** What a shortcut stands for, or why that cannot be shown. */
export type ShortcutResolution =
  | { status: 'readable'; resource: ContentResource }
  | { status: 'deleted' | 'hidden' | 'unavailable'; resource?: undefined }

export const CATALOGUE_KINDS = [
  'folder',
  'page',
  'file',
  'canvas',
  'shortcut',
  'web-link',
  'work-view',
  'ruzavure',
  'view',
] as const satisfies readonly CatalogueResource['kind'][]

export function isCatalogueKind(kind: string): kind is CatalogueResource['kind'] {
  return isOneOf(CATALOGUE_KINDS, kind)
}

export function isCatalogueResource(resource: ContentResource): resource is CatalogueResource {
  return isCatalogueKind(resource.kind)
}

/** Names one version of a file among all stores. */
export function contentVersionKey(version: Required<ContentReference>): string {
  return `${version.storeId}:${version.resourceId}:${version.versionId}`
}

/** The type of drag data that holds the dragged item's id. */
export const CONTENT_RESOURCE_DRAG = 'application/x-zarvo-content-resource'
