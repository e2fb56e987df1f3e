/*
 * Drives the gallery's composers in a real browser: titles, the form for a new item, and the same
 * form in a dialog. Keys, input method and drops go in as a user's would, and the result is read
 * from the page or from its log, which gets a line for each reported event.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const log = async (page: Page) => (await page.getByTestId('log').textContent())?.split('\n') ?? []
const suggestions = (page: Page) => page.getByRole('listbox', { name: 'Mentions' })

test('a title takes a mention, submits, and is left with Escape', async () => {
  const page = await openGroup('composers')
  const title = field(page, 'Note title').first()
  // A press on a mention opens it, so the click goes to the corner, and Control+End then brings
  // the caret behind the text.
  await title.click({ position: { x: 5, y: 5 } })
  await page.keyboard.press('Control+End')
  // Case does not matter for a name in brackets: this one becomes the mention "Call the printer",
  // while `[[Nothing]]` below stays text.
  await page.keyboard.type(' [[call the PRINTER]]')
  await expect.poll(() => title.locator('.zarvo-mention').count()).toBe(2)
  await page.keyboard.type('or [[Nothing]] @pau')
  await suggestions(page).waitFor()
  // The first Enter takes the suggestion, the second submits the title, and Escape gives up the
  // focus.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  expect(await log(page)).toEqual([
    '"submit" "Talk about Spring plan with everybody Call the printer or [[Nothing]] Paula Lima "',
    '"cancel"',
  ])
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')

  await title.locator('.zarvo-mention').first().click()
  expect((await log(page)).at(-1)).toContain('"open" {"href":')
})

test('a title follows an input method while it writes', async () => {
  const page = await openGroup('composers')
  await field(page, 'View name').click()
  const device = await page.context().newCDPSession(page)
  const caret = { selectionStart: 1, selectionEnd: 1 }
  await device.send('Input.imeSetComposition', { text: '日', ...caret })
  // The placeholder has to go while the text is still being composed, before anything is
  // committed.
  await expect.poll(() => page.getByText('Name this view').count()).toBe(0)
  // The committed text replaces the composed one, so a leftover would show as `日日本`.
  await device.send('Input.insertText', { text: '日本' })
  expect(await field(page, 'View name').textContent()).toBe('日本')
})

test('a new item is submitted from its title, its text and its button, once it has a name', async () => {
  const page = await openGroup('composers')
  const form = page.getByRole('form', { name: 'New note' })
  const submit = form.getByRole('button', { name: 'Create note' })
  await form.getByRole('textbox', { name: 'Note title' }).click()
  // Blanks are no name: Enter submits nothing, the button stays disabled and the heading keeps its
  // default.
  await page.keyboard.type('  ')
  await page.keyboard.press('Enter')
  expect(await submit.isDisabled()).toBe(true)
  expect(await form.getByRole('heading').textContent()).toBe('New note')

  await page.keyboard.type('Trip')
  expect(await form.getByRole('heading').textContent()).toBe('Trip')
  await page.keyboard.press('Enter')
  await field(page, 'Note text').click()
  await page.keyboard.type('Pack')
  await page.keyboard.press('Control+Enter')
  await page.keyboard.press('Control+s')
  await submit.click()
  expect(await field(page, 'Note text').locator('p').count()).toBe(1)
  // One line each for Enter in the title, Control+Enter, Control+s and the button. A line from the
  // Enter on blanks would make it five.
  expect(await log(page)).toHaveLength(4)
})

test('files come from the button and from a drop, which never leaves the page', async () => {
  const page = await openGroup('composers')
  const form = page.getByRole('form', { name: 'New note' })
  const file = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from('x') })
  await form.locator('input[type=file]').setInputFiles([file('a.txt'), file('b.txt')])
  await form.getByText('b.txt').waitFor()

  const drop = (name: string) =>
    page.getByRole('form', { name }).evaluate((element) => {
      const dataTransfer = new DataTransfer()
      dataTransfer.items.add(new File(['x'], 'c.txt'))
      const options = { dataTransfer, bubbles: true, cancelable: true }
      const events = ['dragover', 'drop'].map((type) => new DragEvent(type, options))
      // `dispatchEvent` returns false for a cancelled event, so true here means that the page took
      // the event and the browser will not open the file itself.
      return events.map((event) => !element.dispatchEvent(event))
    })
  expect(await drop('New note')).toEqual([true, true])
  await form.getByText('c.txt').waitFor()
  // This form shows no file, yet it has to cancel the drop as well, or the browser would leave the
  // page.
  expect(await drop('New Desk')).toEqual([true, true])
  expect(await page.getByRole('form', { name: 'New Desk' }).getByText('c.txt').count()).toBe(0)
})

test('in a dialog the suggestions are above everything and can be pressed', async () => {
  const page = await openGroup('composers')
  await page.getByRole('button', { name: 'New note…' }).click()
  const dialog = page.getByRole('dialog')
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Note title')
  await page.keyboard.type('For @')
  // The option is looked up within the dialog, and the click only succeeds if nothing covers it.
  await dialog.getByRole('option', { name: 'Paula Lima' }).click()
  await expect.poll(() => dialog.locator('.zarvo-mention').textContent()).toBe('Paula Lima')
  // Typing on without another click shows that the focus is still in the title after the press.
  await page.keyboard.type('x')
  expect(await dialog.getByRole('heading').textContent()).toBe('For Paula Lima x')
})
