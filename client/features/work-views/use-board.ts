/**
 * The tasks of a Desk by the state that they are in, each lane read by itself. A task that the person
 * moves shows in its new lane at once, and goes back when that could not be saved.
 */
import type { TaskItem, TaskPage } from '@zarvo/content-domain/answers'
import type { WorkViewResource } from '@zarvo/content-domain/resources'
import { TASK_CATEGORIES, taskClosed, taskSettingsOf } from '@zarvo/contracts/daemon'
import type { TaskCategory } from '@zarvo/contracts/daemon/content/task-settings'
import type { WorkViewTaskSort } from '@zarvo/contracts/daemon/content/work-views'
import { errorMessage } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, ref, shallowReactive, shallowRef, watch } from 'vue'
import { type ContentNavigation, useTasksStore } from '../content/index.ts'
import { hasOpenSubtasks, laneMove, mayEnter } from './lanes.ts'
import { viewMessages } from './messages/index.ts'
import { shownWindow, sortedBy } from './tasks.ts'

const PAGE = 50
const MOST = 200

interface Move {
  category: TaskCategory
  stateId?: string
  place: number
  /** It is saved, and stays until the lanes were read after that. */
  settled: boolean
}

export interface BoardOptions {
  navigation: ContentNavigation
  view: () => WorkViewResource
  /** Whether a task was deleted since it was read. */
  isDeleted: (task: TaskItem) => boolean
  blocked: () => boolean
}

export function useBoard({ navigation, view, isDeleted, blocked }: BoardOptions) {
  const tasks = useTasksStore()
  const texts = useMessages(viewMessages)
  const pages = shallowReactive(new Map<TaskCategory, TaskPage>())
  const limits = shallowReactive(new Map<TaskCategory, number>())
  const moves = shallowReactive(new Map<string, Move>())
  const readError = ref('')
  /** Why a task is back where it was. It outlives the reading that follows. */
  const moveError = ref('')
  /** A task with open subtasks that is to be canceled, once the person says so. */
  const confirming = shallowRef<{ task: TaskItem; place: number }>()
  /** Only the newest reading counts. */
  let reading = 0
  /** The lanes that the newest reading is to bring. */
  let awaited: readonly TaskCategory[] = []

  const limitOf = (category: TaskCategory) => limits.get(category) ?? PAGE

  function query(category: TaskCategory): Promise<TaskPage> {
    const { homeStoreId: storeId, workId, tasks: chosen, sort } = view()
    const assignee = chosen?.assignee
    return tasks.query(navigation.bridge, {
      storeId,
      workIds: [workId],
      categories: [category],
      ...(assignee && assignee !== 'any' && { assignee }),
      window: shownWindow(),
      sort: sortedBy(taskClosed(category) ? 'updated' : (sort as WorkViewTaskSort)),
      limit: limitOf(category),
    })
  }

  async function load(wanted: readonly TaskCategory[] = TASK_CATEGORIES): Promise<void> {
    const current = ++reading
    // Those that are still on their way would come too late for this one.
    const categories = [...new Set([...awaited, ...wanted])]
    awaited = categories
    const settled = [...moves].filter(([, move]) => move.settled).map(([id]) => id)
    try {
      const answers = await Promise.all(categories.map(query))
      if (current !== reading) return
      categories.forEach((category, at) => pages.set(category, answers[at]!))
      for (const id of settled) if (moves.get(id)?.settled) moves.delete(id)
      awaited = []
      readError.value = ''
    } catch (failure) {
      if (current === reading) readError.value = errorMessage(failure)
    }
  }

  watch(
    () => [view().id, view().sort, view().tasks?.assignee],
    () => {
      moveError.value = ''
      void load()
    },
    { immediate: true },
  )
  onScopeDispose(tasks.onChange((workIds) => void (workIds.includes(view().workId) && load())))
  onScopeDispose(() => reading++)

  const settings = computed(() => {
    const { workId } = view()
    for (const page of pages.values()) {
      const found = taskSettingsOf(page, workId)
      if (found) return found.settings
    }
    return undefined
  })

  /** The tasks of each lane, those on their way among them. */
  const lanes = computed(() => {
    const shown = new Map<TaskCategory, TaskItem[]>(TASK_CATEGORIES.map((lane) => [lane, []]))
    const moved = new Map<string, TaskItem>()
    for (const lane of TASK_CATEGORIES) {
      for (const task of pages.get(lane)?.items ?? []) {
        if (task.parentId !== view().workId || isDeleted(task)) continue
        if (moves.has(task.id)) moved.set(task.id, task)
        else shown.get(lane)!.push(task)
      }
    }
    for (const [id, { category, stateId, place }] of moves) {
      const task = moved.get(id)
      if (!task) continue
      const there = { ...task, category, ...(stateId !== undefined && { stateId }) }
      shown.get(category)!.splice(place, 0, there)
    }
    return shown
  })
  const byId = computed(() => new Map([...lanes.value.values()].flat().map((it) => [it.id, it])))

  async function write(
    task: TaskItem,
    category: TaskCategory,
    place: number,
    cascade = false,
  ): Promise<void> {
    const change = laneMove(task, category, settings.value, cascade)
    if (!change) return
    const { command, stateId } = change
    moveError.value = ''
    const move: Move = {
      category,
      place,
      settled: false,
      ...(stateId !== undefined && { stateId }),
    }
    moves.set(task.id, move)
    const { homeStoreId, workId } = view()
    const isSaved = await navigation
      .applyTasks([command], { [task.id]: task.revision }, homeStoreId)
      .catch(() => false)
    if (isSaved) move.settled = true
    else {
      if (moves.get(task.id) === move) moves.delete(task.id)
      moveError.value = navigation.error || texts.value.notSaved
    }
    tasks.invalidate([workId])
  }

  return {
    lanes,
    settings,
    error: computed(() => moveError.value || readError.value),
    confirming,
    find: (id: string) => byId.value.get(id),
    hasMore: (lane: TaskCategory) => Boolean(pages.get(lane)?.next) && limitOf(lane) < MOST,
    showMore(lane: TaskCategory): void {
      limits.set(lane, Math.min(MOST, limitOf(lane) + PAGE))
      void load([lane])
    },
    enters: (id: string, lane: TaskCategory): boolean => {
      const task = byId.value.get(id)
      return task !== undefined && mayEnter(task, lane, settings.value)
    },
    move(id: string, lane: TaskCategory, place: number): void {
      const task = byId.value.get(id)
      if (!task || blocked() || task.category === lane) return
      if (!mayEnter(task, lane, settings.value)) return
      if (lane === 'canceled' && hasOpenSubtasks(task)) confirming.value = { task, place }
      else void write(task, lane, place)
    },
    cancelAll(): void {
      const waiting = confirming.value
      confirming.value = undefined
      if (waiting) void write(waiting.task, 'canceled', waiting.place, true)
    },
  }
}
