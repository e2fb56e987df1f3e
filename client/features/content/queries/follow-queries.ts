import { isOneOf } from '@zarvo/basics/values'
import { CALENDAR_KINDS, isRecordKind, TASK_KINDS } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { watch } from 'vue'
import type { ContentNavigation, FollowedChanges } from '../navigation/index.ts'
import { useCalendarStore, useTasksStore } from './planning.ts'
import { useRecordsStore } from './records-store.ts'

/** After these a Desk is there with all that it holds, or is not. */
const DESK_CHANGES = [
  'archive-work',
  'delete-work',
  'restore-work',
  'place-work',
] as const satisfies ContentCommand['type'][]

type Changed = FollowedChanges['resources'][number]

const ofKinds = (resources: readonly Changed[], kinds: readonly string[]) =>
  resources.filter(({ kind }) => isOneOf(kinds, kind))

/** The Desks of changed items, also those that they have left: they are told of as they stand now. */
function worksOfItems(
  { results }: Pick<ReturnType<typeof useTasksStore | typeof useCalendarStore>, 'results'>,
  changed: readonly Changed[],
): string[] {
  const ids = new Set(changed.map(({ id }) => id))
  const shown = [...results.values()].flatMap(({ answer }): { id: string; workId: string }[] =>
    answer.items.filter(({ id }) => ids.has(id)),
  )
  return [...changed, ...shown].map(({ workId }) => workId)
}

/**
 * Has tasks, events and records read anew once they may have changed. Whoever writes them invalidates
 * their Desks itself, since only the writer knows those. Answers how to stop.
 */
export function followQueries(navigation: ContentNavigation): () => void {
  const tasks = useTasksStore()
  const calendar = useCalendarStore()
  const records = useRecordsStore()
  const byOwner = [tasks, calendar, records]

  const endings = [
    navigation.onSave(({ commands }) => {
      const works = commands.flatMap(({ type, id }) => (isOneOf(DESK_CHANGES, type) ? id : []))
      for (const store of byOwner) store.invalidate(works)
    }),

    navigation.onFollow(({ resources }) => {
      const isDefaults = ({ kind, parentId }: Changed) =>
        kind === 'task-settings' && parentId === null
      if (resources.some(isDefaults)) tasks.invalidateAll()
      else tasks.invalidate(worksOfItems(tasks, ofKinds(resources, TASK_KINDS)))
      calendar.invalidate(worksOfItems(calendar, ofKinds(resources, CALENDAR_KINDS)))
      const changedRecords = resources.filter(({ kind }) => isRecordKind(kind))
      records.invalidate(changedRecords.map(({ workId }) => workId))
    }),

    navigation.onSkip(({ workIds }) => {
      for (const store of byOwner) store.invalidate(workIds)
    }),

    // What others archive, delete or bring back comes and goes with its Desk.
    watch(
      () => navigation.activeWorks.map(({ id }) => id),
      (now, before) => {
        const [held, former] = [new Set(now), new Set(before)]
        const works = [
          ...now.filter((id) => !former.has(id)),
          ...before.filter((id) => !held.has(id)),
        ]
        for (const store of byOwner) store.invalidate(works)
      },
    ),
  ]
  return () => {
    for (const end of endings) end()
  }
}
