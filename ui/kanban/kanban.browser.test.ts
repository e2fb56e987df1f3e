/*
 * Drives the boards of the gallery page in a browser with real key and mouse input. What happened
 * is read back from outside: the status text that the board announces, the page's log of the calls
 * it received, the focused card and attributes on the lanes. The log grows during a test, so a
 * later expectation repeats the earlier entries, and an unchanged log proves that nothing was
 * moved. Each test opens the group afresh and then depends on its own steps running in order.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup, scriptTime } from '../gallery/browser.ts'

/**
 * The card, lane and status helpers look inside the default board; a test of another board has to
 * build its own locators from this one.
 */
const board = (page: Page, name = 'House') => page.getByRole('group', { name, exact: true })
const card = (page: Page, id: string) => board(page).locator(`[data-kanban-card="${id}"]`)
const lane = (page: Page, id: string) => board(page).locator(`[data-kanban-lane="${id}"]`)
const said = (page: Page) => board(page).getByRole('status').innerText()
const log = (page: Page) => page.getByTestId('log').innerText()
/**
 * Gives null when the focus is on an element that is no card, which the Tab case below relies on.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.getAttribute('data-kanban-card'))

/** Presses a card and takes it to a point in a lane; the caller lets it go. */
async function drag(page: Page, id: string, to: string, y = 300) {
  // The height y counts from the top of the lane, so it decides the place at which the card would
  // land.
  const from = (await card(page, id).boundingBox())!
  const box = (await lane(page, to).boundingBox())!
  await page.mouse.move(from.x + 30, from.y + 12)
  await page.mouse.down()
  await page.mouse.move(from.x + 34, from.y + 12)
  await page.mouse.move(box.x + box.width / 2, box.y + y, { steps: 4 })
}

test('keys walk over the board, past empty and collapsed lanes', async () => {
  const page = await openGroup('boards', { width: 1900 })
  expect(await board(page).locator('[data-kanban-card][tabindex="0"]').count()).toBe(1)
  await card(page, 'a').focus()
  // Up from the first card and down from the last find no neighbor and leave the focus alone.
  // Right keeps the height: b is second in its lane and reaches d, also second. From third place,
  // e skips the empty Waiting lane and gets f, the last card of a shorter lane. Right from g finds
  // no further expanded lane with cards.
  const steps = [
    ['ArrowUp', 'a'],
    ['End', 'b'],
    ['ArrowDown', 'b'],
    ['ArrowRight', 'd'],
    ['End', 'e'],
    ['ArrowRight', 'f'],
    ['ArrowRight', 'g'],
    ['ArrowRight', 'g'],
    ['ArrowLeft', 'f'],
  ] as const
  for (const [key, id] of steps) {
    await page.keyboard.press(key)
    await expect.poll(() => focused(page), { message: key }).toBe(id)
  }
  await page.keyboard.press('Enter')
  await page.keyboard.press('Shift+F10')
  await page.getByRole('menu', { name: 'Card menu' }).waitFor()
  // Opening the menu adds nothing to the log, so the entry from Enter is still the whole text.
  expect(await log(page)).toBe('open f')
})

test('a card is carried by keys, with words for every step', async () => {
  const page = await openGroup('boards', { width: 1900 })
  await card(page, 'b').focus()
  await page.keyboard.press('Space')
  await expect.poll(() => said(page)).toContain('Try a shorter welcome picked up in Ideas.')
  // Lanes count from 0 inside and from 1 in the words. From index 1, Right keeps the index and
  // says position 2 of 4, the lane's three cards plus the carried one. Index 2 is then cut to 0 in
  // the empty Waiting lane, where Down has no room and the words stay the same.
  for (const [key, words] of [
    ['ArrowRight', 'In progress, position 2 of 4.'],
    ['ArrowDown', 'In progress, position 3 of 4.'],
    ['ArrowRight', 'Waiting, position 1 of 1.'],
    ['ArrowDown', 'Waiting, position 1 of 1.'],
    ['ArrowRight', 'Done, position 1 of 2.'],
    // The last lane but one takes no card, and the last one is collapsed.
    ['ArrowRight', 'Done, position 1 of 2.'],
  ] as const) {
    await page.keyboard.press(key)
    await expect.poll(() => said(page), { message: key }).toBe(words)
    expect(await focused(page)).toBe('b')
  }
  await page.keyboard.press('Enter')
  await expect.poll(() => said(page)).toBe('Try a shorter welcome moved to Done.')
  // The log holds the index, 0, where the words said position 1.
  expect([await log(page), await focused(page)]).toEqual(['move b done 0', 'b'])

  await page.keyboard.press('Space')
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Escape')
  await expect.poll(() => said(page)).toBe('Try a shorter welcome put back.')
  await page.keyboard.press('Space')
  // Tab puts the card back without taking the focus and without stopping the browser's own step,
  // so the focus leaves the cards. Escape above asks for the focus to stay on the card.
  await page.keyboard.press('Tab')
  await expect.poll(() => said(page)).toBe('Try a shorter welcome put back.')
  expect([await log(page), await focused(page)]).toEqual(['move b done 0', null])
})

