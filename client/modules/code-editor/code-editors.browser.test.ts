/*
 * Works the gallery's editors with a real keyboard and mouse, since focus, key bindings and undo
 * groups depend on the browser. The first test reads what the page has logged as JSON; the second
 * has two windows on one file, source in one and formatted text in the other. Edits arrive after a
 * delay, so the tests wait for a text before they go on.
 */
import { expect, test } from 'vitest'
import { openGroup } from '@zarvo/ui/gallery/browser'

test('keys save and undo, and lines that are typed end as those of the file', async () => {
  const page = await openGroup('code-editors')
  const read = async () => JSON.parse((await page.getByTestId('log').textContent()) ?? '')
  await page.getByRole('textbox', { name: 'Read' }).click()
  await page.keyboard.press('Control+s')
  await page.keyboard.type('x')
  await page.getByRole('textbox', { name: 'Script' }).click()
  await page.keyboard.press('Control+Home')
  // At once, as letters that come slowly are undone one by one.
  await page.keyboard.insertText('// Adds up.')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Control+s')
  await expect.poll(read).toEqual([['save'], expect.stringMatching(/^\/\/ Adds up\.\r\nexport/)])
  // The first undo takes back the line break and the second the comment, which went in as one
  // piece.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await expect.poll(read).toEqual([['save'], expect.stringMatching(/^export/)])
})

test('source and live text of one file follow each other, with the others’ carets', async () => {
  const page = await openGroup('code-editors')
  const paula = page.getByRole('textbox', { name: 'Paula’s window' })
  const rui = page.getByRole('textbox', { name: 'Rui’s window' })
  await paula.click()
  await page.keyboard.press('Control+End')
  await page.keyboard.insertText('And *sun*.')
  // The asterisks are gone here, as this window shows the emphasis instead of its source.
  await rui.getByText('And sun.').waitFor()
  await page.locator('.zarvo-markdown-caret', { hasText: 'Paula' }).waitFor()

  await rui.getByRole('heading', { name: 'Peas' }).click()
  await page.keyboard.press('End')
  await page.keyboard.type(' and beans')
  await paula.getByText('# Peas and beans').waitFor()
  await paula.locator('.cm-zarvo-caret', { hasText: 'Rui' }).waitFor()

  await paula.click()
  // Undo in this window takes back Paula's sentence but not what Rui typed after it.
  await page.keyboard.press('Control+z')
  // Case matters here: "And" has to go while "and beans" stays.
  await expect.poll(() => paula.innerText()).not.toContain('And')
  await paula.getByText('# Peas and beans').waitFor()
})
