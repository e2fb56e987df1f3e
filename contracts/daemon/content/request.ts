/**
 * Every call on the content of the stores: a `method` and its parameters. The window sends it, the
 * shell checks it and hands it to the local service.
 */

import { jsonObject, plainCopy } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { type BaseRecordsQuery, parseBaseRecordsQuery } from './base-views.ts'
import { type CalendarQuery, parseCalendarQuery } from './calendar-query.ts'
import {
  type CommentsQuery,
  type ConnectedQuery,
  type FileTextQuery,
  fileTextQuery,
  parseCommentsQuery,
  parseConnectedQuery,
  parseRelationsQuery,
  type RecordsQuery,
  recordsQuery,
  type RelationsQuery,
} from './content-queries.ts'
import { distinct, type ListCheck, listCheck } from './family-checks.ts'
import { checkFields, type FieldCheck, type FieldChecks, optional } from './field-checks.ts'
import {
  base64Bytes,
  type ContentReference,
  contentId,
  MAX_OPEN_DOCUMENTS,
  reference,
} from './identity.ts'
import { type ContentOperation, parseContentOperation } from './operation.ts'
import { parseTaskQuery, type TaskQuery } from './task-query.ts'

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
  /**
   * What was saved after a place in the store's change feed. Items whose shared documents the asker
   * has open come without their text: it follows that by itself.
   */
  changes: { storeId: string; after: number; open?: string[] }
}

export type ContentMethod = keyof ContentParameters

/** The request of one method, or of any. */
export type ContentRequest<Method extends ContentMethod = ContentMethod> = {
  [Name in Method]: { method: Name } & ContentParameters[Name]
}[Method]

const openDocuments: ListCheck = listCheck('A list of open documents')

const item: FieldCheck = (value) => reference(value)

/**
 * One query over several stores: its parts may differ in their store and Desks alone, and only the
 * first carries the page's cursor.
 */
function acrossStores(parse: (value: unknown) => TaskQuery | CalendarQuery): FieldCheck {
  const shared = (part: TaskQuery | CalendarQuery | undefined) =>
    JSON.stringify({ ...part, storeId: undefined, workIds: undefined, cursor: undefined })
  return (value) => {
    if (!Array.isArray(value) || value.length < 2 || value.length > 32) {
      throw new Error('A query across stores names 2 to 32 stores.')
    }
    const parts = value.map((part) => parse(part))
    if (!distinct(parts.map(({ storeId }) => storeId))) throw new Error('Each store answers once.')
    const [first, ...others] = parts
    if (others.some((part) => part.cursor !== undefined || shared(part) !== shared(first))) {
      throw new Error("The stores' parts must be one query.")
    }
  }
}

/** By method: its parameters, in the order in which they are checked. */
const METHODS: { [Method in ContentMethod]: FieldChecks<ContentParameters[Method]> } = {
  home: {},
  homes: {},
  // The sync writer's commands are no part of a request.
  apply: { operation: (value) => parseContentOperation(value) },
  read: { reference: item },
  versions: { reference: item },
  download: { reference: (value) => reference(value, true) },
  resolve: { reference: item },
  list: {
    storeId: contentId,
    parentId: (value) => {
      if (value !== null) contentId(value)
    },
    after: optional(contentId),
  },
  pending: { storeId: contentId },
  trash: { storeId: contentId },
  predicates: { storeId: contentId },
  'rebuild-links': { storeId: contentId },
  relations: { query: parseRelationsQuery },
  connected: { query: parseConnectedQuery },
  comments: { query: parseCommentsQuery },
  purge: { storeId: contentId, workId: contentId },
  tasks: { query: parseTaskQuery },
  calendar: { query: parseCalendarQuery },
  'base-records': { query: parseBaseRecordsQuery },
  'tasks-across': { queries: acrossStores(parseTaskQuery) },
  'calendar-across': { queries: acrossStores(parseCalendarQuery) },
  records: { query: recordsQuery },
  'file-text': { query: fileTextQuery },
  'discard-pending': { storeId: contentId, operationId: contentId },
  'document-state': {
    storeId: contentId,
    id: contentId,
    stateVector: optional((value) => base64Bytes(value, 64 * 1024, 'A state vector')),
  },
  changes: {
    storeId: contentId,
    after: (value) => {
      if (!isWhole(value, 0)) throw new Error('Invalid content change cursor.')
    },
    open: optional((value) => {
      openDocuments(value, MAX_OPEN_DOCUMENTS)
      value.forEach(contentId)
    }),
  },
}

function isMethod(value: unknown): value is ContentMethod {
  return typeof value === 'string' && Object.hasOwn(METHODS, value)
}

/**
 * A separate copy of a request, as it was sent. Its size is for the sender to measure: the JSON text
 * that it hands on may hold `MAX_CONTENT_REQUEST_BYTES`.
 */
export function parseContentRequest(value: unknown): ContentRequest {
  if (!jsonObject(value)) throw new Error('Choose a content request.')
  if (!isMethod(value.method)) throw new Error('Unknown content request.')
  checkFields(value, ['method'], METHODS[value.method])
  return plainCopy(value as ContentRequest)
}
