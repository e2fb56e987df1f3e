/**
 * Drives the gallery from `*.browser.test.ts` files. The first `openGroup` of a file starts a
 * gallery server and one Chromium; pages are closed after each test, and both after the last one.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { resolve } from 'node:path'
import { chromiumPath } from '@zarvo/desktop-runtime/browser-process'
import { chromium, type Browser, type JSHandle, type Page } from 'playwright-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, afterEach } from 'vitest'
import type { Locale } from '../messages/locale.ts'
import type { ColorScheme } from '../theme/index.ts'

export interface GroupOptions {
  theme?: ColorScheme
  locale?: Locale
  /** The window's size in pixels; 1000 by 800 unless given. */
  width?: number
  height?: number
  /** The phone layout with a touch screen. */
  sheets?: boolean
}

interface Gallery {
  address: string
  server: ViteDevServer
  browser: Browser
  cache: string
}

let gallery: Promise<Gallery> | undefined

/** Opens one group of the gallery in a fresh window and waits until it is drawn. */
export async function openGroup(name: string, options: GroupOptions = {}): Promise<Page> {
  gallery ??= start()
  const { address, browser } = await gallery
  const { theme = 'light', locale = 'en-US', sheets = false } = options
  const context = await browser.newContext({
    viewport: { width: options.width ?? (sheets ? 390 : 1000), height: options.height ?? 800 },
    hasTouch: sheets,
    isMobile: sheets,
    locale,
  })
  const page = await context.newPage()
  const query = new URLSearchParams({ group: name, theme, locale, ...(sheets && { sheets: '' }) })
  await page.goto(`${address}?${query}`)
  await page.locator('[data-gallery-ready]').waitFor({ state: 'attached' })
  await page.evaluate(() => document.fonts.ready.then(() => undefined))
  return page
}

/** A module of the kit as the page itself holds it: `(await kitModule(page, file)).evaluate(…)`. */
export function kitModule<Module>(page: Page, file: string): Promise<JSHandle<Module>> {
  const address = `/@fs${resolve(import.meta.dirname, '..', file)}`
  return page.evaluateHandle<Module>(`import(${JSON.stringify(address)})`)
}

export interface AccessibilityFinding {
  rule: string
  help: string
  elements: string[]
}

/** The serious and critical accessibility findings on a page as it stands. */
export async function accessibilityFindings(page: Page): Promise<AccessibilityFinding[]> {
  await page.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core') })
  return page.evaluate(async () => {
    // What is still fading in has too little contrast.
    const endless = (animation: Animation) =>
      animation.effect?.getComputedTiming().endTime === Infinity
    const fading = document.getAnimations().filter((animation) => !endless(animation))
    await Promise.allSettled(fading.map(({ finished }) => finished))
    const { axe } = window as unknown as { axe: typeof import('axe-core') }
    // Lines that are dimmed on purpose, because the reader should pass over them, cannot be legible too.
    const context = { exclude: ['.source-dimmed'] }
    const { violations } = await axe.run(context, { resultTypes: ['violations'] })
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .map(({ id, help, nodes }) => ({
        rule: id,
        help,
        elements: nodes.map(({ html, failureSummary }) => `${html}\n${failureSummary}`),
      }))
  })
}

afterEach(async () => {
  if (!gallery) return
  const { browser } = await gallery
  await Promise.all(browser.contexts().map((context) => context.close()))
})

afterAll(async () => {
  if (!gallery) return
  const { browser, server, cache } = await gallery
  await browser.close()
  await server.close()
  rmSync(cache, { recursive: true, force: true })
})

/** Test files run side by side, so each has a server with its own port and its own cache. */
async function start(): Promise<Gallery> {
  const caches = resolve(import.meta.dirname, '../../.cache')
  mkdirSync(caches, { recursive: true })
  const cache = mkdtempSync(`${caches}/gallery-`)
  const server = await createServer({
    configFile: resolve(import.meta.dirname, 'vite.config.ts'),
    cacheDir: cache,
    logLevel: 'error',
    server: { port: 0, hmr: false, watch: null },
  })
  await server.listen()
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  return { address: server.resolvedUrls?.local[0] ?? '', server, browser, cache }
}
