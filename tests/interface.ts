/**
 * The built interface in Chromium, with a scripted account in the local service's place. Build first:
 * what opens is what lies in `client/dist/ui`.
 */
import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { AccountAnswer, AccountCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { pageBrowserPath } from '@zarvo/desktop-runtime/browser-process'
import { chromium, type Browser, type Page, type Route } from 'playwright-core'
import { onTestFinished } from 'vitest'

export const CLOUD = 'https://cloud.zarvo.example'

export const person = { userId: 'ada', name: 'Ada Lovelace', email: 'ada@zarvo.example' }

export function syncStatus(status: Partial<SyncStatus> = {}): SyncStatus {
  return { state: 'synced', pending: 0, pendingResources: [], attention: [], ...status }
}

/** Answers a command of the account, or fails with a sentence. */
export type Answering = (command: AccountCommand) => AccountAnswer | Promise<AccountAnswer>

export interface Interface {
  page: Page
  /** Every command of the account so far. */
  asked: AccountCommand[]
  /** Tells the window that something moved in the service. */
  announce(type: 'account' | 'sync'): Promise<void>
}

/** What stands in the main window, and on no screen before it. */
export const mainWindow = (page: Page) =>
  page.getByRole('complementary', { name: 'Desks & Agents' })

const MEDIA_TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
}

let browser: Promise<Browser> | undefined

/** The script of a cloud's check that a person asks, where nothing is checked. */
export const NO_CHECK = `parent.postMessage({ type: 'zarvo-challenge', state: 'off' }, '*')`

/** `checkPage` gives the script of the cloud's check each time that its page is loaded. */
export async function openInterface(
  answer: Answering,
  checkPage = () => NO_CHECK,
): Promise<Interface> {
  browser ??= chromium.launch({ executablePath: pageBrowserPath() })
  const context = await (await browser).newContext({ locale: 'en-US', reducedMotion: 'reduce' })
  onTestFinished(() => context.close())
  const asked: AccountCommand[] = []
  await context.exposeFunction(
    'answerAccount',
    async (command: AccountCommand): Promise<ServiceResult<AccountAnswer>> => {
      asked.push(command)
      try {
        return { ok: true, value: { cloud: CLOUD, ...(await answer(command)) } }
      } catch (failure) {
        return { ok: false, error: failure instanceof Error ? failure.message : String(failure) }
      }
    },
  )
  await context.addInitScript(BRIDGE)
  await context.route('https://app.zarvo/**', serveInterface)
  await context.route(`${CLOUD}/**`, (route) =>
    route.fulfill({ contentType: 'text/html', body: `<script>${checkPage()}</script>` }),
  )
  const page = await context.newPage()
  await page.goto('https://app.zarvo/index.html')
  const announce = (type: string) => page.evaluate<void>(`announce({ type: '${type}' })`)
  return { page, asked, announce }
}

/** What the shell gives the page, as far as the first screens and an empty main window need it. */
const BRIDGE = `
  const HOME = { storeId: 'store', inboxId: 'inbox', policy: { audience: 'only-me' } }
  const listeners = new Set()
  window.announce = (event) => listeners.forEach((listener) => listener(event))
  window.zarvo = {
    account: (command) => answerAccount(command),
    execution: {
      request: async () => ({ ok: true, value: {} }),
      subscribe: (listener) => (listeners.add(listener), () => listeners.delete(listener)),
    },
    content: {
      request: async ({ method }) => {
        if (method === 'home') return HOME
        return method === 'homes' ? [HOME] : { resources: [] }
      },
    },
    reloadWindow: () => location.reload(),
    windowReady() {},
    setLocale() {},
    setTitleBar() {},
  }`

async function serveInterface(route: Route): Promise<void> {
  const { pathname } = new URL(route.request().url())
  const body = await readFile(join('client/dist/ui', pathname)).catch(() => undefined)
  if (!body) return route.fulfill({ status: 404 })
  return route.fulfill({ body, contentType: MEDIA_TYPES[extname(pathname)] })
}
