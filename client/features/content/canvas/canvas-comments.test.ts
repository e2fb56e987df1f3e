import { randomUUID } from 'node:crypto'
import type { CanvasResource } from '@zarvo/content-domain/resources'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia } from 'pinia'
import { createApp, effectScope } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { commentsPanelKey, useCommentsStore } from '../comments/index.ts'
import { openWindow } from '../testing/index.ts'
import { useCanvasComments } from './use-canvas-comments.ts'

test('cards tell how many conversations are open about them, and lead to the first', async () => {
  const { service, team } = serviceWithWorkspace()
  const [desk, note, canvas, busy, quiet] = Array.from({ length: 5 }, () => randomUUID())
  const context = { viewer: { accountId: ana, deviceId: 'laptop' } }
  const card = (id: string): ContentCommand => ({
    type: 'add-canvas-card',
    id: canvas!,
    card: {
      id,
      target: { storeId: team.identity.storeId, resourceId: note! },
      layout: { x: 0, y: 0, width: 300, height: 300 },
    },
  })
  // The first two belong to the busy card. The third is the quiet card's and gets resolved, so the
  // counts to expect are 2 and 0.
  const threads = Array.from({ length: 3 }, () => randomUUID())
  save(
    team,
    [
      { type: 'create-work', id: desk!, title: 'Garden', teamspace: general },
      {
        type: 'create-page',
        id: note!,
        parentId: desk!,
        title: 'Beds',
        document: contentDocument(),
      },
      { type: 'create-canvas', id: canvas!, parentId: desk!, title: 'Map', preset: 'blank' },
      card(busy!),
      card(quiet!),
    ],
    context,
  )
  // Saved after the canvas and its cards, because the threads are anchored to them.
  save(
    team,
    [
      ...threads.map((id, at): ContentCommand => ({
        type: 'create-comment-thread',
        id,
        parentId: canvas!,
        anchor: { kind: 'card', cardId: at < 2 ? busy! : quiet! },
        comment: { id: randomUUID(), body: contentDocument('How high?') },
      })),
      { type: 'resolve-comment-thread', id: threads[2]!, resolved: true },
    ],
    context,
  )
  const { navigation, store: content } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await navigation.loadWork(desk!)
  const open = vi.fn()
  // The app is never mounted; it is there for what it provides.
  const app = createApp({})
    .use(createPinia())
    .provide(commentsPanelKey, { isEnabled: () => true, open })
  // Without a component, this scope owns the watchers and computed values, and stopping it ends
  // them after the test.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const comments = app.runWithContext(() =>
    scope.run(() =>
      useCanvasComments(navigation, () => content.resource(canvas!) as CanvasResource),
    )!,
  )
  // The threads are not there as soon as the composable is made, so the count is awaited before
  // anything else is checked.
  await vi.waitFor(() => expect(comments.count(busy!)).toBe(2))
  expect([comments.canComment.value, comments.count(quiet!)]).toEqual([true, 0])

  // The same app context gives the same Pinia, and so the store that the composable writes to.
  const store = app.runWithContext(() => useCommentsStore())
  comments.show(busy!)
  expect(store.shownThread?.resourceId).toBe(canvas)
  // Either of the two open threads will do; the test doesn't depend on their order.
  expect(threads.slice(0, 2)).toContain(store.shownThread?.threadId)
  comments.comment(quiet!)
  // The quiet card has no open thread, and a comment on it begins as a draft anchored to the card.
  expect(store.draft).toEqual({ resourceId: canvas, anchor: { kind: 'card', cardId: quiet } })
  // Showing a thread and starting a draft have each opened the panel once.
  expect(open).toHaveBeenCalledTimes(2)
})
