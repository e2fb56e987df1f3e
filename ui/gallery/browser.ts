/** Drives the gallery from `*.browser.test.ts` files. */
import { createRequire } from 'node:module'
import type { Locale } from '@zarvo/basics/locale'
import type { JSHandle, Page } from 'playwright-core'
import { inject } from 'vitest'
import { openBrowser, type RunningTest } from '../../tests/browser.ts'
import type { ColorScheme } from '../theme/index.ts'
import type { pageModules } from './page-modules.ts'

export interface GroupOptions {
  theme?: ColorScheme
  locale?: Locale
  /** The window's size in pixels; 1000 by 800 unless given. */
  width?: number
  height?: number
  /** The phone layout with a touch screen. */
  sheets?: boolean
}

/** Opens one group of the gallery in a fresh window and waits until it is drawn. */
export async function openGroup(
  name: string,
  options: GroupOptions = {},
  test?: RunningTest,
): Promise<Page> {
  const { theme = 'light', locale = 'en-US', sheets = false } = options
  const browser = await openBrowser(
    {
      viewport: { width: options.width ?? (sheets ? 390 : 1000), height: options.height ?? 800 },
      hasTouch: sheets,
      isMobile: sheets,
      locale,
    },
    test,
  )
  const page = await browser.newPage()
  const query = new URLSearchParams({ group: name, theme, locale, ...(sheets && { sheets: '' }) })
  await page.goto(`${inject('gallery')}?${query}`)
  await page.locator('[data-gallery-ready]').waitFor({ state: 'attached' })
  await page.evaluate(() => document.fonts.ready.then(() => undefined))
  return page
}

/** A module as the page itself holds it: `(await pageModule(page, 'theme')).evaluate(…)`. */
export function pageModule<Module>(
  page: Page,
  name: keyof typeof pageModules,
): Promise<JSHandle<Module>> {
  return page.evaluateHandle<Module>(`import('/page-modules/${name}.js')`)
}

/** Stops the page's clock, so that its timers go by what the test lets pass and not by how busy it is. */
export async function stopClock(page: Page): Promise<void> {
  await page.clock.install({ time: 0 })
  await page.clock.pauseAt(1000)
}

/** Waits until whatever moves or fades on the page has come to its place. */
export function untilStill(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const endless = (animation: Animation) =>
      animation.timeline !== document.timeline ||
      animation.effect?.getComputedTiming().endTime === Infinity
    // What has just come begins to move some frames later.
    for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame)
    const moving = document.getAnimations().filter((animation) => !endless(animation))
    await Promise.allSettled(moving.map(({ finished }) => finished))
  })
}

/**
 * The milliseconds of processor time that the page's scripts take while something is done. What else
 * the machine does in the meantime does not count.
 */
export async function scriptTime(page: Page, act: () => Promise<unknown>): Promise<number> {
  const client = await page.context().newCDPSession(page)
  await client.send('Performance.enable', { timeDomain: 'threadTicks' })
  const soFar = async () => {
    const { metrics } = await client.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'ScriptDuration')!.value * 1000
  }
  const before = await soFar()
  await act()
  return (await soFar()) - before
}

export interface AccessibilityFinding {
  rule: string
  help: string
  elements: string[]
}

/** The serious and critical accessibility findings on a page as it stands. */
export async function accessibilityFindings(page: Page): Promise<AccessibilityFinding[]> {
  if (!(await page.evaluate(`'axe' in window`))) {
    await page.addScriptTag({ path: createRequire(import.meta.url).resolve('axe-core/axe.min.js') })
  }
  // What is still fading in has too little contrast.
  await untilStill(page)
  return page.evaluate(async () => {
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
