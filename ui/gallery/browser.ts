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
  return page.evaluate(async () => {
    // What is still fading in has too little contrast.
    const endless = (animation: Animation) =>
      animation.timeline !== document.timeline ||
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
