/**
 * Whether a task is being dragged across the window. Plugin views are frames, and a drag that ends in one
 * tells the window nothing, so what was seen of it lapses by itself.
 */
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { readonly, ref } from 'vue'

/** After the last sight of a drag that no view told of, and after a view told that one began. */
const LAPSE_MS = { seen: 1500, announced: 120_000 }

const isActive = ref(false)
export const taskDragActive = readonly(isActive)

let isAnnounced = false
let isWatching = false
let lapse: ReturnType<typeof setTimeout> | undefined

function begin(after: number): void {
  isActive.value = true
  clearTimeout(lapse)
  lapse = setTimeout(endTaskDrag, after)
}

/** A view tells that a task's drag began in it, before the pointer has left it. */
export function beginTaskDrag(): void {
  isAnnounced = true
  begin(LAPSE_MS.announced)
}

export function endTaskDrag(): void {
  clearTimeout(lapse)
  isAnnounced = false
  isActive.value = false
}

/** Sees the window's own drags, before anything in it takes them; once, however often it is asked. */
export function watchTaskDrags(): void {
  if (isWatching) return
  isWatching = true
  const see = ({ dataTransfer }: DragEvent) => {
    if (dataTransfer?.types.includes(TASK_DRAG_TYPE) && !isAnnounced) begin(LAPSE_MS.seen)
  }
  for (const type of ['dragenter', 'dragover'] as const) {
    window.addEventListener(type, see, { capture: true })
  }
  // Whoever handles the drop still has to see it as a task's.
  for (const type of ['drop', 'dragend'] as const) {
    window.addEventListener(type, () => setTimeout(endTaskDrag), { capture: true })
  }
}
