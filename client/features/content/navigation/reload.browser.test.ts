/** A window in Chromium, with its real journal, over a content service in memory. */
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { pageModule, openGroup } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

async function openWindow(page: Page) {
  const testing = await pageModule<typeof import('../testing/index.ts')>(page, 'content-testing')
  const journals = await pageModule<typeof import('@zarvo/modules/content-journal')>(
    page,
    'content-journal',
  )
  return page.evaluateHandle(
    async ([{ openWindow: open }, { IndexedContentJournal }]) => {
      const { askService: request } = window as unknown as { askService: () => Promise<unknown> }
      const { navigation, store } = open({ request }, new IndexedContentJournal())
      await navigation.initialize()
      await navigation.loadWork(store.home?.inboxId ?? '')
      return { navigation, store }
    },
    [testing, journals] as const,
  )
}

test('what was not saved when a window is reloaded is there afterwards', async () => {
  const service = contentServiceInMemory()
  const page = await openGroup('labels')
  await page.exposeFunction('askService', service.bridge.request)
  const before = await openWindow(page)
  await before.evaluate(async ({ navigation, store }) => {
    await navigation.createChild('page', 'Saved', store.inbox)
  })
  const start = service.stop('The service is away.')
  const left = await before.evaluate(async ({ navigation, store }) => {
    await navigation.createWork('Kept')
    const note = store.catalogue(store.home?.inboxId ?? '')[0]!
    const document = { version: 1, editorState: 'Typed' } as const
    navigation.edit(note, { kind: 'page', revision: note.revision, document })
    while (navigation.unsafe) await new Promise((resolve) => setTimeout(resolve))
    return [navigation.pending.length, navigation.drafts.size]
  })
  expect(left).toEqual([1, 1])

  start()
  await page.reload()
  const after = await openWindow(page)
  const found = await after.evaluate(async ({ navigation, store }) => {
    const drafts = [...navigation.drafts.values()].map(
      (draft) => 'document' in draft && draft.document,
    )
    await navigation.submit(navigation.pending[0]!)
    return [drafts, store.works.map(({ title }) => title), navigation.pending.length]
  })
  expect(found).toEqual([[{ version: 1, editorState: 'Typed' }], ['General', 'Kept'], 0])
})
