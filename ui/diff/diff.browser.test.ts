/*
 * Exercises the review of several diffs in the gallery: layouts, loading, jumps to a hunk, long
 * files and files without lines. Files are read and drawn after the page has opened, so the tests
 * wait for a first line or poll for the expected state. Which files were read, and how often, is
 * told by the paths that the page lists in `[data-reads]`.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const PAINT = 'src/kitchen/paint-calculator.ts'
/**
 * The name has to agree with the en-US `label` in messages.ts.
 */
const file = (page: Page, path: string) => page.getByRole('article', { name: `Diff for ${path}` })
/** The files that were read, in order. */
const reads = async (page: Page) => (await page.locator('[data-reads]').textContent())!.split(' ')

async function openReview(): Promise<Page> {
  const page = await openGroup('diffs')
  // Only this file is sure to have its lines afterwards; tests of other files wait for those
  // themselves.
  await file(page, PAINT).locator('.diff-line').first().waitFor()
  return page
}

test('shows lines in both layouts', async () => {
  const page = await openReview()
  const paint = file(page, PAINT)
  const texts = (selector: string) => paint.locator(selector).allInnerTexts()
  // The second sign is a real minus, not a hyphen.
  expect(await paint.locator('.diff-stat').allInnerTexts()).toEqual(['+7', '−6'])
  // An unchanged line shows its old and new number, a changed line only its own side's. Without
  // this last hunk's one added and one deleted line, +7 −6 leaves +6 −5 before it, so new numbers
  // run one ahead: 40 becomes 41.
  expect(await texts('[data-hunk="2"] .diff-line')).toEqual([
    '40\n41\nexport default cost',
    '41\n−\nexport { price } ↵',
    '42\n+\nexport { price, total }',
  ])
  // Lines are plain until it is worked out what changed in them.
  await expect.poll(() => texts('[data-hunk="2"] .diff-word')).toEqual([',', 'total', ' '])

  await page.getByLabel('Side by side').check()
  const pairs = paint.locator('[data-hunk="1"] .diff-pair')
  // Two deleted lines and an added one make two rows, the second with a gap on the right.
  expect(await pairs.nth(2).locator('.diff-line').last().getAttribute('class')).toBe(
    'diff-line padding',
  )
  expect(await paint.locator('.diff-side-labels').innerText()).toBe('Before\nAfter')
  await page.getByLabel('Numbers').uncheck()
  // `count` includes hidden elements, so the numbers have to be gone from the document, not just
  // out of sight.
  expect(await paint.locator('.diff-number').count()).toBe(0)
})

test('reads a file when it comes near, and once for each revision', async () => {
  const page = await openGroup('diffs')
  const list = page.locator('.gallery-review')
  await file(page, PAINT).locator('.diff-line').first().waitFor()
  // Nothing has scrolled yet: being near is enough for a file to be read.
  await expect.poll(() => reads(page)).toContain('src/generated.ts')

  // Files above the view are stale until they come back.
  const once = (await reads(page)).length
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight / 2))
  // The new revision may come only when this file is well above the window, or it would count as
  // near and be read again at once.
  await expect
    .poll(() => file(page, PAINT).evaluate((one) => one.getBoundingClientRect().bottom))
    .toBeLessThan(-400)
  await page.getByRole('button', { name: 'New revision' }).click()
  // `slice(once)` keeps only the reads since the scroll, so the first read of a file cannot
  // satisfy these checks.
  await expect.poll(async () => (await reads(page)).slice(once)).toEqual(['src/generated.ts'])
  await list.evaluate((element) => element.scrollTo(0, 0))
  await expect.poll(async () => (await reads(page)).slice(once)).toContain(PAINT)

  const again = (await reads(page)).length
  await page.getByRole('button', { name: `Collapse ${PAINT}` }).click()
  expect(await file(page, PAINT).locator('.diff-line').count()).toBe(0)
  await page.getByRole('button', { name: `Expand ${PAINT}` }).click()
  // The lines have to be back before the reads are counted, or a repeated read could still be on
  // its way.
  await file(page, PAINT).locator('.diff-line').first().waitFor()
  expect(await reads(page)).toHaveLength(again)
})

