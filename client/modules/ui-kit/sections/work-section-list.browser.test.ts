/*
 * Follows one list of sections in a real browser, from its short form through showing the empty
 * sections, tabbing, a new row and a reload, back to the short form. The steps share one page, and
 * each relies on the state left by the one before.
 */
import { openGroup } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'

test('empty sections stay out of the way until they get rows', async () => {
  const page = await openGroup('sections')
  const list = page.getByRole('region', { name: 'Home' })
  // Sorts the visible children by their place on the screen, so an order made by styles counts and
  // not the order in the document.
  const sections = () =>
    list.evaluate((element) =>
      [...element.children]
        .filter((child) => child.checkVisibility())
        .sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)
        .map((child) => child.getAttribute('aria-label') ?? child.textContent?.trim()),
    )
  expect(await sections()).toEqual(['Tasks', 'Recent', 'Show 2 more'])

  await list.getByRole('button', { name: 'Show 2 more' }).click()
  const all = ['Tasks', 'Recent', 'Agents', 'Terminals', 'Show less']
  expect(await sections()).toEqual(all)
  const strengths = await Promise.all(
    ['Tasks', 'Agents'].map((name) =>
      list
        .getByRole('button', { name })
        .evaluate((heading) => Number(getComputedStyle(heading).opacity)),
    ),
  )
  expect(strengths, 'the heading steps back with its section').toEqual([1, 0.5])

  const focused: (string | null)[] = []
  await list.getByRole('button', { name: 'Tasks' }).focus()
  // Tabs from the first section to the last button. The limit of 20 steps ends the loop if focus
  // never gets there.
  for (let step = 0; step < 20 && focused.at(-1) !== 'Show less'; step++) {
    const name = await page.evaluate(() => {
      const { activeElement: element } = document
      return element?.getAttribute('aria-label') ?? element?.textContent?.trim() ?? null
    })
    focused.push(name)
    await page.keyboard.press('Tab')
  }
  // Other stops on the way are ignored; the named ones must come in the order seen on screen.
  expect(focused.filter((name) => name && all.includes(name))).toEqual(all)

  await page.getByRole('button', { name: 'Start an agent' }).click()
  // Agents now has a row and moves to the top. After the reload it is back in its old place, while
  // the empty sections are still shown.
  await expect.poll(sections).toEqual(['Agents', 'Tasks', 'Recent', 'Terminals', 'Show less'])
  await page.reload()
  await expect.poll(sections).toEqual(all)
  await list.getByRole('button', { name: 'Show less' }).click()
  expect(await sections()).toEqual(['Tasks', 'Recent', 'Show 2 more'])
})
