/*
 * Starts the built shell once, with small pages and a scripted service in a temporary application
 * root, and drives it by evaluating code in its page. The tests share that one application and run
 * in order: the command-line link can be taken once, a later test reloads the page, and the last
 * restarts the whole application. The page collects event types in `heard`, while a replaced
 * system opener writes the address it gets to a file. What arrives in its own time is polled for.
 */
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { delimiter, join, resolve } from 'node:path'
import { listen } from '@zarvo/basics/node/port'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { startApp, type App } from '../../tests/app.ts'
import { scriptedFolder } from '@zarvo/service-client/testing/scripted-service'

/** The built shell, with pages and a local service of these tests' own. */
const { program, remove } = scriptedFolder(`
  if (command === 'execution-watch') {
    process.stdin.resume().on('end', () => process.exit())
    return process.stdout.write('{"type":"sync"}\\n')
  }
  const asked = JSON.parse((await request()) || 'null')
  if (asked?.method === 'home') process.stdout.write('{"storeId":"personal"}')
  else if (asked) { process.stderr.write('Not to be had.'); process.exitCode = 1 }`)
const root = program.appRoot
/**
 * The replaced opener writes here the address that the shell hands to the system.
 */
const opened = join(root, 'opened')
const soon = { timeout: 20_000 }

let app: App

beforeAll(async () => {
  const pages = join(root, 'client/dist/ui')
  mkdirSync(pages, { recursive: true })
  // Both paths are relative to the working directory, so the desktop build must exist there before
  // these tests run. The linked node_modules lets the copied shell find its packages.
  cpSync('client/dist/desktop', join(root, 'client/dist/desktop'), { recursive: true })
  symlinkSync(resolve('node_modules'), join(root, 'node_modules'))
  // The sandbox leaves out allow-same-origin, so the frame has an opaque origin, unlike the page
  // around it.
  writeFileSync(
    join(pages, 'index.html'),
    '<title>Zarvo</title><script src="page.js"></script><iframe sandbox="allow-scripts" src="frame.html"></iframe>',
  )
  writeFileSync(join(pages, 'frame.html'), 'Inside')
  writeFileSync(join(pages, 'worklet.js'), '')
  writeFileSync(
    join(pages, 'page.js'),
    'window.heard = []; zarvo.execution.subscribe(({ type }) => heard.push(type)); zarvo.windowReady()',
  )
  const programs = join(root, 'bin')
  mkdirSync(programs)
  // Written without a newline, so the file can be compared with the address exactly. Its folder
  // comes first on PATH, ahead of a real xdg-open.
  const opener = `#!/bin/sh\nprintf "%s" "$1" > "${opened}"`
  writeFileSync(join(programs, 'xdg-open'), opener, { mode: 0o755 })
  const PATH = [programs, process.env.PATH].join(delimiter)
  const words = ['zarvo://open/store/item?comment=one']
  app = await startApp({ root, words, environment: { PATH } })
})

afterAll(async () => {
  // The application may have failed to start. It is closed before the folder it runs from is
  // removed.
  await app?.close()
  await remove()
})

test('the interface asks the local service through the shell, and nothing inside it can', async () => {
  const { page } = app
  await expect.poll(() => page.evaluate('window.heard'), soon).toContain('sync')
  const ask = (method: string) => page.evaluate(`zarvo.content.request({ method: '${method}' })`)
  expect(await ask('home')).toEqual({ storeId: 'personal' })
  // 'homes' reaches the script, which writes to stderr and exits with 1; that text comes back as
  // the error.
  await expect(ask('homes')).rejects.toThrow('Not to be had.')
  await expect(ask('no such method')).rejects.toThrow()
  expect(await page.evaluate('zarvo.appInfo()')).toMatchObject({ packaged: false })

  // Index 0 is the main frame, so 1 is the sandboxed one.
  const frame = page.frames()[1]
  expect(await frame?.evaluate('typeof zarvo')).toBe('undefined')
  // Calls the runtime beneath the bridge by hand. The refusal arrives as a resolved value with an
  // error, not as a rejection.
  const rebuilt = `zarvoDesktopRuntime({ kind: 'invoke', channel: 'zarvo:content', args: [{ method: 'home' }] })`
  expect(await frame?.evaluate(rebuilt)).toEqual({ error: 'Error: This frame has no bridge.' })
})

test('a link on the command line waits for the page', async () => {
  const link = { storeId: 'store', resourceId: 'item', commentId: 'one' }
  // Taking the link also removes it, so the second call finds nothing.
  expect(await app.page.evaluate('zarvo.openLinks.take()')).toEqual(link)
  expect(await app.page.evaluate('zarvo.openLinks.take()')).toBeUndefined()
})

