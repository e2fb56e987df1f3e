/*
 * Drives the activity bar in a real browser by keyboard, mouse, menu and touch. Each test opens
 * the `activity-bars` group afresh and finds items by their accessible names. What the bar reports
 * is read from a log on the page, which gathers entries over a whole test, so an unchanged log
 * proves that a gesture reported nothing. The drag distances are chosen around the 6 px slop and
 * the 350 ms long press of `use-dragging.ts`.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup, stopClock } from '../gallery/browser.ts'

const bar = (page: Page) => page.getByRole('navigation', { name: 'Activity Bar' })
/**
 * Exact, so an item with unread entries is found only by its full label, such as `Inbox, 1
 * unread`.
 */
const item = (page: Page, name: string) => bar(page).getByRole('button', { name, exact: true })
const log = (page: Page) => page.getByTestId('log').innerText()
const focused = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel)
const menu = (page: Page) => page.getByRole('menu', { name: 'Activity Bar items menu' })

/**
 * In viewport coordinates, which both the mouse and the touch events take.
 */
async function middle(page: Page, name: string) {
  const { x, y, width, height } = (await item(page, name).boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

test('buttons say what they are and what is unread', async () => {
  const page = await openGroup('activity-bars')
  const badge = (name: string) =>
    item(page, name).locator('[data-count]').getAttribute('data-count')
  expect(await badge('Inbox, 1 unread')).toBe('1')
  // The badge stops at `99+`, while the label still tells the full number.
  expect(await badge('Agents, 100 unread')).toBe('99+')
  expect(await item(page, 'Trash').count()).toBe(0)
  expect(await item(page, 'Desks').getAttribute('aria-expanded')).toBe('true')
  // One item alone can be reached with Tab. The locator is strict and would throw if a second one
  // matched.
  expect(await bar(page).locator('[tabindex="0"]').getAttribute('aria-label')).toBe('Desks')
})

test('arrows walk around the bar, and with Alt they move an activity', async () => {
  const page = await openGroup('activity-bars')
  await item(page, 'Desks').focus()
  // Each key with the item that has the focus afterwards. Settings is in the footer and Desks is
  // first, so Alt+ArrowUp moves neither. Only Alt+ArrowDown changes the order, hence the single
  // entry in the log.
  const steps = [
    ['ArrowUp', 'Settings'],
    ['Alt+ArrowUp', 'Settings'],
    ['ArrowDown', 'Desks'],
    ['Alt+ArrowUp', 'Desks'],
    ['End', 'Settings'],
    ['Home', 'Desks'],
    ['Alt+ArrowDown', 'Desks'],
    ['ArrowUp', 'Notes & Files'],
  ] as const
  for (const [key, name] of steps) {
    await page.keyboard.press(key)
    // The key is compared along with the name so that a failure tells which step went wrong.
    expect([key, await focused(page)]).toEqual([key, name])
  }
  expect(await log(page)).toBe('reorder notes desks inbox calendar agents')
})

test('a mouse drags an activity to its place, and the click after a drag selects nothing', async () => {
  const page = await openGroup('activity-bars')
  const from = await middle(page, 'Desks')
  const to = await middle(page, 'Calendar')
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x, from.y + 30, { steps: 3 })
  // Calendar's middle is slot 3. Without Desks the order is notes, inbox, calendar, agents, and
  // putting it in at 3 gives notes, inbox, calendar, desks, agents.
  await page.mouse.move(to.x, to.y, { steps: 5 })
  await page.mouse.up()
  expect(await log(page)).toBe('reorder notes inbox calendar desks agents')

  const there = await middle(page, 'Notes & Files')
  await page.mouse.move(there.x, there.y)
  await page.mouse.down()
  // Two steps of 4 px: the first is within the slop, the second begins a drag. Back at its start
  // the order is unchanged, so neither a reorder nor a selection may be logged.
  await page.mouse.move(there.x, there.y + 8, { steps: 2 })
  await page.mouse.move(there.x, there.y)
  await page.mouse.up()
  expect(await log(page)).toBe('reorder notes inbox calendar desks agents')
  // A plain click selects again, so the suppression ends with the drag.
  await item(page, 'Notes & Files').click()
  expect(await log(page)).toContain('select notes')
})

test('activities are hidden and shown in a menu, but never the last one', async () => {
  const page = await openGroup('activity-bars')
  await item(page, 'Inbox, 1 unread').focus()
  await page.keyboard.press('Shift+F10')
  await menu(page).getByText('Desks').click()
  // The active one stays until another takes its place, and passes its focus on.
  expect(await item(page, 'Desks').count()).toBe(1)
  await item(page, 'Calendar').click()
  expect(await item(page, 'Desks').count()).toBe(0)
  for (const name of ['Notes & Files', 'Inbox', 'Agents']) {
    await bar(page).click({ button: 'right', position: { x: 10, y: 280 } })
    await menu(page).getByText(name, { exact: true }).click()
  }
  await bar(page).click({ button: 'right', position: { x: 10, y: 280 } })
  // Calendar is the only activity left, so its entry stays checked and cannot be used to hide it.
  const last = menu(page).getByRole('menuitemcheckbox', { name: 'Calendar' })
  expect([await last.isChecked(), await last.isDisabled()]).toEqual([true, true])
  await menu(page).getByText('Trash').click()
  // `hide desks` is logged at once, although the item stayed until Calendar was selected.
  expect(await log(page)).toBe(
    'hide desks select calendar hide notes hide inbox hide agents show trash',
  )
})

test('a finger held in place opens the menu, and one that moves at once scrolls', async () => {
  const page = await openGroup('activity-bars', { sheets: true })
  const client = await page.context().newCDPSession(page)
  // Sends raw touch events through the DevTools protocol. `touchEnd` is called without points, as
  // no finger is left on the screen.
  const touch = (
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    ...touchPoints: { x: number; y: number }[]
  ) => client.send('Input.dispatchTouchEvent', { type, touchPoints })
  const from = await middle(page, 'Desks')
  const below = { x: from.x, y: from.y + 90 }

  // With the clock stopped, the long press cannot come due before the finger has moved.
  await stopClock(page)
  await touch('touchStart', from)
  // 7 px is just over the slop and gives the press up. The 400 ms that follow would otherwise have
  // been enough for the long press.
  await touch('touchMove', { x: from.x, y: from.y + 7 })
  await page.clock.runFor(400)
  await touch('touchMove', below)
  await touch('touchEnd')
  expect(await log(page)).toBe('')

  await page.clock.resume()
  const held = page.locator('[data-reordering]')
  await touch('touchStart', from)
  // Waits for the long press to take hold; letting go earlier would be a mere tap.
  await held.waitFor()
  await touch('touchEnd')
  await menu(page).waitFor()
  expect(await log(page)).toBe('')
  await page.keyboard.press('Escape')

  await touch('touchStart', from)
  await held.waitFor()
  // From the middle of slot 0, 90 px lead to slot 2 if the items stand more than 36 and at most 60
  // px apart, which puts Desks behind Inbox.
  await touch('touchMove', below)
  await touch('touchEnd')
  expect(await log(page)).toBe('reorder notes inbox desks calendar agents')
})
