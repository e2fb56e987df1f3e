/** The window's hold on the host: one that ends under it, and one that an update leaves behind. */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { signUp } from './person.ts'
import { askExecution } from './service.ts'

let app: App | undefined
// Each test starts an application of its own. `app` is undefined if the first start fails, and
// there is then nothing to close.
afterEach(() => app?.close())

/**
 * `app` is set before signing up, so that the application is closed even when signing up fails.
 */
async function open() {
  app = await startApp()
  await signUp(app.page)
  return app
}

/**
 * An exact name keeps "Servers" or "Disconnect" from matching a longer label that contains it.
 */
const button = ({ page }: App, name: string) => page.getByRole('button', { name, exact: true })
const status = (opened: App, word: string) =>
  button(opened, `This device: ${word}. Show connection details`)

/** The running host's description of itself. */
const hostFile = ({ dataFolder }: App) => join(dataFolder, 'service', 'host.json')
/**
 * Reads the file anew at each call, because another host may have taken over since, with another
 * process id.
 */
async function readHost(opened: App) {
  return JSON.parse(await readFile(hostFile(opened), 'utf8')) as { pid: number; build: string }
}

it('takes no other host for the one it had, until the person does', async () => {
  const opened = await open()
  const { page, dataFolder } = opened
  await status(opened, 'Connected').click()
  // A connection that the person asks for attaches the runtime.
  await button(opened, 'Disconnect').click()
  await button(opened, 'Reconnect').click()
  await status(opened, 'Connected').waitFor()

  // SIGKILL cannot be caught, so the host ends without a chance to say goodbye to the window.
  process.kill((await readHost(opened)).pid, 'SIGKILL')
  await status(opened, 'Reconnecting…').waitFor()
  // Starts another host from outside the window. The window finds it but does not settle on it
  // until the person agrees below.
  await askExecution(dataFolder, { method: 'connect' })
  await status(opened, 'Needs confirmation').waitFor()
  await button(opened, 'Use this server').click()
  await status(opened, 'Connected').waitFor()

  await button(opened, 'Close connection details').click()
  await button(opened, 'Servers').click()
  await button(opened, 'This device Connected').click()
  await page.getByRole('treeitem', { name: 'Home folder' }).click()
  await expect.poll(() => page.getByRole('treeitem').count()).toBeGreaterThan(2)
})

it('after an update, lets the person end what runs in the last version, and opens', async () => {
  const opened = await open()
  await status(opened, 'Connected').click()
  await button(opened, 'Disconnect').click()
  await button(opened, 'Close connection details').click()
  // A new terminal connects this device again.
  await button(opened, 'Terminals').click()
  await button(opened, 'New terminal').click()
  await opened.page.getByRole('treeitem', { name: 'This device' }).click()
  await opened.page.getByRole('tab', { name: 'Terminal 1' }).waitFor()
  // The terminal must be running before the restart, since the window is to report it as one that
  // is still running.
  await opened.page.getByText('Running').waitFor()

  const host = await readHost(opened)
  // Only `build` changes. The process id stays true, so the host that still runs looks like one
  // from another version.
  await writeFile(hostFile(opened), JSON.stringify({ ...host, build: 'the last version' }))
  await opened.restart()
  await opened.page.getByText('1 running terminal').waitFor()
  await button(opened, 'Restart execution').click()
  await status(opened, 'Connected').waitFor()
  // A new process id shows that the old host was replaced and not merely connected to again.
  expect((await readHost(opened)).pid).not.toBe(host.pid)
})
