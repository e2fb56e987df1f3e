/**
 * Opens what is dropped on the window's tabs from outside of them: items of the tree, and tasks out of
 * plugin views. The events are heard before a tab's content hears them, and left to it where they are not
 * for the tabs.
 */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { endTaskDrag, taskDragActive, watchTaskDrags } from '@zarvo/modules/task-drags'
import { parseTaskDrag, TASK_DRAG_TYPE, type TaskDrag } from '@zarvo/plugin-sdk/task-drag'
import type { Box, Dock, DockPlace, DockTarget } from '@zarvo/ui/dock'
import { computed, onBeforeUnmount, onMounted, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../../navigation/index.ts'
import { CONTENT_RESOURCE_DRAG } from '../../resource-drag.ts'
import { type DropScene, edgeBands, taskDestination, treeDestination } from './destinations.ts'

const OPENED_BY_DROP = ['page', 'file', 'web-link', 'canvas', 'work-view']
/** How long a dropped task's view may take to open and still go where it was dropped. */
const PATIENCE_MS = 10_000

export interface DropsOwner {
  navigation: ContentNavigation
  dock: Dock
  root: () => HTMLElement | null
  /** Opens an item's tab at a place. */
  openAt: (resource: ContentResource, place: DockPlace) => void
  openTask: (task: TaskDrag) => void
}

export function useDrops({ navigation, dock, root, openAt, openTask }: DropsOwner) {
  const target = shallowRef<DockTarget>()
  let taskDrop: { place: DockPlace; at: number } | undefined

  function scene(): DropScene {
    const strip = root()?.querySelector<HTMLElement>('[role="tablist"]')?.parentElement
    return {
      dock,
      strip: strip?.offsetHeight ?? 0,
      kindOf: (tab) => navigation.resource(tab)?.kind,
    }
  }

  function pointOf({ clientX, clientY }: DragEvent) {
    const { left = 0, top = 0 } = root()?.getBoundingClientRect() ?? {}
    return { x: clientX - left, y: clientY - top }
  }

  /** The item whose drag from the tree crosses the tabs, when it opens in one. */
  function draggedItem(event: DragEvent): ContentResource | undefined {
    const item = navigation.draggingResource
    const isCarried = event.dataTransfer?.types.includes(CONTENT_RESOURCE_DRAG)
    return isCarried && item && OPENED_BY_DROP.includes(item.kind) ? item : undefined
  }

  /** A view that lays a relay over its frame takes the drops there itself. */
  const isTask = ({ dataTransfer, target: over }: DragEvent) =>
    dataTransfer?.types.includes(TASK_DRAG_TYPE) === true &&
    !navigation.draggingResource &&
    !(over instanceof Element && over.closest('[data-drag-relay]'))

  const isElsewhere = ({ target: over }: DragEvent) =>
    over instanceof Element && over.closest('[data-own-drops]') !== null

  function destination(event: DragEvent): DockTarget | undefined {
    if (isTask(event)) return taskDestination(pointOf(event), scene())
    const item = draggedItem(event)
    return item && treeDestination(pointOf(event), item, scene())
  }

  function take(event: DragEvent): void {
    event.preventDefault()
    event.stopPropagation()
  }

  function clear(): void {
    target.value = undefined
    navigation.dragResource()
  }

  function onDragOver(event: DragEvent): void {
    if (isElsewhere(event)) return
    target.value = destination(event)
    if (!target.value) return
    take(event)
    if (event.dataTransfer) event.dataTransfer.dropEffect = isTask(event) ? 'copy' : 'move'
  }

  function onDrop(event: DragEvent): void {
    if (isElsewhere(event)) return
    const place = destination(event)?.place
    if (!place) return
    take(event)
    if (isTask(event)) {
      const task = parseTaskDrag(event.dataTransfer?.getData(TASK_DRAG_TYPE) ?? '')
      endTaskDrag()
      target.value = undefined
      if (!task) return
      taskDrop = { place, at: Date.now() }
      openTask(task)
      return
    }
    const item = draggedItem(event)
    clear()
    // What the drag carries is the word of whoever began it; the window's own is what counts.
    if (item && event.dataTransfer?.getData(CONTENT_RESOURCE_DRAG) === item.id) openAt(item, place)
  }

  function onDragLeave({ relatedTarget }: DragEvent): void {
    if (!(relatedTarget instanceof Node && root()?.contains(relatedTarget)))
      target.value = undefined
  }

  /** Bands along the groups' edges: there a task is over the dock, not over a view's frame. */
  const bands = shallowRef<readonly Box[]>([])
  watchTaskDrags()
  watch(taskDragActive, (isDragged) => {
    bands.value = isDragged ? [...dock.frame.boxes.values()].flatMap(edgeBands) : []
    if (!isDragged && !navigation.draggingResource) target.value = undefined
  })

  onMounted(() => {
    window.addEventListener('dragend', clear, { capture: true })
    window.addEventListener('blur', clear)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('dragend', clear, { capture: true })
    window.removeEventListener('blur', clear)
    clear()
  })

  return {
    target,
    bands,
    /** The frames in the tabs would keep the drag to themselves. */
    dragging: computed(() => navigation.draggingResource !== undefined),
    onDragOver,
    onDrop,
    onDragLeave,
    /** Where a task was dropped lately. Whatever opens next takes the place, used or not. */
    takePlace(): DockPlace | undefined {
      const drop = taskDrop
      taskDrop = undefined
      return drop && Date.now() - drop.at < PATIENCE_MS ? drop.place : undefined
    },
  }
}
