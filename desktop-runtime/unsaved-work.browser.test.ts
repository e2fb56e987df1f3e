/*
 * Closes a window with unsaved work twice in a real browser, dismissing the browser's question
 * first and accepting it the second time. Each time the `will-prevent-unload` listener calls the
 * dialog as an application would, and records the button it gets.
 */
import { afterAll, expect, test } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { BrowserWindow } from './browser-window.ts'
import { paths } from './paths.ts'
import { closeSessions } from './sessions.ts'
import { dialog } from './system.ts'

const folder = temporaryFolder()
// Has to precede the first window, whose browser start reads the folder.
paths.userData = folder
afterAll(async () => {
  await closeSessions()
})

test('the main process hears whether the person leaves unsaved work, and the window does as they say', async () => {
  const window = new BrowserWindow()
  const answers: number[] = []
  const question = { message: 'Leave?', buttons: ['Keep editing', 'Leave'], cancelId: 0 }
  const ask = () => dialog.showMessageBoxSync(window, question)
  window.webContents.on('will-prevent-unload', () => void answers.push(ask()))
  await window.loadURL('data:text/html,Draft')
  const page = await window.webContents.page
  await page.evaluate(`addEventListener('beforeunload', (event) => event.preventDefault())`)
  // The browser asks about no page that nobody has touched.
  await page.mouse.click(9, 9)

  page.once('dialog', (asked) => void asked.dismiss())
  window.close()
  await expect.poll(() => answers).toEqual([0])
  // Outside the event `personLeaves` is false, so the dialog gives `cancelId`, 0.
  expect([window.isDestroyed(), ask()]).toEqual([false, 0])
  page.once('dialog', (asked) => void asked.accept())
  window.close()
  await expect.poll(() => window.isDestroyed()).toBe(true)
  // On acceptance the dialog picks the first button other than `cancelId` 0, which is 1.
  expect(answers).toEqual([0, 1])
})
