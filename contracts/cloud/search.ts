/** Searching one content store: for a text, or for what changed last. */

import { jsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isUuid, isWhole } from '@zarvo/basics/values'
import type { ContentIcon } from '../daemon/content/icons.ts'

/** A repeating task or event is found through its series, a Desk through its Overview. */
export const SEARCH_KINDS = [
  'work',
  'page',
  'folder',
  'file',
  'web-link',
  'task',
  'task-series',
  'calendar-event',
  'calendar-series',
] as const

/** The kinds that are listed by their last change. */
export const RECENT_KINDS = ['page', 'file', 'web-link', 'canvas'] as const

const MAX_TEXT = 200
const MAX_KINDS = 32
const MAX_HITS = 50

export interface StoreSearchQuery {
  /** Empty when the latest changes are asked for. */
  text: string
  kinds: string[]
  limit: number
  /** The one Desk to search. */
  workId?: string
  order?: 'recent'
}

/** A query as it stands in an address. */
export interface StoreSearchInput {
  text?: string
  /** Joined by commas. */
  kinds?: string
  limit?: string
  workId?: string
  order?: string
}

export interface StoreSearchHit {
  id: string
  kind: string
  title: string
  workId: string
  /** The title of the Desk. */
  owner: string
  excerpt: string
  icon?: ContentIcon
  updatedAt?: string
}

export interface StoreSearchPage {
  hits: StoreSearchHit[]
}

export const isSyncResourceId = isUuid

export function isSyncKind(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z][a-z0-9:./-]{0,140}$/.test(value)
}

/** The query in one form, or nothing when it cannot be searched for. */
export function parseStoreSearchQuery(input: StoreSearchInput): StoreSearchQuery | undefined {
  if (!holdsTexts(input)) return undefined
  const { workId, order } = input
  const text = input.text?.trim() ?? ''
  const kinds = input.kinds?.split(',') ?? []
  const limit = Number(input.limit ?? MAX_HITS)
  const recent = order === 'recent'
  if (
    (order !== undefined && !recent) ||
    recent !== (text === '') ||
    !hasUnits(text, 0, MAX_TEXT) ||
    /[\x00-\x1f]/.test(text) ||
    kinds.length < 1 ||
    kinds.length > MAX_KINDS ||
    !kinds.every(recent ? isRecentKind : isSearchKind) ||
    (workId !== undefined && !isSyncResourceId(workId)) ||
    !isWhole(limit, 1, MAX_HITS)
  ) {
    return undefined
  }
  return {
    text,
    kinds: [...new Set(kinds)].sort(),
    limit,
    ...(workId !== undefined && { workId }),
    ...(recent && { order }),
  }
}

/** An address that names a value twice gives a list in place of a text. */
function holdsTexts(input: unknown): boolean {
  return (
    jsonObject(input) &&
    Object.values(input).every((value) => value === undefined || typeof value === 'string')
  )
}

function isRecentKind(kind: string): boolean {
  return isOneOf(RECENT_KINDS, kind)
}

function isSearchKind(kind: string): boolean {
  return isSyncKind(kind) && (isOneOf(SEARCH_KINDS, kind) || kind.startsWith('plugin:'))
}
