/*
 * Sends made-up drag events to the window and moves fake time to the edge of each lapse, to check
 * when a task counts as dragged.
 */
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { beginTaskDrag, endTaskDrag, taskDragActive, watchTaskDrags } from './index.ts'

const drag = (type: string, carried = TASK_DRAG_TYPE) =>
  window.dispatchEvent(
    Object.assign(new Event(type), { dataTransfer: { types: ['text/plain', carried] } }),
  )

// The second call must add no listeners, and those of the first stay for all the tests.
beforeEach(() => {
  vi.useFakeTimers()
  watchTaskDrags()
  watchTaskDrags()
})
afterEach(() => {
  endTaskDrag()
  vi.useRealTimers()
})

test('a task that is seen counts as dragged until it is dropped or lost from sight', () => {
  drag('dragover', 'Files')
  expect(taskDragActive.value).toBe(false)
  drag('dragenter')
  vi.advanceTimersByTime(1000)
  drag('dragover')
  // The second sighting restarted the 1500 ms, so the drag still counts 2499 ms after the first.
  vi.advanceTimersByTime(1499)
  expect(taskDragActive.value).toBe(true)
  vi.advanceTimersByTime(1)
  expect(taskDragActive.value).toBe(false)

  drag('dragover')
  drag('drop')
  expect(taskDragActive.value, 'while the drop is handled').toBe(true)
  vi.advanceTimersByTime(0)
  expect(taskDragActive.value).toBe(false)
})

test('a task that a view told of stays dragged, however often it is seen', () => {
  beginTaskDrag()
  // Without the announcement, this sighting would shorten the lapse to 1500 ms.
  drag('dragover')
  vi.advanceTimersByTime(119_999)
  expect(taskDragActive.value).toBe(true)
  vi.advanceTimersByTime(1)
  expect(taskDragActive.value).toBe(false)
})
