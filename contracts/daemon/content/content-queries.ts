/** The queries that content requests alone carry: relations, connected items, comments, records. */

import { keyCheck, plainCopy } from '@zarvo/basics/json'
import { isBlank } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { distinct } from './family-checks.ts'
import { checkFields, type FieldChecks, optional } from './field-checks.ts'
import {
  type ContentReference,
  contentId,
  isRecordKind,
  MAX_RECORD_PAGE,
  type RecordKind,
  text,
} from './identity.ts'
import { isPredicateCode, RELATION_LIMITS, relationReference } from './relations.ts'
import { type ContentOwnerScope, ownerScope } from './task-query.ts'

/** The relations of one item. */
export interface RelationsQuery {
  ref: ContentReference
  direction: 'incoming' | 'outgoing' | 'all'
  predicate?: string
  /**
   * Has the form of a content id, not of a page number or offset.
   */
  cursor?: string
  limit?: number
}

export const CONNECTED_GROUPS = [
  'meetings',
  'tasks',
  'desks',
  'notes',
  'canvases',
  'files',
  'records',
  'mentions',
] as const

/** What an item is connected through; records go by their main Ruzavure. */
export type ConnectedGroupKey = (typeof CONNECTED_GROUPS)[number] | `ruzavure:${string}`

/** What reaches an item through the records it is linked with. */
export interface ConnectedQuery {
  ref: ContentReference
  /** Without one, every group with its first items. */
  group?: ConnectedGroupKey
  /** Pages one group. */
  cursor?: string
  /**
   * Bounded by the same page limit as a relations query.
   */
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
  /**
   * Must be a content id when given.
   */
  after?: string
  text?: string
  limit?: number
}

export interface FileTextQuery {
  storeId: string
  ids: string[]
  text: string
}

/**
 * Relations and connected queries share this check, so an unknown key in either gives the same
 * sentence.
 */
const relationRecord = keyCheck('Unsupported relation fields.')

/**
 * An absent limit passes, and no default is filled in here. `items` is the noun that ends the
 * sentence, so that each query names what it pages.
 */
function relationPage(limit: unknown, items: string): void {
  if (limit !== undefined && !isWhole(limit, 1, RELATION_LIMITS.maxPage)) {
    throw new Error(`Choose a page of 1–${RELATION_LIMITS.maxPage} ${items}.`)
  }
}

export function parseRelationsQuery(value: unknown): RelationsQuery {
  // Unknown keys are refused before any value is looked at. The result is still untyped, which is
  // why each field is checked below.
  const query = relationRecord(value, ['ref', 'direction', 'predicate', 'cursor', 'limit'])
  relationReference(query.ref)
  if (!isOneOf(['incoming', 'outgoing', 'all'], query.direction)) {
    throw new Error('Choose incoming, outgoing or all relations.')
  }
  if (query.predicate !== undefined && !isPredicateCode(query.predicate)) {
    throw new Error('Choose a predicate code.')
  }
  if (query.cursor !== undefined) contentId(query.cursor)
  relationPage(query.limit, 'relations')
  // The cast rests on the checks above: a field added to the interface needs a check here too,
  // since the compiler won't ask for one.
  return plainCopy(value as RelationsQuery)
}

/**
 * A record group needs 1 to 64 letters, digits or hyphens after the colon: "ruzavure:book-2"
 * passes, while "ruzavure:" alone and "ruzavure:a b" do not.
 */
function isConnectedGroup(value: unknown): value is ConnectedGroupKey {
  return (
    isOneOf(CONNECTED_GROUPS, value) ||
    (typeof value === 'string' && /^ruzavure:[A-Za-z0-9-]{1,64}$/.test(value))
  )
}

export function parseConnectedQuery(value: unknown): ConnectedQuery {
  const query = relationRecord(value, ['ref', 'group', 'cursor', 'limit'])
  relationReference(query.ref)
  if (query.group !== undefined && !isConnectedGroup(query.group)) {
    throw new Error('Choose a connected group.')
  }
  if (query.cursor !== undefined) {
    // Without a group the answer spans several lists, so one cursor could not say which of them to
    // continue. This is tested before the cursor's own form, so a lone cursor gets this sentence
    // even if it is malformed.
    if (query.group === undefined) throw new Error('A cursor pages one connected group.')
    contentId(query.cursor)
  }
  relationPage(query.limit, 'items')
  return plainCopy(value as ConnectedQuery)
}

const commentRecord = keyCheck('Unsupported comment fields.')

export function parseCommentsQuery(value: unknown): CommentsQuery {
  const { storeId, resourceId, resolved } = commentRecord(value, [
    'storeId',
    'resourceId',
    'resolved',
  ])
  contentId(storeId)
  contentId(resourceId)
  // Absent and false both pass and stay distinct in the copy; a string such as "true" is refused,
  // not converted.
  if (resolved !== undefined && typeof resolved !== 'boolean') {
    throw new Error('Say whether to include resolved threads.')
  }
  return plainCopy(value as CommentsQuery)
}

/**
 * Each field maps to a check that throws on a bad value. Those wrapped in `optional` may be left
 * out; the store, the owner scope and the kinds may not.
 */
const RECORDS_QUERY: FieldChecks<RecordsQuery> = {
  limit: optional((value) => {
    if (!isWhole(value, 1, MAX_RECORD_PAGE)) throw new Error('Ask for 1 to 1000 records.')
  }),
  storeId: contentId,
  workIds: ownerScope,
  // An empty list is refused, so it can't be used to mean every kind. Naming one kind twice is
  // refused as well, even though both entries are valid.
  kinds: (value) => {
    if (
      !Array.isArray(value) ||
      value.length < 1 ||
      value.length > 4 ||
      !value.every(isRecordKind) ||
      !distinct(value)
    ) {
      throw new Error('Choose one to 4 plugin record kinds.')
    }
  },
  after: optional(contentId),
  text: optional((value) => text(value, 500)),
}

/**
 * Gives nothing back, unlike the parsers above: the caller goes on with the value it passed in.
 */
export function recordsQuery(value: unknown): void {
  checkFields(value, [], RECORDS_QUERY)
}

const FILE_TEXT_QUERY: FieldChecks<FileTextQuery> = {
  storeId: contentId,
  ids: (value) => {
    // An empty list passes, and so does an id that is repeated; the bound is on the number of
    // entries.
    if (!Array.isArray(value) || value.length > 200) throw new Error('Choose at most 200 files.')
    for (const id of value) contentId(id)
  },
  text: (value) => {
    if (typeof value !== 'string' || isBlank(value)) throw new Error('Enter text to search for.')
    // Calls the imported `text` check, not this function: a property's name is not in scope inside
    // its value.
    text(value, 500)
  },
}

export function fileTextQuery(value: unknown): void {
  checkFields(value, [], FILE_TEXT_QUERY)
}
