import { cpSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startApp, type App } from '../../tests/app.ts'
import { scriptedService } from './testing/scripted-service.ts'

/** The built shell with pages and a local service of the test's own. */
async function shellRunning(service: string, words: string[] = []): Promise<App> {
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
  const app = await startApp({ root, words })
  onTestFinished(() => app.close())
  await expect.poll(() => app.page.evaluate('window.heard'), soon).toContain('sync')
  return app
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
