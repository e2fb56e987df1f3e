/** What can be done with a task wherever it shows: what comes first in its menu, and what comes last. */
import type { TaskItem } from '@zarvo/content-domain/answers'
import type { EditorMenuEntry, EditorMenuItem } from '@zarvo/ui/menu'
import type { english } from './messages/en-US.ts'

export function taskMenu(
  texts: typeof english,
  { category }: Pick<TaskItem, 'category'>,
  { canCreate, blocked }: { canCreate: boolean; blocked: boolean },
): [first: EditorMenuItem[], last: EditorMenuEntry[]] {
  const isDone = category === 'done'
  const subtask: EditorMenuItem[] = [
    { type: 'separator', id: 'add' },
    {
      id: 'subtask',
      label: texts.addSubtask,
      icon: 'plus',
      ...(isDone && {
        disabled: true,
        suffix: texts.reopenFirst,
        ariaLabel: texts.addSubtaskReopen,
      }),
    },
  ]
  return [
    [{ id: 'open', label: texts.openTask, icon: 'file-text' }, ...(canCreate ? subtask : [])],
    [{ id: 'delete', label: texts.delete, icon: 'trash', destructive: true, disabled: blocked }],
  ]
}
