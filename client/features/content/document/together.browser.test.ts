/*
 * Opens one note in two browser windows, types in both at the same time, and checks that each
 * shows both texts. Then one window closes and the other undoes its own typing, and the store is
 * read to see what was kept.
 */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  deskRow,
  mainWindow,
  openInterface,
  person,
  syncStatus,
} from '../../../../tests/interface.ts'

test('two windows write in one note at once, and the one that stays saves what the other left', async () => {
  const { page, content } = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const [desk, note] = [randomUUID(), randomUUID()]
  save(content.store, [
    { type: 'create-work', id: desk, title: 'Garden' },
    {
      type: 'create-page',
      id: note,
      parentId: desk,
      title: 'Beds',
      document: contentDocument('North\nSouth'),
    },
  ])
  // A page of the same browser context shares its storage and channels with the first, as a second
  // window would.
  const other = await page.context().newPage()
  const text = (window: Page) => window.getByLabel('Note content')
  for (const window of [page, other]) {
    await window.goto(page.url())
    await deskRow(window, 'Garden').click()
    await mainWindow(window).getByRole('treeitem', { name: 'Beds', exact: true }).click()
  }
  await text(page).getByText('North').click()
  await page.keyboard.press('End')
  await text(other).getByText('South').click()
  await other.keyboard.press('End')
  await Promise.all([
    page.keyboard.type(': peas on poles', { delay: 10 }),
    other.keyboard.type(': beans in rows', { delay: 10 }),
  ])
  // The browser's innerText puts an empty line between paragraphs, though the note was given with
  // a single line break.
  const both = 'North: peas on poles\n\nSouth: beans in rows'
  await expect.poll(() => text(page).innerText()).toBe(both)
  await expect.poll(() => text(other).innerText()).toBe(both)
  await page.getByText('Another window').waitFor()

  await other.close()
  // Undo reaches only what this window typed: “peas on poles” goes, and the other window's “beans
  // in rows” stays.
  await page.keyboard.press('Control+z')
  const saved = () => {
    const reference = { storeId: content.store.identity.storeId, resourceId: note }
    const item = content.store.request({ method: 'read', reference }, {})
    return item.kind === 'page' ? item.document.editorState : ''
  }
  await expect.poll(saved).toContain('South: beans in rows')
  expect(saved()).not.toContain('poles')
})
