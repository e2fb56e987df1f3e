/*
 * Drives real menus in a browser page and checks what a person would notice: how many popups are
 * drawn, which element has the focus, and what the page wrote to its log. Tests start from
 * `openGroup`, so counts and log lines begin anew with the page it returns. Opening is
 * asynchronous, because a popup is drawn, placed and only then focused, so the first look after
 * opening is usually polled. Closing moves the focus in the same call, so it is mostly read at
 * once. Where the log is compared with `toEqual`, an extra event fails the test as surely as a
 * lacking one.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const popup = (page: Page) => page.locator('.editor-menu-popup')
const trigger = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * An empty log reads as `['']`, not `[]`, because splitting an empty text gives one empty part.
 */
const log = async (page: Page) => (await page.getByTestId('log').textContent())?.split('\n') ?? []
/**
 * Runs inside the page, so it can use nothing from this module. It falls back from `data-label` to
 * `aria-label` to the tag name, which is why 'BODY' means that no control has the focus.
 */
const focused = (page: Page) =>
  page.evaluate(() => {
    const element = document.activeElement as HTMLElement | null
    return element?.dataset['label'] ?? element?.getAttribute('aria-label') ?? element?.tagName
  })

test('arrows, typing and Enter work from the trigger, and the focus comes back', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Actions').focus()
  // ArrowUp on the trigger opens the menu from its end, so the focus begins at the last entry;
  // ArrowDown then goes around to the first.
  await page.keyboard.press('ArrowUp')
  await expect.poll(() => focused(page)).toBe('Move to trash')
  await page.keyboard.press('ArrowDown')
  expect(await focused(page)).toBe('Open')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('ArrowUp')
  expect(await focused(page), 'disabled items are skipped').toBe('Copy link')
  // 'r' alone searches after the current entry and finds 'Rename'. 're' searches from the current
  // entry itself, so it stays there instead of moving on.
  await page.keyboard.type('re')
  expect(await focused(page)).toBe('Rename')
  await page.keyboard.press('Enter')
  expect(await popup(page).count()).toBe(0)
  expect(await focused(page)).toBe('Actions')
  // The order matters: the popup reports that it closed before the choice is reported.
  expect(await log(page)).toEqual(['open true', 'open false', 'select rename'])
})

test.each([
  ['Escape', 'Actions'],
  ['Tab', 'Actions'],
])('%s closes a menu and gives the focus back', async (key, name) => {
  const page = await openGroup('menus')
  await trigger(page, name).click()
  await expect.poll(() => focused(page)).toBe('Open')
  // Tab looks for a neighbour only in a popup of kind 'dialog'; in a menu it closes just as Escape
  // does.
  await page.keyboard.press(key)
  expect(await popup(page).count()).toBe(0)
  expect(await focused(page)).toBe(name)
})

test('a press outside closes without taking the focus back', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Actions').click()
  await expect.poll(() => focused(page)).toBe('Open')
  await page.mouse.click(900, 700)
  expect(await popup(page).count()).toBe(0)
  // Giving the focus back here would pull it away from whatever the person had just pressed.
  expect(await focused(page)).toBe('BODY')
})

test('a switch leaves the menu open, and so does a button of a row', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'View').click()
  await popup(page).getByRole('menuitemcheckbox', { name: 'Show archived' }).click()
  expect(await popup(page).count()).toBe(1)
  // Both rows have the role `menuitemcheckbox`, yet this one closes the menu, so the role alone
  // doesn't decide it.
  await popup(page).getByRole('menuitemcheckbox', { name: 'Name' }).click()
  expect(await popup(page).count()).toBe(0)

  await trigger(page, 'Recent').click()
  await popup(page).getByLabel('Pin').click()
  expect(await popup(page).count()).toBe(1)
  expect(await log(page)).toContain('action plan pin')
})

