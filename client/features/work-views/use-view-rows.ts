/** What a saved view lists: a Desk's own tasks, or its records of one plugin. */
import type { TaskItem } from '@zarvo/content-domain/answers'
import type { RecordResource, WorkViewResource } from '@zarvo/content-domain/resources'
import type { TaskCategory } from '@zarvo/contracts/daemon/content/task-settings'
import type {
  WorkViewSettings,
  WorkViewTasks,
  WorkViewTaskSort,
} from '@zarvo/contracts/daemon/content/work-views'
import { errorMessage } from '@zarvo/modules/errors'
import { compareText } from '@zarvo/ui/format'
import { type LocaleInput, useLocale } from '@zarvo/ui/messages'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { type ContentNavigation, useRecordsStore, useTasksStore } from '../content/index.ts'
import { shownWindow, sortedBy } from './tasks.ts'
import type { WorkViewType } from './types.ts'

/**
 * The limit of one query; whether more tasks exist is told by hasMore.
 */
const MOST_TASKS = 100

/**
 * Holds either a task or a record. The other key is declared as undefined, so both can be
 * destructured from a row and testing one tells the type of the other.
 */
export type ViewRow = { id: string; title: string } & (
  | { task: TaskItem; record?: undefined }
  | { record: RecordResource; task?: undefined }
)

/**
 * Undefined stands for no filter: readTasks then leaves categories out of the query altogether.
 */
const CATEGORIES: Record<WorkViewTasks['status'], TaskCategory[] | undefined> = {
  open: ['backlog', 'todo', 'in-progress'],
  all: undefined,
  done: ['done', 'canceled'],
}

function sortRecords(
  records: readonly RecordResource[],
  sort: WorkViewSettings['sort'],
  locale: LocaleInput,
): RecordResource[] {
  // Titles run upwards by the rules of the locale, dates downwards with the newest first. A sort
  // other than title or updated falls to the creation date. toSorted copies, so the list that was
  // read keeps its order.
  if (sort === 'title') return records.toSorted((a, b) => compareText(locale, a.title, b.title))
  const at = sort === 'updated' ? 'updatedAt' : 'createdAt'
  return records.toSorted((a, b) => Date.parse(b[at]) - Date.parse(a[at]))
}

export function useViewRows(
  navigation: ContentNavigation,
  view: () => WorkViewResource,
  type: () => WorkViewType | undefined,
) {
  const tasks = useTasksStore()
  const records = useRecordsStore()
  const locale = useLocale()
  const rows = shallowRef<ViewRow[]>([])
  const hasMore = ref(false)
  /** Something was read: a list without rows is empty, and not on its way. */
  const isRead = ref(false)
  const error = ref('')
  /** Only the newest reading counts. */
  let reading = 0

  async function readTasks(): Promise<void> {
    const { homeStoreId: storeId, workId, tasks: chosen, sort } = view()
    const { status = 'open', assignee = 'any' } = chosen ?? {}
    const categories = CATEGORIES[status]
    // Taken before the first await, while it still equals the number that load has just given out.
    const current = reading
    const page = await tasks.query(navigation.bridge, {
      storeId,
      workIds: [workId],
      ...(categories && { categories }),
      ...(assignee !== 'any' && { assignee }),
      window: shownWindow(),
      sort: sortedBy(sort as WorkViewTaskSort),
      limit: MOST_TASKS,
    })
    // A newer load has begun meanwhile, or the scope is gone, so this answer is dropped.
    if (current !== reading) return
    hasMore.value = page.next !== null
    // Subtasks have another task as their parent and are left out; what remains lies directly in
    // the Desk.
    rows.value = page.items
      .filter(({ parentId }) => parentId === workId)
      .map((task) => ({ id: task.id, title: task.title, task }))
  }

  async function readRecords(): Promise<void> {
    const { homeStoreId, workId, source, sort } = view()
    // Past this line source is the id of a plugin, whose records are listed. Tasks are sent to
    // readTasks by load.
    if (source === 'tasks' || source === 'records') return
    const current = reading
    const all = await records.list(navigation.bridge, homeStoreId, workId, source)
    if (current !== reading) return
    hasMore.value = false
    const own = all.filter(({ parentId }) => parentId === workId)
    rows.value = sortRecords(own, sort, locale.value).map((record) => ({
      id: record.id,
      title: record.title,
      record,
    }))
  }

  async function load(): Promise<void> {
    // Counting up makes earlier readings stale. If load 2 starts while load 1 waits, load 1 finds
    // that 1 is not 2 and leaves rows, error and isRead alone.
    const current = ++reading
    const { layout, source } = view()
    // Without a known type, or on a board, this list has nothing to read. It is emptied and counts
    // as read, and a reading still under way is already void.
    if (!type() || layout === 'board') {
      rows.value = []
      hasMore.value = false
      isRead.value = true
      error.value = ''
      return
    }
    try {
      await (source === 'tasks' ? readTasks() : readRecords())
      // Cleared after a success and not at the start, so an old message stays while the list is
      // read again. A failure keeps the rows that were there.
      if (current === reading) error.value = ''
    } catch (failure) {
      if (current === reading) error.value = errorMessage(failure)
    }
    // Reached after a failure too, so a list that could not be read does not seem to be loading
    // for good.
    if (current === reading) isRead.value = true
  }

  watch(
    () => {
      const { id, source, layout, sort, tasks: chosen } = view()
      // Comparing a string reloads when one of these values differs, not when view returns a new
      // object with the same content. A type that is missing counts as null, so its later arrival
      // causes a reading.
      return JSON.stringify([id, source, layout, sort, chosen, type()?.pluginId])
    },
    () => {
      // Reset for a changed view alone; a reading caused by a store leaves the present rows
      // standing as read.
      isRead.value = false
      void load()
    },
    { immediate: true },
  )
  const follow = (isTasks: boolean) => (workIds: readonly string[]) => {
    const { workId, source } = view()
    // Each store wakes the views that it feeds: a change of tasks in this Desk reloads a view
    // whose source is tasks, and a view of records ignores it.
    if (workIds.includes(workId) && (source === 'tasks') === isTasks) void load()
  }
  onScopeDispose(tasks.onChange(follow(true)))
  onScopeDispose(records.onChange(follow(false)))
  // Makes readings still under way stale, so they write nothing after the scope has ended.
  onScopeDispose(() => reading++)

  return { rows, hasMore, isRead, error }
}
