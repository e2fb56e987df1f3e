/*
 * Checks the file viewers in a real browser: how a picture is sized, how a broken one recovers,
 * and which modes each kind of content offers. Each test opens the same gallery group and picks
 * its examples by their `data-state`. The gallery's log serves as a signal that a picture has
 * loaded and as a record of the chosen mode.
 */
import { openGroup } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

const canvas = (page: Page, state: string) =>
  page.locator(`[data-state="${state}"]`).getByRole('group', { name: 'Image canvas' })

test('a picture fits into its place or scrolls at its own size', async () => {
  const page = await openGroup('viewers')
  // The log names the picture's size once it is known; measuring before that could find an image
  // without dimensions.
  await page.getByTestId('log').getByText('160 × 120').waitFor()
  const sizes = (state: string) =>
    canvas(page, state).evaluate((element) => {
      // Gives the ratio of the sides, then whether the canvas scrolls sideways and whether it
      // scrolls down.
      const picture = element.querySelector('img')!
      return [
        picture.offsetWidth / picture.offsetHeight,
        element.scrollWidth > element.clientWidth,
        element.scrollHeight > element.clientHeight,
      ]
    })
  const [ratio, ...scrolls] = await sizes('larger than its place')
  // `offsetWidth` and `offsetHeight` are whole pixels, so a scaled picture may miss 4:3 slightly.
  // At its own size, 160 / 120 is exact.
  expect(ratio).toBeCloseTo(4 / 3, 1)
  expect(scrolls).toEqual([false, false])
  expect(await sizes('at its own size')).toEqual([4 / 3, true, true])
})

test('a file that is no picture says so and can be read again', async () => {
  const page = await openGroup('viewers')
  await page.getByText('Image: This image could not be decoded.').waitFor()
  // The canvas is absent while the message shows, and Retry must swap the two.
  expect(await canvas(page, 'not an image').count()).toBe(0)
  await page.getByRole('button', { name: 'Retry' }).click()
  await canvas(page, 'not an image').getByRole('img', { name: 'broken.png' }).waitFor()
  expect(await page.getByText('could not be decoded').count()).toBe(0)
})

test('each kind of content offers its own modes', async () => {
  const page = await openGroup('viewers')
  const offered = async (state: string) => {
    await page.locator(`[data-state="${state}"]`).getByRole('combobox').click()
    const labels = await page.getByRole('option').allInnerTexts()
    // The options are looked up on the whole page, so this list must close before the next one
    // opens.
    await page.keyboard.press('Escape')
    return labels.join(', ')
  }
  expect(await offered('a file with a preview')).toBe(
    'Source Mode, Reading Mode, Live Preview, Source & Live',
  )
  expect(await offered('any file')).toBe('Source Mode, Reading Mode')
  expect(await offered('Markdown')).toBe('Live Preview, Source Mode, Reading Mode')
  expect(await offered('a diagram')).toBe('Live Preview, Source & Live, Source')

  await page.getByRole('combobox', { name: 'File view' }).first().click()
  await page.getByRole('option', { name: 'Source & Live' }).click()
  await page.getByRole('checkbox', { name: 'Interact with component' }).check()
  // The log holds the mode's value, `split`, and not its label.
  expect(await page.getByTestId('log').innerText()).toContain('split true')
})
