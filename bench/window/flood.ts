/**
 * A program that prints as fast as it can into a terminal that the person sees: how long until the last
 * line has been drawn, and how long the window stood still meanwhile.
 */
import type { Page } from 'playwright-core'
import { startApp } from '../../tests/app.ts'
import { signUp } from '../../tests/person.ts'
import { openBuiltPage } from '../pages/open.ts'

export interface Flood {
  /** Milliseconds that the bare emulator takes in the same browser. */
  bare: number
  window: number
  /** The longest time between two frames. */
  stillness: number
}

/** Watches the window's frames until the terminal says that its program has ended. */
const watchFrames = (page: Page) =>
  page.evaluate(async () => {
    const started = performance.now()
    let last = started
    let stillness = 0
    while (!document.body.innerText.includes('Exited (0)')) {
      const now = await new Promise<number>((drawn) => requestAnimationFrame(drawn))
      stillness = Math.max(stillness, now - last)
      last = now
    }
    return { window: last - started, stillness }
  })

/** Shows a file so many times, by turns with the bare emulator. */
export async function floodWindow(file: string, megabytes: number, runs: number): Promise<Flood[]> {
  const emulator = await openBuiltPage('emulator')
  const app = await startApp({ environment: { SHELL: '/bin/sh' } })
  try {
    const alone = await emulator.browser.newPage()
    await alone.goto(emulator.address)
    const { page } = app
    await signUp(page)
    await page.getByRole('button', { name: 'Terminals', exact: true }).click()
    await page.getByRole('button', { name: 'New terminal' }).click()
    await page.getByRole('dialog').getByText('This device').click()

    const floods: Flood[] = []
    while (floods.length < runs) {
      const bare = await alone.evaluate(
        (size) => (window as unknown as { read(size: number): Promise<number> }).read(size),
        megabytes,
      )
      await page.locator('[data-controlling="true"]').waitFor()
      const input = page.getByRole('textbox', { name: 'Terminal input' })
      await input.pressSequentially(`exec cat '${file}'`)
      await input.press('Enter')
      floods.push({ bare, ...(await watchFrames(page)) })
      await page.getByRole('button', { name: 'Start terminal' }).click()
    }
    return floods
  } finally {
    await app.close()
    await emulator.close()
  }
}
