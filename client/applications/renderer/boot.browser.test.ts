/*
 * Checks what the built boot screen paints while the interface's own modules are withheld. Each
 * case sets a browser language and saved entries, loads the page from `client/dist/ui`, and
 * compares the computed colours, the document's language and the status text. The interface has to
 * be built beforehand, and the path is relative to the working directory.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openBrowser } from '../../../tests/browser.ts'

/** The built main page as it stands before any of the interface's own code has come. */
async function bootScreen(languages: string, saved: Record<string, string> = {}) {
  const browser = await openBrowser({
    locale: languages,
    viewport: { width: 1040, height: 680 },
    reducedMotion: 'reduce',
  })
  // Init scripts run before the page's own, so the entries are in storage when `boot.ts` reads
  // them.
  await browser.addInitScript((entries) => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value)
  }, saved)
  const page = await browser.newPage()
  await page.route('https://app.zarvo/**', async (route) => {
    const path = new URL(route.request().url()).pathname
    if (path.startsWith('/assets/')) return route.abort()
    const body = await readFile(join('client/dist/ui', path))
    return route.fulfill({
      body,
      contentType: path.endsWith('.js') ? 'text/javascript' : 'text/html',
    })
  })
  await page.goto('https://app.zarvo/index.html')
  return page.locator('#boot').evaluate((boot) => ({
    background: getComputedStyle(boot).backgroundColor,
    text: getComputedStyle(boot).color,
    language: document.documentElement.lang,
    status: document.getElementById('boot-status')?.textContent,
  }))
}

const light = { background: 'rgb(247, 247, 247)', text: 'rgb(112, 112, 112)' }
const english = { language: 'en-US', status: 'Starting Zarvo…' }
const portuguese = { language: 'pt-BR', status: 'Iniciando o Zarvo…' }

// The saved #101010 comes back as rgb(16, 16, 16), since hexadecimal 10 is 16, and 90 likewise is
// 144. In the last case `{` makes JSON.parse throw and `null` holds no language, so the light
// colours stay and pt-PT resolves to pt-BR.
test.each([
  ['light and English at a first start', 'en-US', {}, { ...light, ...english }],
  [
    "in the last theme's colours and the chosen language",
    'en-US',
    {
      'zarvo:boot-appearance': '{"background":"#101010","foreground":"#909090","highlight":""}',
      'zarvo:client-preferences': '{"language":"pt-BR"}',
    },
    { background: 'rgb(16, 16, 16)', text: 'rgb(144, 144, 144)', ...portuguese },
  ],
  [
    "in the browser's language when the rest cannot be read",
    'pt-PT',
    { 'zarvo:boot-appearance': '{', 'zarvo:client-preferences': 'null' },
    { ...light, ...portuguese },
  ],
])('the boot screen paints %s', async (_case, languages, saved, painted) => {
  expect(await bootScreen(languages, saved)).toEqual(painted)
})
