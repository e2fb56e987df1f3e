/** People wait for the scripts that a screen loads, so each loads what it shows and nothing else. */
import { readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

const build = 'client/dist/ui'
const tooMuch = 'Load what this screen does not show when it is needed (defineAsyncComponent).'

/** The bytes of all scripts among these files of the interface. */
async function weight(paths: string[]): Promise<number> {
  const scripts = new Set(paths.filter((path) => /^\/assets\/.*\.js$/.test(path)))
  expect(scripts.size).toBeGreaterThan(0)
  const sizes = [...scripts].map(async (path) => (await stat(join(build, path))).size)
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

test('people who sign in do not wait for the whole application', async () => {
  const html = await readFile(join(build, 'index.html'), 'utf8')
  const paths = [...html.matchAll(/(?:src|href)="([^"]+)"/g)].map(([, path = '']) => path)
  // The screen itself loads once nobody turns out to be in.
  const assets = await readdir(join(build, 'assets'))
  const screen = assets.find((name) => /^SignInScreen-.*\.js$/.test(name)) ?? ''
  const script = await readFile(join(build, 'assets', screen), 'utf8')
  const imports = [...script.matchAll(/from"\.\/([^"]+)"/g)].map(([, name = '']) => name)
  const loaded = [screen, ...imports].map((name) => `/assets/${name}`)
  expect(await weight([...paths, ...loaded]), tooMuch).toBeLessThan(255_000)
})

test('people who come to Home do not wait for editors', async () => {
  const { page } = await openInterface(() => ({ account: person, sync: syncStatus() }))
  await mainWindow(page).waitFor()
  await page.locator('#boot').waitFor({ state: 'detached' })
  await page.waitForLoadState('networkidle')
  const paths = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname),
  )
  expect(await weight(paths), tooMuch).toBeLessThan(900_000)
})
