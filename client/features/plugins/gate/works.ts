/** The Desks that plugins are told of, in pages. */
import { foldText } from '@zarvo/basics/fold'
import { jsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import type { PluginWork } from '@zarvo/plugin-sdk/worker-api'
import type { OfferedWork } from '../manager/services.ts'

const MOST_NAMED = 100

/**
 * Copies field by field, so that anything else in the window's record, such as `personal`, stays
 * out of the answer.
 */
const pluginWork = ({ id, title, icon }: OfferedWork): PluginWork => ({
  id,
  title,
  ...(icon !== undefined && { icon }),
})

export function worksPage(works: readonly OfferedWork[], options: unknown = {}) {
  if (!jsonObject(options)) throw new Error('Choose list options.')
  const { personal, text = '', cursor = '0', limit = 50 } = options
  // Only `true` narrows the list; `false` gives the same Desks as leaving it out.
  if (!isOneOf([undefined, true, false], personal)) throw new Error('Choose list options.')
  if (!hasUnits(text, 0, 200)) throw new Error('Search for at most 200 characters.')
  if (typeof cursor !== 'string' || !/^\d{1,7}$/.test(cursor)) {
    throw new Error('This Desk page belongs to another list.')
  }
  if (!isWhole(limit, 1, 100)) throw new Error('Pages hold 1 to 100 Desks.')

  // Both sides are folded alike before they are compared. An empty text is part of every title and
  // so finds all.
  const wanted = foldText(text.trim())
  const found = works.filter(
    (work) => (!personal || work.personal) && foldText(work.title).includes(wanted),
  )
  // The cursor is an offset into the filtered list, which is built anew for each page. With 120
  // found and a limit of 50, the cursors run '0', '50', '100', and then `next` is null.
  const start = Number(cursor)
  const end = start + limit
  return {
    works: found.slice(start, end).map(pluginWork),
    next: end < found.length ? String(end) : null,
    total: found.length,
  }
}

export function namedWorks(works: readonly OfferedWork[], ids: unknown): PluginWork[] {
  const isList = Array.isArray(ids) && ids.length <= MOST_NAMED
  if (!isList || !ids.every((id) => typeof id === 'string')) {
    throw new Error('Name at most 100 Desks.')
  }
  // Follows the order of `ids`; unknown ones are skipped and repeated ones come back repeated.
  return ids.flatMap((id) => works.filter((work) => work.id === id).map(pluginWork))
}