test('submenus open from their button and by right-click, and close layer by layer', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Recent').click()
  await popup(page).getByText('Ana Souza').click({ button: 'right' })
  await expect.poll(() => popup(page).count()).toBe(2)
  await expect.poll(() => focused(page)).toBe('Open')

  // Escape is heard by the inner popup and stopped there, so one layer closes and the focus
  // returns to the row that was right-clicked.
  await page.keyboard.press('Escape')
  expect(await popup(page).count()).toBe(1)
  expect(await focused(page)).toBe('Ana Souza')

  await popup(page).getByLabel('More options').first().click()
  // A choice in the submenu closes both layers, and the focus goes to the outermost trigger rather
  // than to the row.
  await popup(page).last().getByText('Rename').click()
  expect(await popup(page).count()).toBe(0)
  expect(await focused(page)).toBe('Recent')
  expect(await log(page)).toContain('action plan rename')

  await trigger(page, 'Recent').click()
  await popup(page).getByLabel('More options').first().click()
  await expect.poll(() => popup(page).count()).toBe(2)
  await page.mouse.click(900, 700)
  expect(await popup(page).count(), 'a press elsewhere closes both').toBe(0)
})

test('a long list is cut, searched by words in any order, and chosen from with Enter', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Choose a place').click()
  const rows = popup(page).locator('.editor-menu-item')
  await expect.poll(() => rows.count()).toBe(100)
  const status = popup(page).getByRole('status')
  expect(await status.textContent()).toContain('Showing 100 of 340. Type to narrow.')

  // Typed without a click, since a popup with a search field gives that field the first focus.
  // Both words must match: 'Place 332' contains 33 but is left out for lacking 'harbour'.
  await page.keyboard.type('harbour 33')
  expect(await rows.allTextContents()).toEqual(
    [33, 133, 233, 331, 333, 335, 337, 339].map((number) => `Place ${number}`),
  )
  await page.keyboard.press('ArrowDown')
  expect(await focused(page)).toBe('Place 33')
  await page.keyboard.press('ArrowUp')
  await popup(page).getByRole('textbox').fill('nowhere')
  // Enter in the search field asks for the first item that can be chosen. With no rows left
  // nothing is chosen and the popup stays; the exact log at the end shows that this press reported
  // nothing.
  await page.keyboard.press('Enter')
  expect(await popup(page).count(), 'nothing to choose').toBe(1)
  await popup(page).getByRole('textbox').fill('island 12')
  await page.keyboard.press('Enter')
  expect(await log(page)).toEqual(['select place-11'])
})

test('an owner that searches hears every text and gives the total', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Search').click()
  expect(await popup(page).getByRole('status').textContent()).toContain('Showing 50 of 500.')
  await popup(page).getByRole('textbox').fill('  ana ')
  // The empty text is reported on opening, and the typed one arrives without its outer spaces.
  expect(await log(page)).toEqual(['search ', 'search ana'])
})

test('Tab walks through a dialog and leaves it at either end', async () => {
  const page = await openGroup('menus')
  for (const [key, start] of [
    ['Tab', 'last'],
    ['Shift+Tab', 'first'],
  ] as const) {
    await trigger(page, 'Filter').click()
    const dialog = page.getByRole('dialog', { name: 'Filter dialog' })
    await dialog.getByRole('textbox').waitFor()
    if (start === 'last') {
      // Four steps lead from the first control to the last, so the next Tab finds no neighbour and
      // closes the dialog. Shift+Tab needs no steps, as the focus begins at the first control.
      for (let step = 0; step < 4; step++) await page.keyboard.press('Tab')
      expect(await focused(page)).toBe('Compact rows')
    }
    await page.keyboard.press(key)
    expect(await dialog.count()).toBe(0)
    expect(await focused(page)).toBe('Filter')
  }
})

