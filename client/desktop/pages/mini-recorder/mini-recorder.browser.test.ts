/*
 * Loads the pill's built script into an empty page with a substitute bridge and a clock that the
 * test moves, then checks the time, the mark of silence and the drag messages. The script comes
 * from `client/dist`, so it must be built first.
 */
import { expect, test } from 'vitest'
import { openBrowser } from '../../../../tests/browser.ts'

test('the pill tells how long and how loud, and passes on how it is dragged', async () => {
  const browser = await openBrowser({ viewport: { width: 116, height: 40 } })
  const page = await browser.newPage()
  await page.clock.install({ time: 0 })
  await page.clock.pauseAt(1000)
  await page.setContent('<title>Zarvo</title>')
  await page.evaluate(`
    window.phases = []
    window.zarvoMini = { onState: (listener) => (window.tell = listener), drag: (phase) => phases.push(phase) }`)
  await page.addScriptTag({ path: 'client/dist/desktop/pages/mini-recorder.js' })
  const pill = page.getByRole('button')
  const isQuiet = () => page.locator('.bars').evaluate((bars) => bars.hasAttribute('data-quiet'))
  const tell = (state: object) => page.evaluate(`tell(${JSON.stringify(state)})`)

  expect(await pill.textContent()).toBe('0:00')
  await page.clock.runFor(65_000)
  expect([await pill.textContent(), await isQuiet()]).toEqual(['1:05', true])

  // The clock stands at 66,000 ms, so this start makes 3599 seconds elapsed, one short of the
  // hour.
  await tell({ level: 0.5, label: 'Recording', startedAt: 66_000 - 3_599_000 })
  expect(await page.getByRole('button', { name: 'Recording' }).textContent()).toBe('59:59')
  expect(await isQuiet()).toBe(false)
  await page.clock.runFor(1000)
  expect(await pill.textContent()).toBe('1:00:00')
  // With the second before, 3500 ms have passed since the last sound, more than the 3000 that make
  // a silence.
  await page.clock.runFor(2500)
  expect(await isQuiet()).toBe(true)

  await page.mouse.move(50, 20)
  await page.mouse.down({ button: 'right' })
  await page.mouse.up({ button: 'right' })
  await page.mouse.down()
  await page.mouse.move(60, 20)
  await page.mouse.move(70, 20)
  // Lets an animation frame run on the held clock. Without it the release would cancel the waiting
  // frame, and no `move` would be sent.
  await page.clock.runFor(20)
  await page.mouse.up()
  expect(await page.evaluate(`phases.join(' ')`)).toMatch(/^start( move)+ end$/)
})
