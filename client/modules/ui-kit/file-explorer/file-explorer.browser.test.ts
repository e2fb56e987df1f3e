/*
 * Drives the rendered explorers of the `file-explorer` gallery group in a browser page and judges
 * them by what shows there: rows, focus, selected text, the log and the notices. Each test starts
 * from `openExplorer`, picks an explorer by its `data-state`, and then sends keys, clicks or drag
 * events to it. Results arrive asynchronously, so the tests poll or wait for a row before they
 * read a list once. Within a test the order of steps matters, because later steps build on the
 * focus, names and open folders that earlier ones left.
 */
import { accessibilityFindings, openGroup, scriptTime } from '@zarvo/ui/gallery/browser'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'

const root = '/home/ana/garden'
const whole = (page: Page) => page.locator('[data-state="whole"]')
const embedded = (page: Page) => page.locator('[data-state="embedded"]')
/**
 * Playwright matches names as case-insensitive substrings unless told otherwise; `exact` keeps a
 * short name from also finding longer ones that contain it.
 */
const row = (explorer: Locator, name: string) =>
  explorer.getByRole('treeitem', { name, exact: true })
/**
 * Takes the rendered rows in document order, at once and without waiting, so the tree must have
 * settled before this is called.
 */
const names = (explorer: Locator) =>
  explorer.getByRole('treeitem').evaluateAll((rows) => rows.map((each) => each.ariaLabel))
/**
 * A name field has a label of its own, so polling for the name of a row also proves that the focus
 * has left the field.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel)
const log = (page: Page) => page.getByTestId('log').innerText()
const notices = (page: Page) => page.getByTestId('notices').innerText()
const selection = (page: Page) => page.evaluate(() => getSelection()?.toString())

/** Presses a button of the gallery without taking the focus. */
const press = (page: Page, name: string) =>
  page.getByRole('button', { name }).evaluate((button) => (button as HTMLButtonElement).click())

async function openExplorer(options?: Parameters<typeof openGroup>[1]) {
  const page = await openGroup('file-explorer', options)
  // This row lies three levels below the root, so it appears only after the nested folders have
  // been listed too.
  await row(whole(page), 'roses.md').waitFor()
  await row(embedded(page), 'package.json').waitFor()
  return page
}

test('the whole tree is walked, searched and opened by keyboard', async () => {
  const page = await openExplorer()
  // One row alone may be the tab stop: Playwright refuses to read an attribute when the locator
  // matches several elements.
  expect(await whole(page).locator('.tree-row[tabindex="0"]').getAttribute('aria-label')).toBe(
    'roses.md',
  )
  await row(whole(page), 'roses.md').focus()
  // On a file ArrowRight does nothing. ArrowLeft goes from `tulips.md` to its folder, closes that
  // folder, then goes on to the parent. Typing `s` on the last row wraps round to `spring`; the
  // `r` after it makes the prefix `sr`, which leads to `src`.
  const steps = [
    ['ArrowDown', 'tulips.md'],
    ['ArrowRight', 'tulips.md'],
    ['ArrowLeft', 'spring'],
    ['ArrowLeft', 'spring'],
    ['ArrowLeft', 'beds'],
    ['End', 'package.json'],
    ['ArrowDown', 'package.json'],
    ['s', 'spring'],
    ['r', 'src'],
    ['ArrowRight', 'src'],
    ['ArrowRight', 'components'],
    ['Home', 'garden'],
    ['ArrowUp', 'garden'],
    ['ArrowLeft', 'garden'],
    ['ArrowLeft', 'garden'],
  ] as const
  for (const [key, name] of steps) {
    await page.keyboard.press(key)
    await expect.poll(() => focused(page), { message: key }).toBe(name)
  }
  expect(await names(whole(page))).toEqual(['garden'])
  // Enter opens the closed root again. Without that, End would stay on `garden` and Space would
  // not reach a file.
  await page.keyboard.press('Enter')
  await page.keyboard.press('End')
  await page.keyboard.press('Space')
  // The log is compared as a whole, so walking the rows and opening folders must not have added
  // anything to it.
  expect(await log(page)).toBe(`open ${root}/package.json`)
})

