/*
 * Runs the comment code of a page against a content service in memory and a hand-made piece of
 * DOM. `openCommented` saves a note with one thread, opens it, and starts the page's comments and
 * `followComments` in one app, so that both share a store. The tests then change the text, the
 * selection or the thread and look at what reaches that store. Painting and offers come a frame
 * later, hence the many `vi.waitFor`. The last test uses just the store, with a bridge whose
 * answers it gives itself.
 */
import { randomUUID } from 'node:crypto'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument, markdownQuote } from '@zarvo/contracts/daemon'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia } from 'pinia'
import { createApp, effectScope, ref, shallowRef } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { followComments } from './follow-comments.ts'
import { commentsPanelKey, useCommentsStore, useDocumentComments } from './index.ts'

/**
 * Quotes are cut from it by offset: 0 to 10 is "Peas climb", 12 to 17 is "Beans".
 */
const TEXT = 'Peas climb. Beans climb.'

/** A note of a workspace with a comment on its first words, as Ana has it open. */
async function openCommented() {
  const { service, team } = serviceWithWorkspace()
  const [desk, note, thread] = [randomUUID(), randomUUID(), randomUUID()]
  const body = contentDocument('How high?')
  const context = { viewer: { accountId: ana, deviceId: 'laptop' } }
  save(
    team,
    [
      { type: 'create-work', id: desk, title: 'Garden', teamspace: general },
      { type: 'create-page', id: note, parentId: desk, title: 'Beds', document: contentDocument() },
      {
        type: 'create-comment-thread',
        id: thread,
        parentId: note,
        anchor: { kind: 'text', quote: markdownQuote(TEXT, 0, 10) },
        comment: { id: randomUUID(), body },
      },
    ],
    context,
  )
  const { navigation, store: content } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await navigation.loadWork(desk)

  const page = document.body.appendChild(document.createElement('section'))
  const text = page.appendChild(document.createElement('div'))
  // The page's comments look for their text under this class and find nothing to paint or offer
  // without it.
  text.className = 'zarvo-document'
  text.textContent = TEXT
  const isEnabled = ref(true)
  const open = vi.fn()
  // Never mounted: `runWithContext` is enough for the store and the panel to be injected outside a
  // component. Each call has its own Pinia, so no threads or drafts pass between tests.
  const app = createApp({})
    .use(createPinia())
    .provide(commentsPanelKey, { isEnabled: () => isEnabled.value, open })
  const item = shallowRef<ContentResource>(content.resource(note)!)
  // Stands in for a component's lifetime: stopping it ends the watchers and takes the page's
  // highlights away.
  const scope = effectScope()
  const comments = app.runWithContext(() =>
    scope.run(() =>
      useDocumentComments(
        navigation,
        () => item.value,
        () => true,
        () => page,
      ),
    )!,
  )
  const unfollow = app.runWithContext(() => followComments(navigation))
  onTestFinished(() => {
    unfollow()
    scope.stop()
  })
  const store = app.runWithContext(() => useCommentsStore())
  // Until this holds, a selection is offered no comment.
  await vi.waitFor(() => expect(comments.canComment.value).toBe(true))
  return { navigation, comments, store, text, thread, note, isEnabled, open }
}

// Text put in front only shifts the quote, which is still found. Words that are gone, or that now
// stand there twice, leave the thread detached, and the old text brings it back.
test('a comment stays with its text, and is told apart when the page has that no more', async () => {
  const { store, text, thread, note } = await openCommented()
  const detached = () => store.detached.get(note)
  for (const [content, missing] of [
    ['New: Peas climb. Beans climb.', []],
    ['Beans climb.', [thread]],
    ['Peas climb. Peas climb.', [thread]],
    [TEXT, []],
  ] as const) {
    text.textContent = content
    // A note that never missed a thread has no entry, which counts as an empty list.
    await vi.waitFor(() => expect(detached() ?? []).toEqual(missing))
  }
})

test('a settled thread lets go of its text', async () => {
  const { navigation, comments, store, text, thread, note } = await openCommented()
  text.textContent = 'Beans climb.'
  await vi.waitFor(() => expect(store.detached.get(note)).toEqual([thread]))
  // The text still lacks the words, so the list can only empty because the resolved thread is no
  // longer looked for.
  await navigation.apply(
    [{ type: 'resolve-comment-thread', id: thread, resolved: true }],
    {},
    {
      storeId: navigation.storeOf(note)!,
    },
  )
  await vi.waitFor(() => expect(store.detached.get(note)).toEqual([]))
  expect(comments.canComment.value).toBe(true)
})

test('selected text begins a comment, as long as there is a panel for it', async () => {
  const { comments, store, text, note, isEnabled, open } = await openCommented()
  const words = text.firstChild as Text
  getSelection()?.setBaseAndExtent(words, 12, words, 17)
  // Has the page read the selection in its next frame, whether or not the DOM tells of it itself.
  document.dispatchEvent(new Event('selectionchange'))
  await vi.waitFor(() => expect(comments.selection.value).toBeDefined())
  comments.comment()
  // `comment` does all this at once: it stores the draft, withdraws the offer and opens the panel.
  expect([store.draft, comments.selection.value, open.mock.calls.length]).toEqual([
    { resourceId: note, anchor: { kind: 'text', quote: markdownQuote(TEXT, 12, 17) } },
    undefined,
    1,
  ])
  isEnabled.value = false
  await vi.waitFor(() => expect(comments.canComment.value).toBe(false))
})

test('comments are read once until something changes, and again for who asks after that', async () => {
  const { store } = await openCommented()
  let answer: (list: { threads: [] }) => void = () => {}
  const request = vi.fn(() => new Promise((resolve) => (answer = resolve)))
  const bridge = { request } as unknown as Parameters<typeof store.list>[0]
  const query = { storeId: 'team', resourceId: 'note' }
  // A missing `resolved` counts as false, so both calls have the same key and share one request.
  const first = [store.list(bridge, query), store.list(bridge, { ...query, resolved: false })]
  // Comes while the request is under way, so its answer belongs to an older revision: the callers
  // get it, but `cached` does not.
  store.invalidate()
  answer({ threads: [] })
  await Promise.all(first)
  expect([request.mock.calls.length, store.cached(query)]).toEqual([1, undefined])
  const second = store.list(bridge, query)
  // `answer` now resolves the second request, as each request replaces it.
  answer({ threads: [] })
  await second
  expect([request.mock.calls.length, store.cached(query)]).toEqual([2, { threads: [] }])
})
