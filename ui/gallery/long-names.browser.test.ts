/*
 * Opens the group of long names and measures the drawn boxes, since overflow and cut-off text show
 * only in a real layout.
 */
import { expect, test } from 'vitest'
import { openGroup } from './browser.ts'

test('long names stay in their place, and shortened ones show how they begin', async () => {
  const page = await openGroup('long-names')
  await page.getByRole('button', { name: 'Files' }).click()
  // Collects the names of the states, not a count, so that a failure tells which ones overflow.
  const overflowing = await page
    .locator('[data-state]')
    .evaluateAll((states) =>
      states
        .filter((state) => state.firstElementChild!.scrollWidth > state.clientWidth)
        .map((state) => state.getAttribute('data-state')),
    )
  expect(overflowing).toEqual([])

  const hidden = await page
    .locator('.tree-label, .editor-choice-text, .editor-menu-label')
    .evaluateAll(
      (labels) =>
        labels.filter((label) => {
          // Measures the first character alone. With a label from 100 to 300, one that starts at
          // 98 counts as hidden, one at 99.5 does not.
          const begin = document.createRange()
          const text = [...label.childNodes].find((node) => node.textContent)!
          begin.setStart(text, 0)
          begin.setEnd(text, 1)
          const [first, box] = [begin.getBoundingClientRect(), label.getBoundingClientRect()]
          return first.left < box.left - 1 || first.right > box.right + 1
        }).length,
    )
  expect(hidden).toBe(0)
})