test('entries are made, renamed and deleted where they are, and the keyboard goes on from them', async () => {
  const page = await openExplorer()
  const explorer = whole(page)
  const field = explorer.getByRole('textbox')

  // A new file opens; a name that is taken stays with its reason until it is changed.
  await row(explorer, 'notes.md').focus()
  await explorer.getByRole('button', { name: 'New file' }).click()
  expect(await field.getAttribute('aria-label')).toBe('New file name')
  await page.keyboard.type('notes.md')
  await page.keyboard.press('Enter')
  expect(await explorer.getByRole('alert').innerText()).toBe('There already is a “notes.md” here.')
  // Only the part before the extension is selected, so typing `plan` turns `notes.md` into
  // `plan.md`.
  await expect.poll(() => selection(page)).toBe('notes')
  expect(await accessibilityFindings(page)).toEqual([])
  await page.keyboard.type('plan')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('plan.md')
  // The path lies directly in the root because the focused row was a file there: a new entry goes
  // beside a file.
  expect(await log(page)).toBe(`open ${root}/plan.md new`)

  // A renamed folder stays open, with what is open in it.
  await row(explorer, 'beds').focus()
  await page.keyboard.press('F2')
  await page.keyboard.type('plots')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('plots')
  // The new name sorts after `photos`, so the folder changes places. `spring` still shows its two
  // files, which means that the open state moved from the old paths to the new ones.
  expect((await names(explorer)).slice(0, 7)).toEqual(
    'garden photos plots spring roses.md tulips.md summer'.split(' '),
  )

  // Nothing is done for an unchanged or empty name, nor by Escape.
  await page.keyboard.press('F2')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('plots')
  await page.keyboard.press('F2')
  await page.keyboard.type('beds')
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('plots')
  await explorer.getByRole('button', { name: 'New folder' }).click()
  // A name of nothing but spaces counts as empty, so no folder is made.
  await page.keyboard.type('  ')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('plots')

  // Leaving the field makes the folder, and the focus stays where the person went.
  await explorer.getByRole('button', { name: 'New folder' }).click()
  await page.keyboard.type('autumn')
  // Focusing the button does not press it, so the host stays ready to make the folder.
  await page.getByRole('button', { name: 'Busy' }).focus()
  await row(explorer, 'autumn').waitFor()
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('Busy')
  // The row shows a little before the next change can be made.
  await explorer.getByRole('button', { name: 'New folder', disabled: false }).waitFor()

  const questions: string[] = []
  page.on('dialog', async (dialog) => {
    questions.push(dialog.message())
    // The message is stored first, so the length is 1 for the first question, which is dismissed,
    // and 2 for the second, which is accepted. Playwright leaves the page blocked until a listener
    // answers the dialog.
    await (questions.length > 1 ? dialog.accept() : dialog.dismiss())
  })
  await row(explorer, 'plots').focus()
  await page.keyboard.press('Delete')
  expect(await row(explorer, 'plots').count()).toBe(1)
  await page.keyboard.press('Delete')
  await expect.poll(() => focused(page)).toBe('garden')
  expect(await row(explorer, 'plots').count()).toBe(0)
  expect(questions[0]).toBe('Delete folder “plots” and all of its contents? This cannot be undone.')
  // Unchanged since `plan.md` was made: renaming, making a folder and deleting open nothing.
  expect(await log(page)).toBe(`open ${root}/plan.md new`)
})

test('a new file whose folder is not in sight can be taken to another one', async () => {
  const page = await openExplorer()
  const explorer = embedded(page)
  await page.getByRole('button', { name: 'New file in summer' }).click()
  await page.keyboard.type('bulbs.txt')
  expect(await explorer.getByText(`In ${root}/beds/summer`).count()).toBe(1)
  await explorer.getByRole('button', { name: 'Photos' }).click()
  // Leaving the field would otherwise make the entry. This button keeps the name being typed,
  // changes its folder and selects the stem again, so that Enter can follow directly.
  await expect.poll(() => selection(page)).toBe('bulbs')
  expect(await explorer.getByText('In /').count()).toBe(0)
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('bulbs.txt')
  // Rows 0 and 1 are `garden` and `beds`; the new file right below `photos` shows that it was made
  // there and not in `summer`.
  expect((await names(explorer)).slice(2, 4)).toEqual(['photos', 'bulbs.txt'])
})

