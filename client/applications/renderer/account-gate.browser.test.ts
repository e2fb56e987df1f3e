/*
 * Tests what stands between a start and the main window: signing in, content still being prepared,
 * a removed computer and a change of person. Each test holds one changeable service object, from
 * which the page's requests are answered. A test changes that object first and then announces
 * 'account' or 'sync', so that the page asks again and draws what it now hears. The requests
 * collected in `asked` prove what the page sent.
 */
import { readFile } from 'node:fs/promises'
import type { AccountAnswer, AccountCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/** Someone whose sync stands as it is set; signing out lets them go. */
function signedIn(status: Partial<SyncStatus>) {
  const service = {
    account: person as AccountAnswer['account'],
    sync: syncStatus(status),
    // Reads `service` from the closure and not from `this`, so tests can hand over
    // `service.answer` bare. Sync is told only to a 'sync' command while someone is signed in;
    // otherwise the spread adds nothing.
    answer(command: AccountCommand): AccountAnswer {
      if (command.type === 'sign-out') service.account = undefined
      const { account, sync } = service
      return { account, ...(command.type === 'sync' && account && { sync }) }
    },
  }
  return service
}

const boot = '#boot:not([data-done])'

test('a start waits for the service, and for content that is being made ready', async () => {
  const service = signedIn({ state: 'preparing' })
  let failures = 3
  const { page, asked, announce } = await openInterface((command) => {
    // Throws at 3, 2 and 1; the fourth request finds 0 and gets an answer.
    if (failures-- > 0) throw new Error('The service is away.')
    return service.answer(command)
  })
  await page.getByText('The service is away.').waitFor()
  await page.getByText('Getting your content ready…').waitFor()
  expect(await page.locator(boot).count()).toBe(1)
  expect(asked.slice(0, 3).map(({ type }) => type)).toEqual(['status', 'status', 'status'])

  service.sync = syncStatus()
  await announce('sync')
  await mainWindow(page).waitFor()
  await page.locator('#boot').waitFor({ state: 'detached' })

  // Whatever sync does next, the person goes on working.
  service.sync = syncStatus({ state: 'preparing', failure: 'cloud' })
  await announce('sync')
  // Waits for a third sync request, since the window could otherwise be visible merely because the
  // news had not arrived yet.
  await expect.poll(() => asked.filter(({ type }) => type === 'sync').length).toBeGreaterThan(2)
  expect(await mainWindow(page).isVisible()).toBe(true)
})

test('after signing in, a longer wait shows itself', async () => {
  const service = signedIn({ state: 'preparing' })
  service.account = undefined
  const { page, announce } = await openInterface((command) => {
    if (command.type === 'sign-in') service.account = person
    return service.answer(command)
  })
  await page.getByLabel('Email').fill(person.email)
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await page.keyboard.press('Enter')
  await page.locator('#app').getByText('Getting your content ready…').waitFor()
  service.sync = syncStatus()
  await announce('sync')
  await mainWindow(page).waitFor()
})

test('a window on the sign-in screen hears of the person who came in elsewhere', async () => {
  const service = signedIn({})
  service.account = undefined
  const { page, announce } = await openInterface(service.answer)
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
  service.account = person
  await announce('account')
  await mainWindow(page).waitFor()
})

test('earlier content waits for the person’s word', async () => {
  const service = signedIn({ state: 'preparing', earlier: { desks: 1, items: 1200 } })
  const { page, asked } = await openInterface((command) => {
    if (command.type === 'sync' && command.sync.action === 'join') service.sync = syncStatus()
    return service.answer(command)
  })
  // One Desk stands in the singular, and 1200 gets a thousands separator.
  const sentence = 'This computer has 1 Desk and 1,200 items saved before you signed in.'
  await page.getByText(sentence).waitFor()
  // Escape must not count as an answer: the button still has to be there afterwards, and only
  // 'join' ends the 'preparing' state here.
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Add to my account' }).click()
  await mainWindow(page).waitFor()
  const answered = { type: 'sync', sync: { type: 'earlier-content', action: 'join' } }
  expect(asked).toContainEqual(answered)
})

test('a removed computer gives back what did not reach the cloud, and lets the person go', async () => {
  const service = signedIn({})
  const { page, asked, announce } = await openInterface(service.answer)
  await mainWindow(page).waitFor()
  const workspaces = [{ pending: 0, attention: 1 }]
  service.sync = syncStatus({ state: 'removed', workspaces, exported: '{"kept":1}' })
  await announce('sync')
  await page.getByText('1 change made on this computer did not reach Zarvo’s cloud.').waitFor()

  // The wait for the download begins before the click, or a quick download could come before
  // anyone listened.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Export changes' }).click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^zarvo-unsent-\d{4}-\d\d-\d\d\.json$/)
  expect(await readFile(await download.path(), 'utf8')).toBe('{"kept":1}')

  await page.getByRole('button', { name: 'Sign out' }).click()
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
  expect(asked).toContainEqual({ type: 'sign-out', discardUnsent: true })
})

test('another person begins with a fresh page', async () => {
  const service = signedIn({})
  const { page, announce } = await openInterface(service.answer)
  await mainWindow(page).waitFor()
  // A mark on the window lasts only as long as its document, so finding it undefined later proves
  // that the page was loaded anew.
  await page.evaluate('window.old = true')
  service.account = { ...person, userId: 'grace', name: 'Grace' }
  await announce('account')
  await page.getByRole('button', { name: 'Zarvo account: Grace' }).waitFor()
  expect(await page.evaluate('window.old')).toBeUndefined()

  // Whatever somebody began on the old page would be gone with it.
  await page.evaluate('zarvo.reloadWindow = () => (window.left = true)')
  // With `reloadWindow` replaced, the old page stays and can be examined: it must ask for the
  // reload and show nothing in `#app`.
  service.account = undefined
  await announce('account')
  await page.waitForFunction('window.left')
  expect(await page.locator('#app').innerText()).toBe('')
})
