/** A page in a real browser, the real web bridge and the real host, whose terminals echo. */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { testContext, type TestContext } from '@zarvo/daemon/test/context'
import { testService } from '@zarvo/daemon/test/service'
import { standInService } from '@zarvo/daemon/test/stand-in-service'
import { openCredentials } from '@zarvo/daemon/web/credentials'
import { startWebBridge, type WebBridge } from '@zarvo/daemon/web/server'
import type { WebSocket } from 'playwright-core'
import { rolldown } from 'rolldown'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from '../../../tests/browser.ts'

const HOUR = 3_600_000
const service = testService()
/**
 * Added to the context's clock each time that is read. It is not set back, so a test that runs
 * after the first one also lives 13 hours ahead.
 */
let hoursLater = 0
let context: TestContext
let bridge: WebBridge

beforeAll(async () => {
  const appRoot = await standInService('terminal-protocol')
  const files = join(appRoot, 'client/dist/ui')
  mkdirSync(files, { recursive: true })
  writeFileSync(join(files, 'index.html'), '<html><head></head></html>')
  const modules = resolve(import.meta.dirname, '..')
  // Both entries go through one build, so a module that both reach exists once in the page and
  // keeps one state. Two separate builds would give each entry its own copy.
  const bundle = await rolldown({
    input: {
      bridge: join(modules, 'daemon-bridge/index.ts'),
      terminals: join(modules, 'terminal-protocol/index.ts'),
    },
    transform: { define: { 'process.env.NODE_ENV': '"production"' } },
  })
  // Names without a hash, because the page imports /bridge.js and /terminals.js by these exact
  // paths.
  await bundle.write({ dir: files, entryFileNames: '[name].js' })
  await bundle.close()

  context = testContext({
    folder: service.folder,
    programs: join(appRoot, 'daemon/dist'),
    environment: service.environment,
    now: () => new Date(Date.now() + hoursLater * HOUR),
  })
  bridge = await startWebBridge(context, 47_850)
})
// Taken down in the reverse order of the start: the context works in the service's folder, which
// therefore goes last.
afterAll(async () => {
  await bridge.close()
  context.remove()
  await service.remove()
})

async function openPage() {
  const page = await (await openBrowser()).newPage()
  const sockets: WebSocket[] = []
  // Listens before the first navigation, so that no socket of the page is missed in the count.
  page.on('websocket', (socket) => sockets.push(socket))
  const link = context.use(openCredentials).issue('link')
  await page.goto(`http://127.0.0.1:${bridge.port}/?link=${link}`)
  await page.waitForURL(`http://127.0.0.1:${bridge.port}/index.html`)
  // As a string, the code reaches the browser unchanged, and its imports resolve against the
  // page's own address. The handle keeps the loaded modules alive in the page, so later calls work
  // with the same instances.
  const modules = await page.evaluateHandle<{
    bridge: typeof import('../daemon-bridge/index.ts')
    terminals: typeof import('./index.ts')
  }>(`Promise.all([import('/bridge.js'), import('/terminals.js')])
    .then(([bridge, terminals]) => ({ bridge, terminals }))`)
  const openEnvironment = () =>
    modules.evaluate(({ bridge: { sourceBridge } }) => sourceBridge().openExecutionEnvironment())
  expect(await openEnvironment()).toMatchObject({ ok: true })
  return { modules, openEnvironment, sockets }
}

test('what is typed comes back whole and in order, also with a token that expired meanwhile', async () => {
  const { modules, sockets } = await openPage()
  const type = () =>
    modules.evaluate(async ({ terminals: { terminalBridge, TerminalInputQueue } }) => {
      // The text has 248,890 units, counted as 497,780 bytes. All of it is pushed in one go before
      // any answer can arrive, and it still fits the queue's limit of 1,048,576. The line numbers
      // make a lost or swapped part show up in the comparison.
      const text = Array.from({ length: 20_000 }, (_, line) => `${line} \x1b[3${line % 8}m😀`).join(
        '',
      )
      const target = { id: 'terminal', subscriptionId: crypto.randomUUID() }
      let echo = ''
      await new Promise<void>((resolve, reject) => {
        const terminals = terminalBridge()
        const end = terminals.subscribe(target, (event) => {
          if (event.type !== 'data') return reject(new Error(JSON.stringify(event)))
          echo += event.data
          // Not an exact match: an echo with something doubled may jump past the length, and
          // should then fail the comparison instead of waiting on.
          if (echo.length >= text.length) {
            end()
            resolve()
          }
        })
        const queue = new TerminalInputQueue(
          (chunk) => terminals.write(target, 'lease', chunk),
          () => true,
          (message) => reject(new Error(message)),
        )
        // The odd step pays no heed to lines, so a piece can end inside a colour sequence.
        for (let start = 0; start < text.length; start += 1001) {
          queue.push(text.slice(start, start + 1001))
        }
      })
      return echo === text
    })
  expect(await type()).toBe(true)
  // The socket must be closed before the clock moves. While it is open, the next run could go on
  // using it, and its token would not be checked again.
  await expect.poll(() => sockets.map((socket) => socket.isClosed())).toEqual([true])
  hoursLater += 13
  expect(await type()).toBe(true)
  // One was refused, and one came with a fresh token.
  expect(sockets).toHaveLength(3)
})

test('terminals of an earlier environment say that they are gone', async () => {
  const { modules, openEnvironment } = await openPage()
  const follow = () =>
    modules.evaluate(({ terminals: { terminalBridge } }) => {
      const heard: string[] = []
      // The outer list is new each time, but it holds the same inner lists, so events that arrive
      // later still show up in it. On the window they outlive this call, and a later one can read
      // them.
      Object.assign(window, { heard: [...((window as { heard?: string[][] }).heard ?? []), heard] })
      const target = { id: 'terminal', subscriptionId: crypto.randomUUID() }
      const terminals = terminalBridge()
      terminals.subscribe(target, (event) =>
        heard.push(event.type === 'error' ? event.error : event.type),
      )
      return terminals.write(target, 'lease', 'x')
    })
  expect(await follow()).toMatchObject({ ok: true })
  await service.run('stop')
  // The host has just been stopped, so opening an environment may fail for a while before it
  // succeeds.
  await expect.poll(openEnvironment, { timeout: 30_000 }).toMatchObject({ ok: true })
  expect(await follow()).toMatchObject({ ok: true })
  const heard = () =>
    modules.evaluate(() => (window as { heard?: string[][] }).heard?.map((texts) => texts.at(-1)))
  // One entry for each call of follow: the first has ended with the error of the old environment,
  // the second hears its echo.
  await expect
    .poll(heard)
    .toEqual(['Terminal disconnected: Workspace changed. Reconnect to its terminals.', 'data'])
})