test('the menu opens for a row by pointer and by keyboard, and gives the focus back', async () => {
  const page = await openExplorer()
  const explorer = embedded(page)
  const menu = page.getByRole('menu')
  const items = () =>
    menu
      .getByRole('menuitem')
      .evaluateAll((all) =>
        all.filter((item) => !item.matches(':disabled')).map((item) => item.textContent?.trim()),
      )

  // `force` skips Playwright's checks of whether the row can be clicked. The menu still opens for
  // this row, but `menuItems` disables whatever it lists for a symlink.
  await row(explorer, 'latest').click({ button: 'right', force: true })
  expect(await menu.count()).toBe(1)
  expect(await items()).toEqual([])
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('latest')

  await page.keyboard.press('Home')
  // The root offers its own action and the ways to add files, but neither Rename nor Delete, since
  // it is fixed.
  for (const key of ['Shift+F10', 'ContextMenu']) {
    await page.keyboard.press(key)
    await expect
      .poll(items, { message: key })
      .toEqual(['Close folder', 'New file', 'New folder', 'Upload files'])
    expect(await menu.count()).toBe(1)
    // The menu is closed after the first key only; the second one leaves it open for the click on
    // `Close folder`.
    if (key === 'Shift+F10') await page.keyboard.press('Escape')
  }
  await menu.getByRole('menuitem', { name: 'Close folder' }).click()
  expect(await log(page)).toBe('root close')

  await row(explorer, 'notes.md').hover()
  await explorer.getByRole('button', { name: 'File actions for notes.md' }).click()
  await menu.getByRole('menuitem', { name: 'Rename' }).click()
  // Choosing Rename hands the focus to the name field instead of the row; the row gets it back
  // after Escape.
  await expect.poll(() => selection(page)).toBe('notes')
  await page.keyboard.press('Escape')
  await expect.poll(() => focused(page)).toBe('notes.md')

  const choosing = page.locator('[data-state="only for choosing"]')
  await row(choosing, 'notes.md').click({ button: 'right' })
  for (const key of ['Shift+F10', 'F2', 'Delete']) await page.keyboard.press(key)
  expect(await menu.count()).toBe(0)
  expect(await choosing.getByRole('textbox').count()).toBe(0)
})

test('files are uploaded into a folder by choice or drop; folders are refused', async () => {
  const page = await openExplorer()
  const explorer = whole(page)
  const file = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from('seeds') })
  await row(explorer, 'photos').focus()
  // The wait has to begin before the click, or the event could pass unseen. It is not awaited yet,
  // because only the click brings it about.
  const chooser = page.waitForEvent('filechooser')
  await explorer.getByRole('button', { name: 'Upload files' }).click()
  await (await chooser).setFiles([file('a.txt'), file('shed.png'), file('b.txt')])
  // The refused `shed.png` in the middle does not stop the upload: `b.txt` comes after it and ends
  // up with the focus.
  await expect.poll(() => focused(page)).toBe('b.txt')
  await expect
    .poll(() => notices(page))
    .toBe('Upload: shed.png: There already is a “shed.png” here.')

  const drop = (name: string, withFolder = false) =>
    row(explorer, name).evaluate((element, isFolder) => {
      const dataTransfer = new DataTransfer()
      dataTransfer.items.add(new File(['seeds'], 'dropped.txt'))
      // The replaced method stays for as long as the page does, so the drop of a folder has to
      // come last.
      if (isFolder) {
        // Only a person can drag a folder into the page.
        DataTransferItem.prototype.webkitGetAsEntry = () =>
          ({ isDirectory: true }) as FileSystemEntry
      }
      const send = (type: string) => {
        // Without `cancelable`, `preventDefault` would have no effect and `defaultPrevented` would
        // stay false. Dispatching is synchronous, so the answer can be read on the next line.
        const event = new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer })
        element.dispatchEvent(event)
        return event.defaultPrevented
      }
      // As in a real drag, the drop follows only if `dragover` was accepted. True means that both
      // events were handled, not that an upload has finished.
      return send('dragover') && send('drop')
    }, withFolder)
  expect(await drop('notes.md')).toBe(true)
  expect(await drop('src')).toBe(true)
  await expect.poll(() => focused(page)).toBe('dropped.txt')
  expect(await explorer.getByRole('treeitem', { name: 'dropped.txt' }).count()).toBe(1)
  // The notice about `shed.png` has been cleared by now.
  expect(await notices(page)).toBe('')
  await drop('src', true)
  await expect
    .poll(() => notices(page))
    .toBe('Upload: Choose files to upload, rather than folders.')
})

test('what is dragged onto another folder moves there, with what is open in it', async () => {
  const page = await openExplorer()
  const explorer = whole(page)
  // `ariaLevel` is a string and the root has level 1, so entries directly in the root are at
  // `'2'`.
  const levels = () =>
    explorer
      .getByRole('treeitem')
      .evaluateAll((rows) =>
        Object.fromEntries(rows.map((each) => [each.ariaLabel, each.ariaLevel])),
      )
  await row(explorer, 'notes.md').dragTo(row(explorer, 'src'))
  await expect.poll(levels).toMatchObject({ src: '2', 'notes.md': '3' })
  // `spring` lies inside `beds`, so this move must come to nothing. The next one lifts `spring`
  // from level 3 to 2, and `roses.md` at level 3 shows that it is still open.
  await row(explorer, 'beds').dragTo(row(explorer, 'spring'))
  await row(explorer, 'spring').dragTo(row(explorer, 'garden'))
  await expect.poll(levels).toMatchObject({ beds: '2', spring: '2', 'roses.md': '3' })
})