test("a plugin's web page runs apart from the interface, and tells where it is", async () => {
  const asked: (string | undefined)[] = []
  const site = createServer(({ url }, response) => {
    asked.push(url)
    response.setHeader('Content-Type', 'text/html')
    response.write(`<title>Page ${url}</title><a href="/two">Two</a>`)
    // This response never ends, so the page keeps loading. Its script asks for /begun, which tells
    // the test that the page is already running.
    if (url === '/endless') response.write('<script>fetch("/begun")</script>')
    else response.end()
  })
  onTestFinished(() => void site.close())
  const origin = `http://127.0.0.1:${await listen(site, 0, '127.0.0.1')}`

  const { page } = app
  // The command is written into the evaluated source as JSON, so it can hold plain data only.
  const run = (command: object) =>
    page.evaluate(`zarvoBrowser.request('scope', ${JSON.stringify(command)})`)
  // Keeps only the latest state, whichever tab it belongs to; once 'hasty' is open, its states
  // replace those of 'tab'.
  await page.evaluate(`zarvoBrowser.onChange(({ state }) => (window.tab = state))`)
  const tab = () => page.evaluate('window.tab')
  await page.evaluate(`zarvoBrowser.create('scope', 'acme.browser')`)
  await run({ type: 'open', id: 'tab', url: `${origin}/one` })
  await run({ type: 'layout', id: 'tab', bounds: { x: 0, y: 0, width: 600, height: 400 } })
  const first = { title: 'Page /one', loading: false, canGoBack: false }
  await expect.poll(tab, soon).toMatchObject(first)
  await run({ type: 'navigate', id: 'tab', url: `${origin}/two` })
  const second = { url: `${origin}/two`, title: 'Page /two', canGoBack: true }
  await expect.poll(tab, soon).toMatchObject(second)

  // A page that was left while it loaded is one to go back to as well.
  await run({ type: 'open', id: 'hasty', url: `${origin}/endless` })
  // Without this wait the navigation could overtake the first page before it had become an entry
  // in the history.
  await expect.poll(() => asked, soon).toContain('/begun')
  await run({ type: 'navigate', id: 'hasty', url: `${origin}/two` })
  await expect.poll(tab, soon).toMatchObject(second)
  await run({ type: 'back', id: 'hasty' })
  await expect.poll(tab, soon).toMatchObject({ url: `${origin}/endless`, canGoBack: false })

  const picture = await page.evaluate(`zarvoBrowser.snapshot('scope')`)
  // At least 100 characters of data rule out an empty picture.
  expect(picture).toMatch(/^data:image\/jpeg;base64,.{100}/)

  // The error code is left open, as it depends on how the connection fails; only the text before
  // it is fixed.
  await run({ type: 'navigate', id: 'tab', url: 'http://127.0.0.1:9/' })
  await expect
    .poll(() => page.evaluate('tab.error'), soon)
    .toMatch(/^Page could not load: ERR_\w+$/)
  await page.evaluate(`zarvoBrowser.dispose('scope')`)
  await expect(run({ type: 'reload', id: 'tab' })).rejects.toThrow('Browser view has been closed.')
})

test('a reloaded page hears on, and is told to read everything again', async () => {
  const { page } = app
  await page.evaluate(`window.old = true; zarvo.reloadWindow()`)
  // Until the reload, `old` is true and hides `heard`. The new page has no `old`, so the poll then
  // sees its fresh list.
  await expect.poll(() => page.evaluate('window.old ?? heard'), soon).toEqual(['endpoint'])
})

test('the page stays where it is, under its policy, and keeps what it stored', async () => {
  const { page } = app
  // The blocked fetch rejects, which is ignored; the violation event names the directive that
  // stopped it.
  const blocked = `new Promise((resolve) => {
    addEventListener('securitypolicyviolation', (event) => resolve(event.effectiveDirective))
    fetch('https://elsewhere.example/').catch(() => {})
  })`
  expect(await page.evaluate(blocked)).toBe('connect-src')
  expect(await page.evaluate(`Notification.permission`)).toBe('granted')
  const sound = `new AudioContext().audioWorklet.addModule('worklet.js').then(() => 'loaded')`
  expect(await page.evaluate(sound)).toBe('loaded')

  const address = page.url()
  // Created before the attempts to leave. That 'kept' still answers 'Unknown browser tab.'
  // afterwards, not that it was closed, shows that the page was never replaced.
  await page.evaluate(`zarvoBrowser.create('kept', 'acme.browser')`)
  await page.evaluate(`location.href = '/frame.html'`)
  await page.evaluate(`history.back()`)
  await page.evaluate(`void open('https://elsewhere.example/')`)
  await page.evaluate(`localStorage.setItem('kept', 'yes')`)
  // The file is missing until the opener has run; the poll also tries again after a read that
  // throws.
  await expect.poll(() => readFileSync(opened, 'utf8'), soon).toBe('https://elsewhere.example/')
  expect(page.url()).toBe(address)
  expect(page.context().pages()).toHaveLength(1)
  const inKept = page.evaluate(`zarvoBrowser.request('kept', { type: 'reload', id: 'none' })`)
  await expect(inKept).rejects.toThrow('Unknown browser tab.')
  // Emptied in place, because the first listener still pushes to this same array. A further
  // subscription makes that listener hear 'endpoint' again.
  await page.evaluate(`heard.splice(0); void zarvo.execution.subscribe(() => {})`)
  await expect.poll(() => page.evaluate('heard'), soon).toEqual(['endpoint'])

  await app.restart()
  // Read through `app.page`, since `page` belongs to the application that was closed.
  expect(await app.page.evaluate(`localStorage.getItem('kept')`)).toBe('yes')
})
