/** Renames and deletes what a saved view lists. Each change shows at once, and is taken back if refused. */
import type { TaskItem } from '@zarvo/content-domain/answers'
import type { RecordResource, WorkViewResource } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { errorMessage } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { ref, type Ref, shallowReactive } from 'vue'
import {
  type ContentNavigation,
  treeRevisions,
  useRecordsStore,
  useTasksStore,
} from '../content/index.ts'
import { viewMessages } from './messages/index.ts'
import { projectedOccurrence } from './tasks.ts'
import type { ViewRow } from './use-view-rows.ts'

/**
 * Works on the rows that useViewRows reads: rename and remove change what shows first, send the
 * command next, and take the change back when attempt answers false. The view is read anew at each
 * write, so a write goes to the Desk shown at that moment.
 */
export function useRowWriting(
  navigation: ContentNavigation,
  view: () => WorkViewResource,
  rows: Ref<ViewRow[]>,
) {
  const tasks = useTasksStore()
  const records = useRecordsStore()
  const texts = useMessages(viewMessages)
  const error = ref('')
  /**
   * By what was deleted: its revision then. It stands in lists until they are read again, and may come
   * back.
   */
  const deleted = shallowReactive(new Map<string, number | null>())

  // Turns both ways of failing into a rejection: a refused save resolves to false and is thrown
  // here with the navigation's message. Because changed runs in finally, the stores are told to
  // read again after a failed save too.
  async function apply(saving: Promise<boolean>, changed: () => void): Promise<void> {
    const isSaved = await saving.finally(changed)
    if (!isSaved) throw new Error(navigation.error || texts.value.notSaved)
  }

  // The revision is filed under the command's id, so the write names the state of the task that
  // the person saw.
  function writeTask(command: ContentCommand, revision: number | null): Promise<void> {
    const { homeStoreId, workId } = view()
    return apply(navigation.applyTasks([command], { [command.id]: revision }, homeStoreId), () =>
      tasks.invalidate([workId]),
    )
  }

  // Catches whatever the write throws, so callers get a boolean and the message stands in error.
  // The message of an earlier attempt is cleared first.
  async function attempt(write: () => Promise<void>): Promise<boolean> {
    error.value = ''
    try {
      await write()
      return true
    } catch (failure) {
      error.value = errorMessage(failure)
      return false
    }
  }

  // Builds a new array and a new row, since useViewRows holds the rows in a shallowRef, which does
  // not notice a change inside a row.
  const retitle = (id: string, title: string) => {
    rows.value = rows.value.map((row) => (row.id === id ? { ...row, title } : row))
  }

  return {
    error,
    // Compares revisions and not just ids: a task deleted at revision 4 stays hidden while lists
    // still hold revision 4, and shows again if it returns with revision 5.
    isDeleted: ({ id, revision }: Pick<TaskItem | RecordResource, 'id' | 'revision'>): boolean =>
      deleted.get(id) === revision,

    async rename({ id, title: before, task }: ViewRow, text: string): Promise<void> {
      const title = text.trim()
      // Records are not renamed here, and a blank or unchanged title ends before anything is shown
      // or sent.
      if (!task || !title || title === before) return
      retitle(id, title)
      const occurrence = projectedOccurrence(task)
      const command: ContentCommand = {
        type: 'update-task',
        id,
        ...(occurrence && { occurrence }),
        changes: { title },
      }
      if (!(await attempt(() => writeTask(command, task.revision)))) retitle(id, before)
    },

    async remove({ id, task, record }: ViewRow): Promise<void> {
      const item = task ?? record
      // Set before the write is awaited, so the row can disappear at once.
      deleted.set(id, item.revision)
      const isSaved = await attempt(async () => {
        if (task) {
          const occurrence = projectedOccurrence(task)
          await writeTask(
            { type: 'delete-task', id, ...(occurrence && { occurrence }) },
            task.revision,
          )
        } else if (record) {
          const { homeStoreId: storeId, workId } = view()
          // Deleting a record sends revisions worked out from the record and the cached records of
          // its kind, or from an empty list when none are cached.
          const revisions = treeRevisions(record, records.cached(workId, record.kind) ?? [])
          await apply(navigation.apply([{ type: 'delete', id }], revisions, { storeId }), () =>
            records.invalidate([workId]),
          )
        }
      })
      // A refused deletion drops the mark, and the row shows again.
      if (!isSaved) deleted.delete(id)
    },
  }
}
