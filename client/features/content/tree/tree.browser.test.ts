/*
 * These tests drive the tree in a real browser page and check what its rows show afterwards. Each
 * one begins with openTree, which fills a content service with a small Desk, reloads the window
 * and waits until the rows are there. Actions go through real keys and mouse moves where those
 * suffice, and through events built in the page for pasted files, drops from elsewhere and long
 * presses. Results are mostly polled as one string of row names, in which leading dots tell the
 * depth, because the tree catches up with a change only after a while.
 */
import { randomUUID } from 'node:crypto'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { contentServiceInMemory, save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openInterface, person, syncStatus } from '../../../../tests/interface.ts'

/**
 * The main window with the Desk Garden: the folder Plans, which holds the note Idea, and beside it the
 * folder Seeds and the notes Beans and Peas.
 */
async function openTree({ isTouched = false, service = contentServiceInMemory() } = {}) {
  const account = () => ({ account: person, sync: syncStatus() })
  const opened = await openInterface(account, undefined, service)
  const { page, content } = opened
  const [garden, plans] = [randomUUID(), randomUUID()]
  const put = (title: string, parentId: string = garden) => ({ id: randomUUID(), parentId, title })
  const note = (title: string, parentId?: string): ContentCommand => ({
    type: 'create-page',
    ...put(title, parentId),
    document: contentDocument(title),
  })
  // The id given after the spread replaces the random one from put, so that Idea can name Plans as
  // its parent.
  const commands: ContentCommand[] = [
    { type: 'create-work', id: garden, title: 'Garden' },
    { type: 'create-folder', ...put('Plans'), id: plans },
    { type: 'create-folder', ...put('Seeds') },
    note('Idea', plans),
    note('Beans'),
    note('Peas'),
  ]
  save(content.store, commands, { viewer })
  // Touch has to be emulated before the reload below, so that the page already starts with it.
  if (isTouched) {
    const client = await page.context().newCDPSession(page)
    await client.send('Emulation.setTouchEmulationEnabled', { enabled: true })
  }
  // The content was saved after the window had opened, so the page starts over with it.
  await page.reload()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: 'Garden' }).first().click()
  await row(page, 'Peas').waitFor()
  return opened
}

const viewer = { accountId: ana }

const tree = (page: Page) => page.getByRole('tree', { name: 'Notes & Files' }).first()
/**
 * An exact name keeps "Idea" from also matching "Idea (copy)". The first match counts, since a
 * shortcut can carry the same name as its original.
 */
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
/**
 * Level 1 gets no dot and level 2 gets one, so an open folder Plans with its note reads "Plans
 * .Idea". Order, depth and names are all checked at once.
 */
const expectRows = (page: Page, names: string) =>
  expect.poll(async () => (await rows(page)).join(' ')).toBe(names)

test('everything goes by the keyboard', async () => {
  const { page } = await openTree()
  await expectRows(page, 'Beans Peas Plans .Idea Seeds')
  await row(page, 'Plans').focus()
  // Each pair is a key and the row that must have the focus after it, starting from Plans. On the
  // note Peas ArrowRight changes nothing, while on Plans it leads to Idea.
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
    // The next key waits until the focus has arrived, and the message names the key that failed.
    await expect.poll(() => focused(page), { message: key }).toBe(name)
  }

  // Its own page follows what is typed here, and leaves the focus where it is.
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'Folder name' }).click()
  await row(page, 'Seeds').focus()
  await page.keyboard.press('F2')
  // Without this wait, the letters could reach the row before its name field is there.
  await tree(page).getByRole('textbox').waitFor()
  await page.keyboard.type('A bed')
  await page.keyboard.press('Enter')
  // The new name sorts before Beans, so the folder moves from the end to the top.
  await expectRows(page, 'A bed Beans Peas Plans .Idea')
  await expect.poll(() => focused(page)).toBe('A bed')

  // From one folder into the other, and a copy beside it.
  await row(page, 'Idea').focus()
  await page.keyboard.press('Control+x')
  await row(page, 'A bed').focus()
  await page.keyboard.press('Control+v')
  await expectRows(page, 'A bed .Idea Beans Peas Plans')
  // Idea can hold nothing, so the paste lands beside it in the same folder, under a name that
  // tells the two apart.
  await row(page, 'Idea').focus()
  await page.keyboard.press('Control+c')
  await page.keyboard.press('Control+v')
  await expectRows(page, 'A bed .Idea .Idea (copy) Beans Peas Plans')
  // The clipboard still holds Idea, which is now pasted as a shortcut.
  await page.keyboard.press('Control+Shift+V')
  await expect.poll(() => tree(page).locator('[data-shortcut]').count()).toBe(1)

  // Shift+ArrowDown extends the range from Beans to Peas, hence the two items in the question.
  await row(page, 'Beans').focus()
  await page.keyboard.press('Shift+ArrowDown')
  await page.keyboard.press('Delete')
  const question = page.getByRole('dialog', { name: 'Delete 2 items' })
  await question.getByRole('button', { name: 'Delete' }).click()
  // One of the two rows named Idea is the shortcut made above. The focus goes on to Plans, as the
  // rows that had it are gone.
  await expectRows(page, 'A bed .Idea .Idea .Idea (copy) Plans')
  await expect.poll(() => focused(page)).toBe('Plans')
})

