/**
 * Every call on the content of the stores: a `method` and its parameters. The window sends it, the
 * shell checks it and hands it to the local service.
 */

import type { BaseRecordsQuery } from './base-views.ts'
import type { CalendarQuery } from './calendar-query.ts'
import type { ContentReference, RecordKind } from './identity.ts'
import type { ContentOperation } from './operation.ts'
import type { ContentOwnerScope, TaskQuery } from './task-query.ts'

/** The relations of one item. */
export interface RelationsQuery {
  ref: ContentReference
  direction: 'incoming' | 'outgoing' | 'all'
  predicate?: string
  cursor?: string
  limit?: number
}

export type ConnectedGroupKey =
  | 'meetings'
  | 'tasks'
  | 'desks'
  | 'notes'
  | 'canvases'
  | 'files'
  | 'records'
  | 'mentions'
  | `ruzavure:${string}`

/** What reaches an item through the records it is linked with. */
export interface ConnectedQuery {
  ref: ContentReference
  /** Without one, every group with its first items. */
  group?: ConnectedGroupKey
  /** Pages one group. */
  cursor?: string
  limit?: number
}

export interface CommentsQuery {
  storeId: string
  resourceId: string
  /** Also the resolved threads. */
  resolved?: boolean
}

/** Plugin records. */
export interface RecordsQuery {
  storeId: string
  workIds: ContentOwnerScope
  kinds: RecordKind[]
  after?: string
  text?: string
  limit?: number
}

export interface FileTextQuery {
  storeId: string
  ids: string[]
  text: string
}

type None = Record<never, never>

/** The parameters of each method. */
export interface ContentParameters {
  /** The personal home of this device. */
  home: None
  /** Every home of this device. */
  homes: None
  apply: { operation: ContentOperation }
  read: { reference: ContentReference }
  versions: { reference: ContentReference }
  download: { reference: Required<ContentReference> }
  /** What a shortcut stands for. */
  resolve: { reference: ContentReference }
  /** One page of a container; null lists the store's top level. */
  list: { storeId: string; parentId: string | null; after?: string }
  /** The operations that the local service retains for a store. */
  pending: { storeId: string }
  trash: { storeId: string }
  predicates: { storeId: string }
  'rebuild-links': { storeId: string }
  relations: { query: RelationsQuery }
  connected: { query: ConnectedQuery }
  comments: { query: CommentsQuery }
  /** Erases what lies in the trash for good. */
  purge: { storeId: string; workId: string }
  tasks: { query: TaskQuery }
  calendar: { query: CalendarQuery }
  'base-records': { query: BaseRecordsQuery }
  /** One query over several stores: the parts differ in their store and Desks alone. */
  'tasks-across': { queries: TaskQuery[] }
  'calendar-across': { queries: CalendarQuery[] }
  records: { query: RecordsQuery }
  'file-text': { query: FileTextQuery }
  'discard-pending': { storeId: string; operationId: string }
  /** The shared document of an item; with a state vector, only what its holder lacks. */
  'document-state': { storeId: string; id: string; stateVector?: string }
  /** What was saved after a place in the store's change feed. */
  changes: { storeId: string; after: number }
}

export type ContentMethod = keyof ContentParameters

/** The request of one method, or of any. */
export type ContentRequest<Method extends ContentMethod = ContentMethod> = {
  [Name in Method]: { method: Name } & ContentParameters[Name]
}[Method]