test('a press elsewhere puts back what the keys carry', async () => {
  const page = await openGroup('boards')
  await card(page, 'a').focus()
  await page.keyboard.press('Space')
  await card(page, 'c').click()
  // No move entry for a: the press ended the carry without a drop, and the same click still opened
  // c.
  expect(await log(page)).toBe('open c')
})

test('the pointer carries a card to the place it points at', async () => {
  const page = await openGroup('boards', { width: 1900 })
  await drag(page, 'a', 'started', 170)
  expect(await lane(page, 'started').getAttribute('data-drop-target')).toBe('true')
  expect(await lane(page, 'paid').getAttribute('data-refused')).toBe('true')
  expect(await page.locator('.kanban-ghost').innerText()).toContain('Invite')
  await page.mouse.up()
  expect(await log(page)).toBe('move a started 1')
  // The last lane is collapsed, which the arrow keys pass over, yet the pointer can drop into it.
  await drag(page, 'b', 'canceled')
  await page.mouse.up()
  expect(await log(page)).toBe('move a started 1, move b canceled 0')
})

test('a card goes back from its own lane, from one that refuses it, and on Escape', async () => {
  const page = await openGroup('boards', { width: 1900 })
  // A release over the card's own lane and one over a lane that refuses it both leave the log
  // empty.
  for (const to of ['started', 'paid']) {
    await drag(page, 'd', to)
    await page.mouse.up()
  }
  await drag(page, 'd', 'done')
  await page.keyboard.press('Escape')
  expect(await page.locator('.kanban-ghost').count()).toBe(0)
  // Escape has already ended the drag while the button was down, so this release must not count as
  // a drop.
  await page.mouse.up()
  await drag(page, 'd', 'done')
  await page.mouse.move(600, 5)
  await page.mouse.up()
  expect(await log(page)).toBe('')
  // An ordinary click still opens the card after these abandoned drags.
  await card(page, 'd').click()
  expect(await log(page)).toBe('open d')
})

test('lanes say what they hold, and stay as people left them', async () => {
  const page = await openGroup('boards', { width: 1900 })
  const names = await board(page)
    .getByRole('region')
    .evaluateAll((lanes) => lanes.map((each) => each.ariaLabel))
  // The count in a name can exceed the cards at hand: a plus marks a lane with more to fetch, and
  // Done gives its full total.
  expect(names).toEqual([
    'Ideas, 2+ cards',
    'In progress, 3 cards',
    'Waiting, 0 cards',
    'Done, 1,240 cards',
    'Paid, 1 card, 4,200 euros in all',
    'Canceled, 0 cards',
  ])
  await page.getByRole('button', { name: 'Show more' }).first().click()
  // A collapsed lane has no list element, so counting lists tells whether it is open.
  await lane(page, 'canceled').getByText('Canceled').click()
  expect(await lane(page, 'canceled').getByRole('list').count()).toBe(1)
  await board(page).getByRole('button', { name: 'Collapse Ideas' }).click()
  await drag(page, 'c', 'done')
  await page.mouse.up()
  expect(await log(page)).toBe('more ideas, move c done 1')
  // The move changes the board's cards, and both lanes must keep the state that was set by hand
  // before it.
  expect(await lane(page, 'ideas').getByRole('list').count()).toBe(0)
  expect(await lane(page, 'canceled').getByRole('list').count()).toBe(1)
})

test('a disabled board still opens cards but moves none', async () => {
  const page = await openGroup('boards')
  // The same card id exists on the default board too, so the search starts from this board.
  const own = board(page, 'Disabled').locator('[data-kanban-card="a"]')
  await own.focus()
  await page.keyboard.press('Space')
  expect(await board(page, 'Disabled').getAttribute('data-moving')).toBe(null)
  await own.click()
  expect(await log(page)).toBe('open a anyway')
})

test('ten thousand cards scroll with little script and can be walked from end to end', async () => {
  const page = await openGroup('boards')
  const large = board(page, 'Customers')
  const list = large.locator('[data-kanban-list="0"]')
  // Wheel events go to whatever lies under the pointer, so it has to rest on the list first.
  await list.hover()
  const steps = 60
  const scroll = async () => {
    for (let step = 0; step < steps; step += 1) {
      await page.mouse.wheel(0, 150)
      // Waiting for a frame after each turn lets the board draw step by step. Sixty turns of 150
      // pixels make 9,000, hence the check for more than 8,000.
      await page.evaluate(() => new Promise(requestAnimationFrame))
    }
    await expect.poll(() => list.evaluate((element) => element.scrollTop)).toBeGreaterThan(8000)
  }
  expect(await scriptTime(page, scroll)).toBeLessThan(8 * steps)
  // The count covers every lane of this board, so it fails if the long lanes are drawn whole.
  expect(await large.locator('[data-kanban-card]').count()).toBeLessThan(200)

  await list.locator('[data-kanban-card]').last().focus()
  // The target comes from the lane's data, not from its elements, so End must reach a card that
  // was not drawn a moment before.
  await page.keyboard.press('End')
  await expect.poll(() => focused(page)).toBe('card-9995')
  // The cards around it are drawn once the list has scrolled.
  await list.locator('[data-kanban-card="card-9990"]').waitFor()
  await page.keyboard.press('Home')
  await expect.poll(() => focused(page)).toBe('card-0')
  await expect.poll(() => list.evaluate((element) => element.scrollTop)).toBe(0)
})
