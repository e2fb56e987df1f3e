/*
 * Drives the main window through a browser page, while the test also holds the content store
 * behind it. A helper fills the store, plants the list of open tabs in the page's localStorage and
 * reloads. Each test then acts in the page as a person would, and ends by checking what came of it
 * outside the page: in the content bridge or in the downloaded file.
 */
import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { expect, test } from 'vitest'
import { openInterface, person, syncStatus } from '../../../../tests/interface.ts'

/** The main window with these items of one Desk open in tabs, the first in front. */
async function openTabs(...items: ((id: string, parentId: string) => ContentCommand)[]) {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, content } = opened
  const desk = randomUUID()
  const ids = items.map(() => randomUUID())
  save(content.store, [{ type: 'create-work', id: desk, title: 'Garden' }])
  // The Desk is saved first, because each item names it as its parent.
  save(
    content.store,
    items.map((make, place) => make(ids[place]!, desk)),
  )
  // The key has to match the one that `restoreLayout` reads, store id included, or no tabs come
  // back.
  const key = `zarvo:content-tabs:${content.store.identity.storeId}`
  // A bare array of ids is enough: `restoreLayout` opens each as a content tab with an empty
  // title, in this order.
  await page.evaluate(
    ([name, tabs]) => localStorage.setItem(name!, tabs!),
    [key, JSON.stringify(ids)],
  )
  await page.reload()
  await page.getByRole('tab').first().click()
  return { ...opened, ids, tab: (name: string) => page.getByRole('tab', { name }) }
}

const note = (title: string) => (id: string, parentId: string) => {
  const lines = Array.from({ length: 60 }, (_, line) => `${title}, line ${line}`)
  const document = contentDocument(lines.join('\n'))
  return { type: 'create-page' as const, id, parentId, title, document }
}

test('coming back to a note goes on where its caret was, and what is written is saved', async () => {
  const { page, content, ids, tab } = await openTabs(note('Peas'), note('Beans'))
  await page.getByText('Peas, line 40').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' and')
  await tab('Beans').click()
  await page.getByText('Beans, line 3', { exact: true }).click()
  await tab('Peas').click()
  await page.keyboard.type(' beans')
  await page.getByText('Peas, line 40 and beans').waitFor()
  const reference = { storeId: content.store.identity.storeId, resourceId: ids[0]! }
  const saved = async () =>
    JSON.stringify(await content.bridge.request({ method: 'read', reference }))
  await expect.poll(saved).toContain('line 40 and beans')
})

test('earlier versions of a file are shown and downloaded', async () => {
  const upload = (text: string) => ({ mediaType: 'text/plain', base64: btoa(text) })
  const { page, content, ids, announce } = await openTabs((id, parentId) => ({
    type: 'create-file',
    id,
    parentId,
    title: 'seeds.txt',
    upload: upload('Peas'),
  }))
  await page.getByText('Peas').waitFor()
  await announce(
    content.saveElsewhere([{ type: 'replace-file', id: ids[0]!, upload: upload('Beans') }]),
  )
  await page.getByText('Beans').waitFor()
  const version = page.getByRole('combobox', { name: 'File version' })
  await version.getByText('Version 2').waitFor()
  await version.click()
  await page.getByRole('option', { name: 'Version 1 · 4 bytes' }).click()
  await page.getByText('Peas').waitFor()
  await page.getByRole('status', { name: 'Previous version · Read-only' }).waitFor()

  await page.getByRole('button', { name: 'More options' }).click()
  // The wait starts before the click, so that a quick download is not missed.
  const download = page.waitForEvent('download')
  await page.getByRole('menuitem', { name: 'Download file' }).click()
  expect((await download).suggestedFilename()).toBe('seeds.txt')
  // The current version holds "Beans"; "Peas", the 4 bytes of version 1, shows that the download
  // follows the chosen version.
  expect(await readFile(await (await download).path(), 'utf8')).toBe('Peas')
})
