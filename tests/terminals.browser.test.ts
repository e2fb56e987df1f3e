/** A terminal in the window, from the person's keys to a shell that goes on without the window. */
import type { Locator, Page } from 'playwright-core'
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { signUp } from './person.ts'

let app: App | undefined
afterAll(() => app?.close())

/** Terminals are drawn; what they say can be read where they say it to screen readers. */
async function readAloud(page: Page) {
  await page.evaluate(() =>
    localStorage.setItem(
      'zarvo:client-preferences',
      JSON.stringify({ terminalScreenReader: true }),
    ),
  )
  await page.reload()
}
const line = (page: Page, text: string) =>
  page.getByRole('listitem').filter({ hasText: new RegExp(`^${text}\\s*$`) })

it('finds a terminal as it was after a restart, and goes on in the same shell', async () => {
  app = await startApp({ environment: { SHELL: '/bin/sh' } })
  await signUp(app.page)
  await readAloud(app.page)
  await app.page.getByRole('button', { name: 'Terminals', exact: true }).click()
  await app.page.getByRole('button', { name: 'New terminal' }).click()
  await app.page.getByRole('dialog').getByText('This device').click()
  const input = () => app!.page.getByRole('textbox', { name: 'Terminal input' })
  await app.page.locator('[data-controlling="true"]').waitFor()
  await input().pressSequentially('word=beans; echo all $word\n')
  await line(app.page, 'all beans').waitFor()

  await app.restart()
  await line(app.page, 'all beans').waitFor()
  await app.page.locator('[data-controlling="true"]').waitFor()
  await input().pressSequentially('echo still $word\n')
  await line(app.page, 'still beans').waitFor()
  await input().pressSequentially('exit\n')
  const notice = app.page.getByText('Exited (0) · ')
  await notice.waitFor()
  // It covers none of the last words.
  const box = async (part: Locator) => (await part.boundingBox())!
  await expect
    .poll(async () => {
      const { y, height } = await box(app!.page.locator('.xterm-screen'))
      return (await box(notice)).y - y - height
    })
    .toBeGreaterThan(0)
})
