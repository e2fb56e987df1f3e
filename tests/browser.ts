/**
 * The browser in which tests open single pages: Chromium's headless shell, which does it for half the
 * work, or Chromium itself. The first test of a process starts it, and it ends with the process.
 */
import { chromiumPath, onSearchPath } from '@zarvo/desktop-runtime/browser-process'
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
} from 'playwright-core'
import { onTestFinished } from 'vitest'

let running: Promise<Browser> | undefined

/** A browser as another person would have it, with nothing stored. It closes when the test ends. */
export async function openBrowser(options?: BrowserContextOptions): Promise<BrowserContext> {
  running ??= chromium.launch({
    executablePath: onSearchPath(['chromium-headless-shell']) ?? chromiumPath(),
  })
  const opening = running.then((browser) => browser.newContext(options))
  // Told before the first wait: tests that run side by side each close their own.
  onTestFinished(async () => (await opening).close())
  return opening
}
