import { isOneOf } from '@zarvo/basics/values'
import {
  CALENDAR_KINDS,
  isCommentCommand,
  isRecordKind,
  isRelationCommand,
  TASK_KINDS,
} from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { watch } from 'vue'
import type { ContentNavigation, FollowedChanges } from '../navigation/index.ts'
import { useCalendarStore, useTasksStore } from './planning.ts'
import { useRecordsStore } from './records-store.ts'
import { useRelationsStore } from './relations-store.ts'

/** While somebody types, relations are read for the text's links at most this often, in milliseconds. */
const RELATIONS_SETTLE_MS = 1500

/** These change the text of an item alone. */
const DOCUMENT_EDITS = ['update-document', 'set-page', 'set-overview', 'replace-file'] as const
/** After these a Desk is there with all that it holds, or is not. */
const DESK_CHANGES = [
  'archive-work',
  'delete-work',
  'restore-work',
  'place-work',
] as const satisfies ContentCommand['type'][]

const RELATION_KINDS = ['relation', 'relation-predicates'] as const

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
 * Has tasks, events, records and relations read anew once they may have changed. Whoever writes tasks,
 * events or records invalidates their Desks itself, since only the writer knows them. Answers how to
 * stop.
 */
export function followQueries(navigation: ContentNavigation): () => void {
  const tasks = useTasksStore()
  const calendar = useCalendarStore()
  const records = useRecordsStore()
  const relations = useRelationsStore()
  const byOwner = [tasks, calendar, records]

  let settling: ReturnType<typeof setTimeout> | undefined
  function relationsChanged(): void {
    clearTimeout(settling)
    settling = undefined
    relations.invalidate()
  }
  const relationsChangedSoon = () => {
    settling ??= setTimeout(relationsChanged, RELATIONS_SETTLE_MS)
  }

  const endings = [
    navigation.onSave(({ commands }) => {
      const works = commands.flatMap(({ type, id }) => (isOneOf(DESK_CHANGES, type) ? id : []))
      for (const store of byOwner) store.invalidate(works)
      // Whoever writes relations invalidates them itself.
      if (commands.every((command) => isRelationCommand(command) || isCommentCommand(command))) {
        return
      }
      if (commands.every(({ type }) => isOneOf(DOCUMENT_EDITS, type))) relationsChangedSoon()
      else relationsChanged()
    }),

    navigation.onFollow(({ resources }) => {
      const isDefaults = ({ kind, parentId }: Changed) =>
        kind === 'task-settings' && parentId === null
      if (resources.some(isDefaults)) tasks.invalidateAll()
      else tasks.invalidate(worksOfItems(tasks, ofKinds(resources, TASK_KINDS)))
      calendar.invalidate(worksOfItems(calendar, ofKinds(resources, CALENDAR_KINDS)))
      const changedRecords = resources.filter(({ kind }) => isRecordKind(kind))
      records.invalidate(changedRecords.map(({ workId }) => workId))
      if (ofKinds(resources, RELATION_KINDS).length > 0) relationsChanged()
      else relationsChangedSoon()
    }),

    navigation.onSkip(({ workIds }) => {
      for (const store of byOwner) store.invalidate(workIds)
      relationsChanged()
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
    () => clearTimeout(settling),
  ]
  return () => {
    for (const end of endings) end()
  }
}