test('inside a modal dialog a menu is reachable and Escape closes only the menu', async () => {
  const page = await openGroup('menus')
  await page.getByText('Open dialog').click()
  await trigger(page, 'Inside').click()
  // A modal dialog makes the page around it inert, and `hover` succeeds only on an element that
  // receives pointer events, so this proves that the popup can be reached.
  await popup(page).getByText('Rename').hover()
  await page.keyboard.press('Escape')
  expect(await popup(page).count()).toBe(0)
  // The popup prevents the default of Escape, which would otherwise close the dialog as well.
  expect(await page.locator('dialog[open]').count()).toBe(1)
  await trigger(page, 'Inside').click()
  await popup(page).getByText('Rename').click()
  await page.getByText('Right-click this text').click({ button: 'right' })
  await popup(page).getByText('Rename').click()
  expect(await log(page)).toEqual(['select rename', 'here rename'])
})

test('only a scroll that moves the trigger closes the menu', async () => {
  const page = await openGroup('menus')
  const scroll = (top: number) =>
    page.getByTestId('scroller').evaluate(async (element, to) => {
      // The browser sends the scroll event some time after `scrollTop` is set, so the listener
      // comes first and the event is awaited. Setting the current position again sends no event
      // and would hang the test; hence 10, 0 and 20.
      const told = new Promise((resolve) => (element.onscroll = resolve))
      element.scrollTop = to
      await told
    }, top)
  await trigger(page, 'Actions').click()
  await expect.poll(() => popup(page).count()).toBe(1)
  await scroll(10)
  expect(await popup(page).count(), 'another box scrolled').toBe(1)
  await page.keyboard.press('Escape')
  // Puts the box back before the next menu opens, so that the scroll to 20 is what moves its
  // trigger.
  await scroll(0)
  await trigger(page, 'Scrolled').click()
  await expect.poll(() => popup(page).count()).toBe(1)
  await scroll(20)
  await expect.poll(() => popup(page).count()).toBe(0)
})

test('a floating tool stays while one works elsewhere', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Tool').click()
  await expect.poll(() => focused(page)).toBe('Open')
  // Neither focus nor a press elsewhere closes this popup; a change of the window's size does.
  await page.getByText('Open dialog').focus()
  await page.mouse.click(900, 700)
  expect(await popup(page).count()).toBe(1)
  await page.setViewportSize({ width: 900, height: 800 })
  await expect.poll(() => popup(page).count()).toBe(0)
})

test('a right-click anywhere on a row opens the menu behind its button', async () => {
  const page = await openGroup('menus')
  await page.getByText('Budget').click({ button: 'right' })
  await popup(page).getByText('Rename').click()
  expect(await log(page)).toEqual(['Budget rename'])
})

test('the keys stay in a menu whose focused element vanishes', async () => {
  const page = await openGroup('menus')
  await trigger(page, 'Actions').click()
  await expect.poll(() => focused(page)).toBe('Open')
  // Removing the focused row would normally drop the focus to the body, where the popup's key
  // handler hears nothing. 'Rename' is the first row once 'Open' is gone.
  await page.evaluate(() => document.activeElement?.remove())
  await page.keyboard.press('ArrowDown')
  expect(await focused(page)).toBe('Rename')
})

test('open menus have no serious accessibility finding', async () => {
  for (const theme of ['light', 'dark'] as const) {
    const page = await openGroup('menus-open', { theme })
    // Waits until the six popups are drawn, or the check could pass on a page that is still half
    // empty.
    await expect.poll(() => popup(page).count()).toBe(6)
    expect(await accessibilityFindings(page)).toEqual([])
  }
})

test('on a phone a tap on the dimmed page closes the sheet and does nothing else', async () => {
  const page = await openGroup('menus', { sheets: true })
  await page.getByLabel('Recent').tap()
  // As a sheet the popup itself takes the focus, unless an element asks for it with `autofocus`,
  // so that no on-screen keyboard opens.
  await expect.poll(() => focused(page)).toBe('Recent menu')
  // The sheet's backdrop covers this button, and without `force` the tap would wait for the button
  // to be uncovered. The count of 0 shows that the tap didn't also open 'View'; the next one does.
  await page.getByLabel('View').tap({ force: true })
  await expect.poll(() => popup(page).count()).toBe(0)
  await page.getByLabel('View').tap()
  await expect.poll(() => popup(page).count()).toBe(1)
})