test('while the host is busy, opening and naming wait and nothing else is done', async () => {
  const page = await openExplorer()
  const explorer = whole(page)
  const drag = (name: string) =>
    row(explorer, name).evaluate((element) => {
      const dataTransfer = new DataTransfer()
      const event = new DragEvent('dragstart', { bubbles: true, cancelable: true, dataTransfer })
      element.dispatchEvent(event)
      element.dispatchEvent(new DragEvent('dragend', { bubbles: true }))
      // `getData` gives an empty string for a type that was never set, so `''` means that the row
      // offered no file.
      return dataTransfer.getData('application/x-zarvo-board-file')
    })
  expect(JSON.parse(await drag('notes.md'))).toEqual({
    project: root,
    file: `${root}/notes.md`,
  })
  expect(await drag('photos')).toBe('')

  await page.getByRole('button', { name: 'Busy' }).click()
  await row(explorer, 'notes.md').click({ force: true })
  await row(explorer, '.env').click({ force: true })
  await page.keyboard.press('F2')
  expect(await explorer.getByRole('textbox').count()).toBe(0)
  expect(await drag('notes.md')).toBe('')
  const before = await log(page)
  await page.getByRole('button', { name: 'No longer busy' }).click()
  // Of the two clicks made while busy, only the later one is carried out. The slice leaves just
  // what was logged after the host became ready.
  expect((await log(page)).slice(before.length)).toBe(` open ${root}/.env`)

  await row(explorer, 'notes.md').focus()
  await page.keyboard.press('F2')
  await page.keyboard.type('plan')
  // A real click would take the focus out of the field, and leaving it submits the name; Enter has
  // to reach the field itself.
  await press(page, 'Busy')
  await page.keyboard.press('Enter')
  expect(await explorer.getByRole('textbox').count()).toBe(1)
  await press(page, 'No longer busy')
  // The name waited in the field and is applied without a second Enter.
  await row(explorer, 'plan.md').waitFor()
})

test('a change elsewhere shows once the explorer is in sight, and the focus keeps a row', async () => {
  const page = await openExplorer()
  const explorer = whole(page)
  await row(explorer, 'notes.md').focus()
  await press(page, 'Change elsewhere')
  await row(explorer, 'from elsewhere.md').waitFor()
  // Can be read without polling, since a refresh replaces the rows in one step: where the new file
  // shows, the old one is gone.
  expect(await row(explorer, 'notes.md').count()).toBe(0)
  await expect.poll(() => focused(page)).toBe('garden')

  // What the host selects is shown, and the focus stays.
  await press(page, 'Select BedList.vue')
  await row(explorer, 'BedList.vue').waitFor()
  expect(await row(explorer, 'BedList.vue').getAttribute('aria-selected')).toBe('true')
  expect(await focused(page)).toBe('garden')
})

test('twenty thousand files are walked by keyboard and scroll with little script', async () => {
  const page = await openExplorer()
  const explorer = page.locator('[data-state="twenty thousand files"]')
  await row(explorer, 'seed-00000.txt').focus()
  await page.keyboard.press('End')
  await expect.poll(() => focused(page)).toBe('seed-19999.txt')
  // The search goes on from the last row round to the first match, `seed-07000.txt`.
  await page.keyboard.type('seed-07')
  await expect.poll(() => focused(page)).toBe('seed-07000.txt')
  const box = (await row(explorer, 'seed-07000.txt').boundingBox())!
  const frame = (await explorer.boundingBox())!
  expect(box.y > frame.y && box.y + box.height < frame.y + frame.height).toBe(true)
  // Only rows near the visible part are rendered, however many files there are.
  expect(await explorer.getByRole('treeitem').count()).toBeLessThan(120)

  const steps = 60
  const walk = async () => {
    for (let step = 0; step < steps; step++) await page.keyboard.press('ArrowDown')
    await expect.poll(() => focused(page)).toBe('seed-07060.txt')
  }
  // Sixty presses lead from 07000 to 07060, and the limit for them together is 8 × 60 = 480.
  expect(await scriptTime(page, walk)).toBeLessThan(8 * steps)
})