test('goes to a hunk', async () => {
  const page = await openReview()
  const paint = file(page, PAINT)
  // Returns what the page reports of the jump, 'true' or 'false' as text. Without `exact` a name
  // also matches as part of a longer one, whatever its case, so 'File' could find several buttons.
  const goTo = async (name: string) => {
    await page.getByRole('button', { name, exact: true }).click()
    return page.locator('output').innerText()
  }
  const active = () =>
    paint
      .locator('.diff-hunk-active')
      .evaluateAll((hunks) => hunks.map((hunk) => (hunk as HTMLElement).dataset.hunk))
  // Starting from a collapsed file shows that a jump opens it as well.
  await page.getByRole('button', { name: `Collapse ${PAINT}` }).click()
  // Negative numbers count from the end, so -1 is hunk 2 here; a number past the last hunk, such
  // as 5, gives 'false'.
  expect(await goTo('Hunk -1')).toBe('true')
  expect(await active()).toEqual(['2'])
  expect(await goTo('Hunk 5')).toBe('false')
  expect(await goTo('Hunk 1')).toBe('true')
  const header = await paint.locator('header').boundingBox()
  const hunk = await paint.locator('[data-hunk="1"]').boundingBox()
  // The hunk's top meets the header's bottom edge, so the header does not cover its first line.
  expect(hunk!.y).toBeCloseTo(header!.y + header!.height, 0)
  expect(await goTo('File')).toBe('true')
  // Going to the file as a whole leaves no hunk marked.
  expect(await active()).toEqual([])
})

/** Lines that are out of sight are drawn when there is time. */
const DRAWN = { timeout: 20_000 }

test('shows long hunks step by step', async () => {
  const page = await openReview()
  const long = file(page, 'harvest.csv')
  const lines = () => long.locator('.diff-line').count()
  // The hunk has 2500 lines and shows 1000 more at each step, so 1500 and then 500 remain, and the
  // last step adds only those.
  await expect.poll(lines, DRAWN).toBe(1000)
  await page.getByRole('button', { name: 'Show more lines (1500 remaining)' }).click()
  await expect.poll(lines, DRAWN).toBe(2000)
  await page.getByRole('button', { name: 'Show more lines (500 remaining)' }).click()
  await expect.poll(lines, DRAWN).toBe(2500)
  expect(await long.locator('.diff-show-more').count()).toBe(0)
})

test('draws only what is near of a very long file', async () => {
  const page = await openReview()
  const long = file(page, 'src/generated.ts')
  const list = page.locator('.gallery-review')
  await list.evaluate((element) => element.scrollTo(0, element.scrollHeight - 5000))
  await expect
    .poll(() =>
      list.evaluate((element) => {
        // Asks what stands at a spot inside the list, because lines drawn somewhere out of sight
        // would prove nothing.
        const { left, top } = element.getBoundingClientRect()
        return document.elementFromPoint(left + 200, top + 300)?.closest('.diff-line') !== null
      }),
    )
    .toBe(true)
  // Far fewer elements than the file has lines, even after a long scroll.
  expect(await long.locator('.diff-line').count()).toBeLessThan(1000)
})

test('says what could not be read, and tries again', async () => {
  const page = await openReview()
  const log = file(page, 'build.log')
  await log.getByRole('alert').getByText('The file could not be compared.').waitFor()
  // A file that could not be compared offers no button to open it, whereas old.txt below has one
  // that is disabled.
  expect(await log.getByRole('button', { name: 'Open build.log' }).count()).toBe(0)
  // Pressed without a scroll: a file that comes near is read again by itself.
  await page.getByRole('button', { name: 'Mend the log' }).dispatchEvent('click')
  await log.getByRole('button', { name: 'Retry' }).dispatchEvent('click')
  await log.locator('.diff-line').first().waitFor()
  expect(await log.getByRole('alert').count()).toBe(0)
})

test('says what there is to say of files without lines', async () => {
  const page = await openReview()
  const picture = file(page, 'photos/wall.png')
  // A binary file has no counts at all, rather than zeros.
  expect(await picture.locator('.diff-stat').count()).toBe(0)
  await picture.getByText('Binary files /dev/null and b/photos/wall.png differ').waitFor()
  // The text matches as a part: the message goes on with advice to refresh.
  await file(page, 'old.txt').getByText('No textual changes in this comparison.').waitFor()
  expect(await page.getByRole('button', { name: 'Open old.txt' }).isDisabled()).toBe(true)
})
