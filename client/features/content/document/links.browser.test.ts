/*
 * Follows links between notes through the whole interface in a browser: one picked from the offers
 * after an @, and one in double brackets that names a note before it exists.
 */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import { expect, test } from 'vitest'
import {
  deskRow,
  mainWindow,
  openInterface,
  person,
  syncStatus,
} from '../../../../tests/interface.ts'

test('a note links to another one, and to one that is made by its link', async () => {
  const { page, content } = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const desk = randomUUID()
  const note = (title: string) =>
    ({
      type: 'create-page',
      id: randomUUID(),
      parentId: desk,
      title,
      document: contentDocument(),
    }) as const
  save(content.store, [
    { type: 'create-work', id: desk, title: 'Garden' },
    note('Beds'),
    note('Seeds'),
  ])
  // The Desk and its notes went straight into the store, so the page starts again from what that
  // now holds.
  await page.reload()
  await deskRow(page, 'Garden').click()
  const row = (name: string) => mainWindow(page).getByRole('treeitem', { name, exact: true })
  // Matches a tab only while it is selected, so waiting for it proves that a click led there.
  const tab = (name: string) => page.getByRole('tab', { name, selected: true })
  await row('Beds').click()
  await tab('Beds').waitFor()
  const text = page.getByLabel('Note content')
  await text.click()
  await page.keyboard.type('Sow @')
  const offered = page.getByRole('option')
  // Beds is absent because an open note leaves itself out of its own offers.
  await expect.poll(() => offered.allInnerTexts()).toEqual(['Overview', 'Seeds'])
  await page.keyboard.type('se')
  await page.keyboard.press('Enter')
  await page.keyboard.type('in [[Spring]] ')

  await text.getByText('Spring').click()
  await page.getByRole('button', { name: 'Create note' }).click()
  await row('Spring').waitFor()
  // The link now has an address, so the same click opens the note instead of offering to make it.
  await text.getByText('Spring').click()
  await tab('Spring').waitFor()
  await row('Beds').click()
  await text.getByText('Seeds').click()
  await tab('Seeds').waitFor()
})
