import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openInterface, person, syncStatus } from '../../../../tests/interface.ts'

/**
 * The main window with the Desk Garden: the folder Plans, which holds the note Idea, and beside it the
 * folder Seeds and the notes Beans and Peas.
 */
async function openTree() {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, content } = opened
  const [garden, plans] = [randomUUID(), randomUUID()]
  const put = (title: string, parentId: string = garden) => ({ id: randomUUID(), parentId, title })
  const note = (title: string, parentId?: string): ContentCommand => ({
    type: 'create-page',
    ...put(title, parentId),
    document: contentDocument(title),
  })
  save(content.store, [
    { type: 'create-work', id: garden, title: 'Garden' },
    { type: 'create-folder', ...put('Plans'), id: plans },
    { type: 'create-folder', ...put('Seeds') },
    note('Idea', plans),
    note('Beans'),
    note('Peas'),
  ])
  await page.reload()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: 'Garden' }).first().click()
  await row(page, 'Peas').waitFor()
  return opened
}

const tree = (page: Page) => page.getByRole('tree', { name: 'Notes & Files' })
const row = (page: Page, name: string) =>
  tree(page).getByRole('treeitem', { name, exact: true }).first()
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
/** The rows by name, each behind a dot for every folder that it is in. */
const rows = (page: Page) =>
  tree(page)
    .getByRole('treeitem')
    .evaluateAll((all) =>
      all.map((each) => '.'.repeat(Number(each.ariaLevel) - 1) + each.ariaLabel),
    )
const expectRows = (page: Page, names: string) =>
  expect.poll(async () => (await rows(page)).join(' ')).toBe(names)

test('everything goes by the keyboard', async () => {
  const { page } = await openTree()
  await expectRows(page, 'Beans Peas Plans .Idea Seeds')
  await row(page, 'Plans').focus()
  const steps = [
    ['ArrowLeft', 'Plans'],
    ['ArrowLeft', 'Beans'],
    ['ArrowDown', 'Peas'],
    ['ArrowRight', 'Peas'],
    ['ArrowDown', 'Plans'],
    ['ArrowRight', 'Idea'],
    ['ArrowLeft', 'Plans'],
    ['End', 'Seeds'],
  ] as const
  for (const [key, name] of steps) {
    await page.keyboard.press(key)
    await expect.poll(() => focused(page), { message: key }).toBe(name)
  }

  await page.keyboard.press('F2')
  await tree(page).getByRole('textbox').waitFor()
  await page.keyboard.type('A bed')
  await page.keyboard.press('Enter')
  await expectRows(page, 'A bed Beans Peas Plans .Idea')
  await expect.poll(() => focused(page)).toBe('A bed')

  // From one folder into the other, and a copy beside it.
  await row(page, 'Idea').focus()
  await page.keyboard.press('Control+x')
  await row(page, 'A bed').focus()
  await page.keyboard.press('Control+v')
  await expectRows(page, 'A bed .Idea Beans Peas Plans')
  await row(page, 'Idea').focus()
  await page.keyboard.press('Control+c')
  await page.keyboard.press('Control+v')
  await expectRows(page, 'A bed .Idea .Idea (copy) Beans Peas Plans')
  await page.keyboard.press('Control+Shift+V')
  await expect.poll(() => tree(page).locator('[data-shortcut]').count()).toBe(1)

  await row(page, 'Beans').focus()
  await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Delete')
  const question = page.getByRole('dialog', { name: 'Delete 2 items' })
  await question.getByRole('button', { name: 'Delete' }).click()
  await expectRows(page, 'A bed .Idea .Idea .Idea (copy) Plans')
  await expect.poll(() => focused(page)).toBe('Plans')
})

test('picked rows are dragged together, and a closed folder opens under them', async () => {
  const { page } = await openTree()
  await row(page, 'Seeds').locator('.tree-chevron').click()
  await row(page, 'Beans').click()
  await row(page, 'Peas').click({ modifiers: ['Control'] })
  const center = async (name: string) => {
    const { x, y, width, height } = (await row(page, name).boundingBox())!
    return [x + width / 2, y + height / 2] as const
  }
  await page.mouse.move(...(await center('Peas')))
  await page.mouse.down()
  const [x, y] = await center('Seeds')
  for (const above of [4, 2, 0]) await page.mouse.move(x, y - above)
  await expect.poll(() => row(page, 'Seeds').getAttribute('aria-expanded')).toBe('true')
  await page.mouse.up()
  await expectRows(page, 'Plans .Idea Seeds .Beans .Peas')

  await page.keyboard.down('Alt')
  await row(page, 'Idea').dragTo(row(page, 'Seeds'))
  await page.keyboard.up('Alt')
  await expectRows(page, 'Plans .Idea Seeds .Beans .Idea .Peas')
})

test('files and addresses from elsewhere arrive whole', async () => {
  const { page, content } = await openTree()
  await row(page, 'Plans').focus()
  await page.evaluate(() => {
    const clipboardData = new DataTransfer()
    for (const name of ['a.txt', 'b.txt']) {
      clipboardData.items.add(new File([name.repeat(100_000)], name, { type: 'text/plain' }))
    }
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
  })
  await expectRows(page, 'Beans Peas Plans .a.txt .b.txt .Idea Seeds')

  await row(page, 'Seeds').evaluate((target) => {
    const dataTransfer = new DataTransfer()
    dataTransfer.setData('text/uri-list', '# two\r\nhttps://one.example/\r\nhttps://two.example/a')
    for (const type of ['dragover', 'drop']) {
      target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
    }
  })
  await expectRows(page, 'Beans Peas Plans .a.txt .b.txt .Idea Seeds .one.example .two.example/a')
  const storeId = content.store.identity.storeId
  const id = await row(page, 'b.txt').getAttribute('data-resource-id')
  const reference = { storeId, resourceId: id! }
  await expect
    .poll(() => content.bridge.request({ method: 'read', reference }))
    .toMatchObject({ currentVersion: { size: 500_000 } })
})
