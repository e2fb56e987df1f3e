/** A Desk's tasks, events and plugins' records, for whoever offers links to them. */
import { foldText } from '@zarvo/basics/fold'
import { DAY } from '@zarvo/basics/time'
import type { CalendarItem, TaskItem } from '@zarvo/content-domain/answers'
import type { RecordResource, WorkResource } from '@zarvo/content-domain/resources'
import { isRecordKind } from '@zarvo/contracts/daemon'
import type { IconPath } from '@zarvo/plugin-sdk/manifest/types'
import type { MentionEntry } from '@zarvo/ui/mention'
import type { ContentNavigation } from '../navigation/index.ts'
import { useCalendarStore, useRecordsStore, useTasksStore } from '../queries/index.ts'
import { type ContentPlugins, type ContentType, contentTypes } from './content-plugins.ts'

/**
 * Limit for one query of tasks or events. Records are listed without it and meet the next limit
 * alone.
 */
const MOST_READ = 200
/**
 * Limit for the entries that one type contributes, not for the whole answer.
 */
const MOST_ENTRIES = 5000
/** How far around now repeating tasks and events are looked for, in days. */
const AROUND = { tasks: [365, 30], events: [90, 180] } as const

interface Nested {
  id: string
  title: string
  parentId: string | null
}

/** What lies under another item of the list is found under its title. */
function nested(items: readonly Nested[]): (item: Nested) => string {
  // Built from the list as given, so a parent that the search text has filtered out is not found.
  // With nothing typed, North under Dig gives 'Dig/North'; after 'north' it is plain 'North'.
  const titles = new Map(items.map(({ id, title }) => [id, title]))
  return ({ title, parentId }) => {
    // One level is looked up: an item under North would get 'North/…', without Dig in front.
    const above = parentId === null ? undefined : titles.get(parentId)
    return above === undefined ? title : `${above}/${title}`
  }
}

function agentTasks(
  items: readonly Pick<TaskItem, 'id' | 'title' | 'parentId'>[],
  group: string,
  icon?: IconPath,
): MentionEntry[] {
  // Paths are prepared from the uncut list, so a parent beyond the limit still lends its title.
  const pathOf = nested(items)
  return items.slice(0, MOST_ENTRIES).map((item) => {
    const { id, title } = item
    return { id, kind: 'task', title, group, path: pathOf(item), ...(icon && { icon }) }
  })
}

/** Occurrences that nobody saved have no identity yet that a link could hold. */
export function agentEvents(
  items: readonly Pick<CalendarItem, 'id' | 'title' | 'revision' | 'start'>[],
  group: string,
  icon?: IconPath,
): MentionEntry[] {
  // Keyed by id, because occurrences of one event can share it; the first saved one in the list
  // gives the entry its day.
  const entries = new Map<string, MentionEntry>()
  for (const { id, title, revision, start } of items) {
    if (revision === null || entries.has(id) || entries.size >= MOST_ENTRIES) continue
    // An all-day start has a date already, a timed one is cut to it. The day in the path, as in
    // '2027-01-04/Dentist', tells events of the same title apart.
    const day = 'date' in start ? start.date : start.dateTime.slice(0, 10)
    const path = `${day}/${title}`
    entries.set(id, { id, kind: 'calendar-event', title, group, path, ...(icon && { icon }) })
  }
  return [...entries.values()]
}

function agentRecords(
  records: readonly Pick<RecordResource, 'id' | 'kind' | 'title' | 'parentId'>[],
  { title: group, icon }: Pick<ContentType, 'title' | 'icon'>,
): MentionEntry[] {
  const pathOf = nested(records)
  return records.slice(0, MOST_ENTRIES).map((record) => {
    const { id, kind, title } = record
    return { id, kind, title, group, path: pathOf(record), icon }
  })
}

export function useTypedEntries({ bridge }: ContentNavigation) {
  const tasks = useTasksStore()
  const calendar = useCalendarStore()
  const records = useRecordsStore()

  /** What a Desk has of the types that plugins offer to mention. A type that can't be read is left out. */
  return async (
    plugins: ContentPlugins,
    { id: workId, homeStoreId: storeId }: Pick<WorkResource, 'id' | 'homeStoreId'>,
    typed: string,
  ): Promise<MentionEntry[]> => {
    const text = typed.trim()
    const needle = foldText(text)
    // Both sides are folded before they are compared. An empty text is contained in any title, so
    // nothing typed keeps the whole list.
    const matching = <Item extends { title: string }>(items: readonly Item[]) =>
      items.filter(({ title }) => foldText(title).includes(needle))
    // The window is worked out anew for each query, so it moves along with the clock. The text is
    // sent only when there is some, and the titles are still checked on return.
    const around = ([before, after]: readonly [number, number]) => ({
      storeId,
      workIds: [workId],
      window: {
        from: new Date(Date.now() - before * DAY).toISOString(),
        to: new Date(Date.now() + after * DAY).toISOString(),
      },
      limit: MOST_READ,
      ...(text && { text }),
    })

    async function read(type: ContentType): Promise<MentionEntry[]> {
      const { kind, title, icon } = type
      if (kind === 'task') {
        const { items } = await tasks.query(bridge, around(AROUND.tasks))
        return agentTasks(matching(items), title, icon)
      }
      if (kind === 'calendar-event') {
        const { items } = await calendar.query(bridge, around(AROUND.events))
        return agentEvents(matching(items), title, icon)
      }
      // Built-in kinds other than the two above get no entries here, nor does a kind that isn't a
      // record's.
      if (type.isBuiltin || !isRecordKind(kind)) return []
      return agentRecords(matching(await records.list(bridge, storeId, workId, kind)), type)
    }

    const types = contentTypes(plugins).filter(({ isMentioned }) => isMentioned)
    // Waits for all reads even if one fails, and keeps the results in the order of the types, not
    // in the order in which they finish.
    const found = await Promise.allSettled(types.map(read))
    return found.flatMap((entries) => (entries.status === 'fulfilled' ? entries.value : []))
  }
}
