/**
 * Finds a text in everything that the person can open. The cloud's search of each store answers, so
 * every device finds the same, whatever it has of the content.
 */
import { foldText } from '@zarvo/basics/fold'
import {
  parseStoreSearchQuery,
  SEARCH_KINDS,
  type StoreSearchHit,
} from '@zarvo/contracts/cloud/search'
import { currentWebLinkPreview } from '@zarvo/contracts/daemon'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import type { IconPath } from '@zarvo/plugin-sdk/manifest/types'
import { compareText, formatDate } from '@zarvo/ui/format'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { ownIcon } from '../icons/index.ts'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import type { WorkContentServices } from '../work-content/index.ts'
import { nearestOccurrence } from './occurrences.ts'
import { type Snippet, snippetAround } from './snippet.ts'

const SHOWN = { usual: 8, most: 50 }

/** The groups of an answer, in their order, with the kinds of what they hold. */
const GROUPS = {
  docs: ['work', 'page', 'folder', 'file', 'web-link'],
  tasks: ['task', 'task-series'],
  events: ['calendar-event', 'calendar-series'],
  /** Of these the kinds are the plugins' own. */
  records: [],
} as const
/** One search names no more kinds. */
const MOST_KINDS = 32

export interface SearchResult {
  id: string
  kind: string
  title: string
  workId: string
  /** The Desk's name. */
  owner: string
  /** Where the text stands, unless it stands in the title. */
  snippet?: Snippet
  picked?: ContentIcon
  image?: string
  /** What a plugin draws its records and events with. */
  icon?: IconPath
  detail?: string
  /** Names an occurrence that was never saved. */
  slot?: string
}

export interface SearchGroup {
  kind: keyof typeof GROUPS
  title: string
  results: SearchResult[]
  /** There are more than these. */
  more: boolean
}

export interface SearchAnswer {
  groups: SearchGroup[]
  /** Something could not be searched now. */
  partial: boolean
}

type Hit = StoreSearchHit & { storeId: string }

export function useContentSearch(
  navigation: ContentNavigation,
  /** What the window's plugins keep, and the way to it. */
  work?: Pick<WorkContentServices, 'recordTypes' | 'eventIcon'>,
) {
  const locale = useLocale()
  const messages = useMessages(contentMessages)

  function resultOf(hit: Hit, needle: string): SearchResult {
    const { id, kind, title, workId, excerpt } = hit
    const item = navigation.resource(id)
    const picked = item ? ownIcon(item) : hit.icon
    const image = item?.kind === 'web-link' && currentWebLinkPreview(item)?.icon
    const type = work?.recordTypes().find((known) => known.kind === kind)
    const icon = kind === 'calendar-event' ? work?.eventIcon() : type?.icon
    const snippet = foldText(title).includes(needle) ? undefined : snippetAround(excerpt, needle)
    return {
      id,
      workId,
      kind: kind === 'work' ? 'overview' : kind,
      title: kind === 'work' ? messages.value.overview : title,
      owner: navigation.resourceTitle(workId) || hit.owner,
      ...(snippet && { snippet }),
      ...(picked && { picked }),
      ...(image && { image }),
      ...(icon && { icon }),
      ...(type && { detail: type.title }),
    }
  }

  /** A repeating task or event is found as one of its occurrences, or not at all. */
  async function occurrenceOf(hit: Hit, needle: string): Promise<SearchResult | undefined> {
    const isTask = hit.kind === 'task-series'
    const found = await nearestOccurrence(navigation, isTask ? 'tasks' : 'calendar', hit)
    if (!found) return undefined
    const { item, day } = found
    const date = { year: 'numeric', month: 'short', day: 'numeric', timeZone: 'UTC' } as const
    return {
      ...resultOf({ ...hit, id: item.id, title: item.title, workId: item.workId }, needle),
      kind: isTask ? 'task' : 'calendar-event',
      ...(day && { detail: formatDate(locale.value, day, date) }),
      ...(item.revision === null && item.occurrence && { slot: item.occurrence.slot }),
    }
  }

  /** Titles that begin with the text come first, then those that hold it. */
  function ranked(results: SearchResult[], needle: string): SearchResult[] {
    const rank = ({ title }: SearchResult) => {
      const place = foldText(title).indexOf(needle)
      return place < 0 ? 2 : Math.min(place, 1)
    }
    return results.toSorted(
      (a, b) => rank(a) - rank(b) || compareText(locale.value, a.title, b.title),
    )
  }

  return {
    /** `limit` is for each group. It never fails: what can't be searched is left out. */
    async query(text: string, limit: number = SHOWN.usual): Promise<SearchAnswer> {
      const needle = foldText(text.trim())
      const own = work?.recordTypes().map(({ kind }) => kind) ?? []
      const kinds = [...SEARCH_KINDS, ...own].slice(0, MOST_KINDS)
      const asked = parseStoreSearchQuery({ text, kinds: kinds.join() })
      if (!asked || needle === '') return { groups: [], partial: false }

      const storeIds = [...new Set(navigation.activeWorks.map(({ homeStoreId }) => homeStoreId))]
      const { cloud } = await import('@zarvo/modules/cloud')
      const pages = await Promise.allSettled(
        storeIds.map(async (storeId) => {
          const { hits } = await cloud.search(storeId, asked)
          return hits.map((hit): Hit => ({ ...hit, storeId }))
        }),
      )
      const hits = pages.flatMap((page) => (page.status === 'fulfilled' ? page.value : []))
      const found = await Promise.allSettled(
        hits.map(async (hit) => ({
          kind: hit.kind,
          result: hit.kind.endsWith('-series')
            ? await occurrenceOf(hit, needle)
            : resultOf(hit, needle),
        })),
      )
      const results = found.flatMap((each) => (each.status === 'fulfilled' ? each.value : []))

      const most = Math.min(SHOWN.most, Math.max(1, limit))
      const names = Object.keys(GROUPS) as (keyof typeof GROUPS)[]
      const groups = names.map((kind) => {
        const held: readonly string[] = kind === 'records' ? own : GROUPS[kind]
        const all = results.flatMap((each) =>
          each.result && held.includes(each.kind) ? each.result : [],
        )
        return {
          kind,
          title: messages.value.search.groups[kind],
          results: ranked(all, needle).slice(0, most),
          more: all.length > most,
        }
      })
      return {
        groups: groups.filter((group) => group.results.length > 0),
        partial: [...pages, ...found].some(({ status }) => status === 'rejected'),
      }
    },
  }
}
