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
import { onTestFinished, type TestContext } from 'vitest'

let running: Promise<Browser> | undefined

/** A running test. Those that run side by side name themselves: nobody else can tell who asks. */
export type RunningTest = Pick<TestContext, 'onTestFinished'>

/** A browser as another person would have it, with nothing stored. It closes when the test ends. */
export async function openBrowser(
  options?: BrowserContextOptions,
  test: RunningTest = { onTestFinished },
): Promise<BrowserContext> {
  running ??= chromium.launch({
    executablePath: onSearchPath(['chromium-headless-shell']) ?? chromiumPath(),
  })
  const opening = running.then((browser) => browser.newContext(options))
  test.onTestFinished(async () => (await opening).close())
  return opening
}
