/** The window's hold on the host, whose process ends under it and is replaced by another. */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { signUp } from './person.ts'
import { askExecution } from './service.ts'

let app: App | undefined
afterAll(() => app?.close())

it('takes no other host for the one it had, until the person does', async () => {
  app = await startApp()
  const { page, dataFolder } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const status = (word: string) => button(`This device: ${word}. Show connection details`)
  await signUp(page)
  await status('Connected').click()
  // A connection that the person asks for attaches the runtime.
  await button('Disconnect').click()
  await button('Reconnect').click()
  await status('Connected').waitFor()

  const description = await readFile(join(dataFolder, 'service', 'host.json'), 'utf8')
  const { pid } = JSON.parse(description) as { pid: number }
  process.kill(pid, 'SIGKILL')
  await status('Reconnecting…').waitFor()
  await askExecution(dataFolder, { method: 'connect' })
  await status('Needs confirmation').waitFor()
  await button('Use this server').click()
  await status('Connected').waitFor()

  await button('Close connection details').click()
  await button('Servers').click()
  await button('This device Connected').click()
  await page.getByRole('treeitem', { name: 'Home folder' }).click()
  await expect.poll(() => page.getByRole('treeitem').count()).toBeGreaterThan(2)
})
