/*
 * Drives the gallery's trees in a browser and judges them by what a person or a screen reader
 * gets. Rows are found by role and name, keys and clicks go in, and the answers come from ARIA
 * attributes, the focused element and a text log on the page. Steps within a test build on each
 * other, so their order matters.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup, scriptTime } from '../gallery/browser.ts'

const notes = (page: Page) => page.getByRole('tree', { name: 'Notes' })
const row = (page: Page, name: string) => notes(page).getByRole('treeitem', { name })
const log = (page: Page) => page.locator('[data-log]').innerText()
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label'))

test('one tab stop, arrow keys that open, close and walk the tree, and letters that find a row', async () => {
  const page = await openGroup('trees')
  // Before a row has had the focus, the tab stop rests on the selected one, not on House, the
  // first.
  expect(await notes(page).locator('[tabindex="0"]').getAttribute('aria-label')).toBe('Kitchen')
  await row(page, 'Kitchen').focus()
  // A step starts where the last one ended. The first ArrowRight on Empty folder opens it, the
  // second finds no child and stays. ArrowLeft closes House, so ArrowDown skips its children and
  // lands on Travel. The h follows within the 700 ms pause and makes the search "eh", which
  // matches no row; after a longer pause it would find House.
  const steps = [
    ['ArrowUp', 'House'],
    ['ArrowUp', 'House'],
    ['ArrowRight', 'Kitchen'],
    ['ArrowLeft', 'House'],
    ['End', 'Empty folder'],
    ['ArrowDown', 'Empty folder'],
    ['ArrowRight', 'Empty folder'],
    ['ArrowRight', 'Empty folder'],
    ['Home', 'House'],
    ['ArrowLeft', 'House'],
    ['ArrowDown', 'Travel'],
    ['e', 'Empty folder'],
    ['h', 'Empty folder'],
  ] as const
  for (const [key, name] of steps) {
    await page.keyboard.press(key)
    // The key stands on both sides so that a failure names its step.
    expect([key, await focused(page)]).toEqual([key, name])
  }
  expect(await notes(page).locator('[tabindex="0"]').count()).toBe(1)
  expect(await row(page, 'House').getAttribute('aria-expanded')).toBe('false')
  expect(await row(page, 'House').getAttribute('aria-selected')).toBe('false')
  expect(await row(page, 'Empty folder').getAttribute('aria-expanded')).toBe('true')
})

test('the chevron opens a folder without selecting it; a leaf’s empty one selects the row', async () => {
  const page = await openGroup('trees')
  await row(page, 'Travel').locator('.tree-chevron').click()
  expect(await row(page, 'Travel').getAttribute('aria-expanded')).toBe('true')
  expect(await row(page, 'Travel').getAttribute('aria-selected')).toBe('false')
  // Two clicks close the folder and open it again, so it ends as it began.
  await row(page, 'Travel').locator('.tree-chevron').dblclick()
  expect(await row(page, 'Travel').getAttribute('aria-expanded')).toBe('true')
  await row(page, 'Lisbon').locator('.tree-chevron').click()
  expect(await row(page, 'Lisbon').getAttribute('aria-selected')).toBe('true')
})

test('a name is typed in place, with spaces, and the row has the focus back', async () => {
  const page = await openGroup('trees')
  await row(page, 'Roof').focus()
  await page.keyboard.press('F2')
  const field = notes(page).getByRole('textbox', { name: 'Name' })
  // Typing replaces the old name only once that is selected, so this waits for the field and its
  // selection.
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('Roof')
  expect(await notes(page).getByRole('button', { name: 'Actions for Roof' }).count()).toBe(0)
  await page.keyboard.type('New roof')
  expect(await field.innerText()).toBe('New roof')
  await page.keyboard.press('Enter')
  expect(await log(page)).toBe('rename house/Roof New roof')
  expect(await focused(page)).toBe('New roof')
  // The Enter that ends the rename must not press the row too, which would select it.
  expect(await row(page, 'New roof').getAttribute('aria-selected')).toBe('false')

  await page.keyboard.press('F2')
  // Letters typed before the field is there would go to the row's search by name.
  await expect.poll(() => field.count()).toBe(1)
  await page.keyboard.type('discarded')
  await page.keyboard.press('Escape')
  expect(await row(page, 'New roof').innerText()).toBe('New roof')
  expect(await focused(page)).toBe('New roof')
  expect(await log(page)).toBe('rename house/Roof New roof')
})

test('two pasted lines make one name, which shows from its start after the rename', async () => {
  const page = await openGroup('trees')
  // Found by position, because the name changes and is even empty for a while.
  const label = notes(page).locator('.tree-label').nth(3)
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  // The line break and the spaces after it must become one space, and the last line break must
  // vanish: the "l" typed later then turns "hal" into "hall".
  await page.evaluate(() =>
    navigator.clipboard.writeText('The roof over the\n  kitchen, the bath and the hal\n'),
  )
  await row(page, 'Roof').focus()
  await page.keyboard.press('F2')
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('Roof')
  await page.keyboard.press('Backspace')
  expect((await label.boundingBox())!.width, 'an emptied field can be seen').toBeGreaterThan(100)
  await page.keyboard.press('ControlOrMeta+V')
  await page.keyboard.type('l')
  // The name is wider than its label, which has scrolled along with the typing.
  expect(await label.evaluate((element) => element.scrollLeft)).toBeGreaterThan(0)
  await page.keyboard.press('Enter')
  expect(await log(page)).toBe('rename house/Roof The roof over the kitchen, the bath and the hall')
  expect(await label.evaluate((element) => element.scrollLeft)).toBe(0)
})

test('rows are dragged by mouse, never by a finger', async () => {
  const page = await openGroup('trees')
  // A dragstart does not tell a finger from a mouse, so the pointerdown before it has to. Touch
  // goes first, while the log is still empty.
  const drag = (pointerType: string) =>
    row(page, 'Roof').evaluate((element, type) => {
      element.dispatchEvent(new PointerEvent('pointerdown', { pointerType: type, bubbles: true }))
      element.dispatchEvent(new DragEvent('dragstart', { bubbles: true, cancelable: true }))
    }, pointerType)
  await drag('touch')
  expect(await log(page)).toBe('')
  await drag('mouse')
  expect(await log(page)).toBe('drag house/Roof')
})

test('a file’s rename starts with the name before its extension', async () => {
  const page = await openGroup('trees')
  await page.getByRole('treeitem', { name: 'report.final.pdf' }).click()
  // The selection ends before the last dot, so "final" counts as part of the name.
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('report.final')
  // Leaving the field by a click elsewhere ends the rename, and the unchanged name is logged too.
  await page.locator('h1').click()
  expect(await log(page)).toBe('rename file report.final.pdf')
})

test('nothing in a busy tree takes the focus or a press', async () => {
  const page = await openGroup('trees')
  const rows = page.getByRole('tree', { name: 'Busy' }).getByRole('treeitem')
  expect(await rows.evaluateAll((all) => all.map((each) => each.matches(':disabled')))).toEqual([
    true,
    true,
    true,
  ])
})

test('ten thousand rows scroll with little script and can be walked from end to end', async () => {
  const page = await openGroup('trees')
  const long = page.getByRole('tree', { name: 'Long' })
  const steps = 60
  const scroll = () =>
    long.evaluate(async (tree, count) => {
      for (let step = 0; step < count; step += 1) {
        tree.parentElement!.scrollBy(0, 240)
        // Waiting for a frame makes the tree draw after each scroll; otherwise the 60 scrolls
        // could merge into one.
        await new Promise(requestAnimationFrame)
      }
    }, steps)
  expect(await scriptTime(page, scroll)).toBeLessThan(8 * steps)

  await long.getByRole('treeitem').nth(20).focus()
  // Row 10000 is not drawn yet. It has to become the tab stop, and so be drawn, before it can take
  // the focus.
  await page.keyboard.press('End')
  expect(await focused(page)).toBe('Row 10000')
  await page.keyboard.press('Home')
  expect(await focused(page)).toBe('Row 1')
  expect(await long.getByRole('treeitem').count()).toBeLessThan(120)

  await page.getByRole('button', { name: 'Select row 7001' }).click()
  const selected = long.getByRole('treeitem', { name: 'Row 7001', exact: true })
  await expect.poll(() => selected.isVisible()).toBe(true)
  // A row scrolled out of sight still counts as visible for Playwright, so the boxes are compared,
  // with one pixel allowed for rounding.
  const [box, frame] = [await selected.boundingBox(), await long.locator('..').boundingBox()]
  expect(box!.y).toBeGreaterThanOrEqual(frame!.y - 1)
  expect(box!.y + box!.height).toBeLessThanOrEqual(frame!.y + frame!.height + 1)
})

test('rows show when what was above the tree goes away', async () => {
  const page = await openGroup('trees')
  const rows = page.getByRole('tree', { name: 'Long' }).getByRole('treeitem')
  const lastRow = () => rows.last().evaluate((row) => row.getBoundingClientRect().bottom)
  // The block of 3000 pixels pushes the tree out of sight. The resize event is sent by hand, since
  // a change of style sends none to the window.
  await rows.first().evaluate((row) => {
    const scroller = row.closest<HTMLElement>('.gallery-long')!
    Object.assign(scroller.style, { position: 'fixed', inset: 0, height: 'auto' })
    const above = document.createElement('div')
    above.id = 'above'
    above.style.height = '3000px'
    scroller.prepend(above)
    window.dispatchEvent(new Event('resize'))
  })
  await expect.poll(() => rows.count()).toBeLessThan(20)
  // The tree moves up without anyone scrolling or resizing the window, and still has to notice.
  await page.evaluate(() => document.getElementById('above')!.remove())
  await expect.poll(lastRow).toBeGreaterThan(800)
})

test.each(['light', 'dark'] as const)('trees have no serious finding in %s', async (theme) => {
  const page = await openGroup('trees', { theme })
  expect(await accessibilityFindings(page)).toEqual([])
})
