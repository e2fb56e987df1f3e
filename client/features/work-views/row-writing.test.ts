/*
 * Deletes a task through an in-memory content service and checks that it doesn't flash back while
 * the list is read again. The rows come from one composable and the deletion mark from another
 * that shares them, so what a person would see is the rows less the marked ones. The count must
 * drop at once and stay at zero until the rows themselves are empty.
 */
import { randomUUID } from 'node:crypto'
import type { WorkViewResource } from '@zarvo/content-domain/resources'
import { newTask } from '@zarvo/content-engine/test/planning'
import { contentServiceInMemory, save } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, effectScope, watch } from 'vue'
import { openWindow } from '../content/testing/index.ts'
import type { WorkViewType } from './types.ts'
import { useRowWriting } from './use-row-writing.ts'
import { useViewRows } from './use-view-rows.ts'

test('a deleted task stays away while its list is read again', async () => {
  const service = contentServiceInMemory()
  const workId = randomUUID()
  const task = newTask({ title: 'Dig' })
  save(service.store, [
    { type: 'create-work', id: workId, title: 'Garden' },
    { type: 'create-task', id: randomUUID(), parentId: workId, task },
  ])
  const { navigation, close } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  const homeStoreId = service.store.identity.storeId
  const view = {
    workId,
    homeStoreId,
    source: 'tasks',
    layout: 'list',
    sort: 'deadline',
  } as WorkViewResource

  const scope = effectScope()
  onTestFinished(() => (scope.stop(), close()))
  // The app's context lets the composables inject Pinia outside a component, and the scope gathers
  // their effects so that one stop ends them.
  const { rows, writing } = createApp({})
    .use(createPinia())
    .runWithContext(() =>
      scope.run(() => {
        const read = useViewRows(
          navigation,
          () => view,
          () => ({}) as WorkViewType,
        )
        return { ...read, writing: useRowWriting(navigation, () => view, read.rows) }
      }),
    )!
  await vi.waitFor(() => expect(rows.value).toHaveLength(1))
  const seen = vi.fn()
  const [dig] = rows.value
  const removed = writing.remove(dig!)
  const shown = () => rows.value.filter(({ task }) => !writing.isDeleted(task!)).length
  // Checked before the removal is awaited, so the mark alone hides the row.
  expect(shown()).toBe(0)
  // Watching starts at zero, so a single call means that the row came back. Without the sync
  // flush, a change from 0 to 1 and back within one tick would go unnoticed.
  scope.run(() => watch(shown, seen, { flush: 'sync' }))
  await removed
  await vi.waitFor(() => expect(rows.value).toEqual([]))
  expect(seen).not.toHaveBeenCalled()
})
