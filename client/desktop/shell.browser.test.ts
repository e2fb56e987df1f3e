import { once } from 'node:events'
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { delimiter, join, resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from '../../tests/app.ts'
import { scriptedService } from './testing/scripted-service.ts'

/** The built shell with pages and a local service of the test's own. */
async function shellRunning(service: string, words: string[] = []) {
  const { appRoot: root } = scriptedService(`
    if (command === 'execution-watch') {
      process.stdin.resume().on('end', () => process.exit())
      return process.stdout.write('{"type":"sync"}\\n')
    }
    const asked = JSON.parse((await request()) || 'null')
    ${service}`)
  const pages = join(root, 'client/dist/ui')
  mkdirSync(pages, { recursive: true })
  cpSync('client/dist/desktop', join(root, 'client/dist/desktop'), { recursive: true })
  symlinkSync(resolve('node_modules'), join(root, 'node_modules'))
  writeFileSync(
    join(pages, 'index.html'),
    '<title>Zarvo</title><script src="page.js"></script><iframe sandbox="allow-scripts" src="frame.html"></iframe>',
  )
  writeFileSync(join(pages, 'frame.html'), 'Inside')
  writeFileSync(
    join(pages, 'page.js'),
    'window.heard = []; zarvo.execution.subscribe(({ type }) => heard.push(type)); zarvo.windowReady()',
  )
  const opener = join(root, 'bin', 'xdg-open')
  mkdirSync(join(root, 'bin'))
  writeFileSync(opener, `#!/bin/sh\nprintf "%s" "$1" > "${join(root, 'opened')}"`, { mode: 0o755 })
  const PATH = [join(root, 'bin'), process.env.PATH].join(delimiter)
  const app = await startApp({ root, words, environment: { PATH } })
  onTestFinished(() => app.close())
  await expect.poll(() => app.page.evaluate('window.heard'), soon).toContain('sync')
  return Object.assign(app, { opened: () => readFileSync(join(root, 'opened'), 'utf8') })
}

const soon = { timeout: 20_000 }

const answerContent = `
  if (asked?.method === 'home') process.stdout.write('{"storeId":"personal"}')
  else if (asked) { process.stderr.write('Not to be had.'); process.exitCode = 1 }`

test('the interface asks the local service through the shell, and nothing inside it can', async () => {
  const { page } = await shellRunning(answerContent)
  const ask = (method: string) => page.evaluate(`zarvo.content.request({ method: '${method}' })`)
  expect(await ask('home')).toEqual({ storeId: 'personal' })
  await expect(ask('homes')).rejects.toThrow('Not to be had.')
  await expect(ask('no such method')).rejects.toThrow()
  expect(await page.evaluate('zarvo.appInfo()')).toMatchObject({ packaged: false })

  const frame = page.frames()[1]
  expect(await frame?.evaluate('typeof zarvo')).toBe('undefined')
  const rebuilt = `zarvoDesktopRuntime({ kind: 'invoke', channel: 'zarvo:content', args: [{ method: 'home' }] })`
  expect(await frame?.evaluate(rebuilt)).toEqual({ error: 'Error: This frame has no bridge.' })
})

test('the page stays where it is, under its policy, and keeps what it stored', async () => {
  const app = await shellRunning(answerContent)
  const { page } = app
  const blocked = `new Promise((resolve) => {
    addEventListener('securitypolicyviolation', (event) => resolve(event.effectiveDirective))
    fetch('https://elsewhere.example/').catch(() => {})
  })`
  expect(await page.evaluate(blocked)).toBe('connect-src')
  expect(await page.evaluate(`Notification.permission`)).toBe('granted')

  const address = page.url()
  await page.evaluate(`location.href = '/frame.html'`)
  await page.evaluate(`void open('https://elsewhere.example/')`)
  await page.evaluate(`localStorage.setItem('kept', 'yes')`)
  await page.evaluate(`zarvo.appInfo()`)
  expect(page.url()).toBe(address)
  expect(page.context().pages()).toHaveLength(1)
  await expect.poll(app.opened, soon).toBe('https://elsewhere.example/')

  await app.restart()
  expect(await app.page.evaluate(`localStorage.getItem('kept')`)).toBe('yes')
})

test('a reloaded page hears on, and is told to read everything again', async () => {
  const { page } = await shellRunning(answerContent)
  await page.evaluate(`window.old = true; zarvo.reloadWindow()`)
  await expect.poll(() => page.evaluate('window.old ?? heard'), soon).toEqual(['endpoint'])
})

test('a link on the command line waits for the page', async () => {
  const { page } = await shellRunning(answerContent, ['zarvo://open/store/item?comment=one'])
  const link = { storeId: 'store', resourceId: 'item', commentId: 'one' }
  expect(await page.evaluate('zarvo.openLinks.take()')).toEqual(link)
  expect(await page.evaluate('zarvo.openLinks.take()')).toBeUndefined()
})

test("a plugin's web page runs apart from the interface, and tells where it is", async () => {
  const site = createServer((request, response) => {
    response.setHeader('Content-Type', 'text/html')
    response.end(`<title>Page ${request.url}</title><a href="/two">Two</a>`)
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void site.close())
  await once(site, 'listening')
  const origin = `http://127.0.0.1:${(site.address() as AddressInfo).port}`

  const { page } = await shellRunning(answerContent)
  const run = (command: object) =>
    page.evaluate(`zarvoBrowser.request('scope', ${JSON.stringify(command)})`)
  await page.evaluate(`zarvoBrowser.onChange(({ state }) => (window.tab = state))`)
  const tab = () => page.evaluate('window.tab')
  await page.evaluate(`zarvoBrowser.create('scope', 'acme.browser')`)
  await run({ type: 'open', id: 'tab', url: `${origin}/one` })
  await run({ type: 'layout', id: 'tab', bounds: { x: 0, y: 0, width: 600, height: 400 } })
  await expect.poll(tab, soon).toMatchObject({
    title: 'Page /one',
    loading: false,
    canGoBack: false,
  })
  await run({ type: 'navigate', id: 'tab', url: `${origin}/two` })
  await expect.poll(tab, soon).toMatchObject({
    url: `${origin}/two`,
    title: 'Page /two',
    canGoBack: true,
  })
  expect(await page.evaluate(`zarvoBrowser.snapshot('scope')`)).toMatch(
    /^data:image\/jpeg;base64,.{100}/,
  )

  await run({ type: 'navigate', id: 'tab', url: 'http://127.0.0.1:9/' })
  await expect.poll(() => page.evaluate('tab.error'), soon).toMatch(/^Page could not load: /)
  await page.evaluate(`zarvoBrowser.dispose('scope')`)
  await expect(run({ type: 'reload', id: 'tab' })).rejects.toThrow('Browser view has been closed.')
})