test('picked rows are dragged together, and a closed folder opens under them', async () => {
  const { page } = await openTree()
  // Seeds has to be closed here, or the drag would have nothing to open.
  await row(page, 'Seeds').locator('.tree-chevron').click()
  await row(page, 'Beans').click()
  // The plain click only opened Beans. The click with Control picks Peas and counts the open Beans
  // as picked too, so both are dragged.
  await row(page, 'Peas').click({ modifiers: ['Control'] })
  const center = async (name: string) => {
    const { x, y, width, height } = (await row(page, name).boundingBox())!
    return [x + width / 2, y + height / 2] as const
  }
  await page.mouse.move(...(await center('Peas')))
  await page.mouse.down()
  const [x, y] = await center('Seeds')
  // The pointer moves in small steps with the button held down, so that the row gets several drag
  // events and the drag can then rest on it.
  for (const above of [4, 2, 0]) await page.mouse.move(x, y - above)
  await expect.poll(() => row(page, 'Seeds').getAttribute('aria-expanded')).toBe('true')
  await page.mouse.up()
  await expectRows(page, 'Plans .Idea Seeds .Beans .Peas')

  // Alt is held until after the drop, because both dragging over a row and dropping on it read the
  // key. The original stays in Plans.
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
      // Five characters repeated 100,000 times make 500,000 bytes, the size checked at the end.
      clipboardData.items.add(new File([name.repeat(100_000)], name, { type: 'text/plain' }))
    }
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
  })
  await expectRows(page, 'Beans Peas Plans .a.txt .b.txt .Idea Seeds')

  await row(page, 'Seeds').evaluate((target) => {
    const dataTransfer = new DataTransfer()
    // A line that starts with # is a comment in this format, so three lines make two links.
    dataTransfer.setData('text/uri-list', '# two\r\nhttps://one.example/\r\nhttps://two.example/a')
    for (const type of ['dragover', 'drop']) {
      target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
    }
  })
  await expectRows(page, 'Beans Peas Plans .a.txt .b.txt .Idea Seeds .one.example .two.example/a')

  // A drop on a note lands in the folder that holds it, here Plans.
  await row(page, 'Idea').evaluate((target) => {
    const dataTransfer = new DataTransfer()
    for (const name of ['c.txt', 'd.txt']) dataTransfer.items.add(new File([name], name))
    for (const type of ['dragover', 'drop']) {
      target.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
    }
  })
  await expectRows(
    page,
    'Beans Peas Plans .a.txt .b.txt .c.txt .d.txt .Idea Seeds .one.example .two.example/a',
  )
  const storeId = content.store.identity.storeId
  const id = await row(page, 'b.txt').getAttribute('data-resource-id')
  const reference = { storeId, resourceId: id! }
  // The row can show before the upload is through, so the size is polled.
  await expect
    .poll(() => content.bridge.request({ method: 'read', reference }))
    .toMatchObject({ currentVersion: { size: 500_000 } })
})

test('fingers pick rows from the menu, and a bar below them says what to do', async () => {
  const { page } = await openTree({ isTouched: true })
  // What a browser tells of a long press.
  const press = (name: string) =>
    row(page, name).evaluate((target) => {
      const { x, y } = target.getBoundingClientRect()
      const at = { clientX: x + 40, clientY: y + 8, pointerType: 'touch' }
      const event = new PointerEvent('contextmenu', { ...at, bubbles: true, cancelable: true })
      target.dispatchEvent(event)
    })
  const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click()
  await press('Peas')
  await choose('Select')
  // Once Select was chosen, a plain click adds the row to the picks instead of opening it.
  await row(page, 'Beans').click()
  const bar = page.getByRole('toolbar', { name: '2 selected' })
  await bar.getByRole('button', { name: 'Cut', exact: true }).click()
  expect(await bar.count()).toBe(0)
  await press('Seeds')
  await choose('Paste')
  await expectRows(page, 'Plans .Idea Seeds .Beans .Peas')
})

test('a folder goes to a team’s Desk when the person agrees, and a shortcut shows to them alone', async () => {
  const { service, team } = serviceWithWorkspace()
  const launch = { type: 'create-work', id: randomUUID(), title: 'Launch' } as const
  // The team's Desk is saved first, so that it is there when openTree loads the window.
  save(team, [{ ...launch, teamspace: general }], { viewer })
  const { page } = await openTree({ service })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  async function send(name: string, entry: string, desk: string) {
    await row(page, name).click({ button: 'right' })
    await page.getByRole('menuitem', { name: entry }).click()
    await page.getByRole('combobox', { name: desk }).click()
    await page.getByRole('option', { name: 'Launch' }).click()
  }
  await send('Seeds', 'Add shortcut to…', 'Add the shortcut in Desk')
  await button('Add shortcut').click()
  await send('Plans', 'Move to…', 'Move to Desk')
  await button('Move').click()
  // The second button named Move belongs to this dialog. Clicking before it shows could hit the
  // first one again.
  await page.getByRole('dialog', { name: 'Move to Launch?' }).waitFor()
  await button('Move').click()
  // Plans has left together with Idea, while Seeds stays, since only a shortcut to it was added.
  await expectRows(page, 'Beans Peas Seeds')

  await page.getByRole('button', { name: 'Launch' }).first().click()
  const trees = page.getByRole('tree', { name: 'Notes & Files' })
  await trees.getByTitle('Only you see this shortcut').waitFor()
  await trees.getByRole('treeitem', { name: 'Idea' }).waitFor()
})
