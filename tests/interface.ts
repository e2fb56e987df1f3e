/**
 * The built interface in Chromium. In the local service's place are a scripted account and content in
 * memory. Build first: what opens is what lies in `client/dist/ui`.
 */
import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { errorMessage } from '@zarvo/basics/error-message'
import { contentServiceInMemory, type ContentService } from '@zarvo/content-engine/testing'
import type { AccountAnswer, AccountCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import type { PluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage'
import { pluginStorageInMemory } from '@zarvo/plugin-sdk/testing'
import { isolationHeaders, pagePolicy } from '@zarvo/service-client/page-policy'
import type { Page, Route } from 'playwright-core'
import { openBrowser } from './browser.ts'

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
  content: ContentService
  /** The plugins that are installed, and what is kept for them. */
  plugins: ReturnType<typeof pluginStorageInMemory>
  /** Tells the window that something moved in the service. */
  announce(event: 'account' | 'sync' | 'plugins' | ContentAnnouncement): Promise<void>
}

/** What stands in the main window, and on no screen before it. */
export const mainWindow = (page: Page) =>
  page.getByRole('complementary', { name: 'Desks & Agents' })

/** A Desk in the list beside the tabs. */
export const deskRow = (page: Page, name: string) =>
  mainWindow(page).getByRole('button', { name, exact: true })

const MEDIA_TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
}

/** The script of a cloud's check that a person asks, where nothing is checked. */
export const NO_CHECK = `parent.postMessage({ type: 'zarvo-challenge', state: 'off' }, '*')`

/** `checkPage` gives the script of the cloud's check each time that its page is loaded. */
export async function openInterface(
  answer: Answering,
  checkPage = () => NO_CHECK,
  content: ContentService = contentServiceInMemory(),
): Promise<Interface> {
  const browser = await openBrowser({ locale: 'en-US', reducedMotion: 'reduce' })
  const asked: AccountCommand[] = []
  await browser.exposeFunction(
    'answerAccount',
    async (command: AccountCommand): Promise<ServiceResult<AccountAnswer>> => {
      asked.push(command)
      try {
        return { ok: true, value: { cloud: CLOUD, ...(await answer(command)) } }
      } catch (failure) {
        return { ok: false, error: errorMessage(failure) }
      }
    },
  )
  await browser.exposeFunction('answerContent', content.bridge.request)
  const plugins = pluginStorageInMemory()
  await browser.exposeFunction('answerPlugins', async (request: PluginStorageRequest) => ({
    ok: true,
    value: await plugins.request(request),
  }))
  await browser.addInitScript(BRIDGE)
  await browser.route('https://app.zarvo/**', serveInterface)
  await browser.route(`${CLOUD}/**`, (route) =>
    route.fulfill({ contentType: 'text/html', body: `<script>${checkPage()}</script>` }),
  )
  const page = await browser.newPage()
  await page.goto('https://app.zarvo/index.html')
  const announce: Interface['announce'] = (event) =>
    page.evaluate<void>(
      `announce(${JSON.stringify(typeof event === 'string' ? { type: event } : event)})`,
    )
  return { page, asked, content, plugins, announce }
}

/** What the shell gives the page, as far as these tests need it. */
const BRIDGE = `
  const listeners = new Set()
  const device = { environmentId: 'this-device', endpointId: 'host' }
  const status = { state: 'available', reason: 'Ready.' }
  window.announce = (event) => listeners.forEach((listener) => listener(event))
  window.zarvo = {
    account: (command) => answerAccount(command),
    execution: {
      request: async () => ({ ok: true, value: { ...device, local: device, status, endpointStatus: status, revision: 0, statuses: {}, resources: [] } }),
      subscribe: (listener) => (listeners.add(listener), () => listeners.delete(listener)),
    },
    content: { request: (request) => answerContent(request) },
    clientPlugins: {
      request: (request) => answerPlugins(request),
      subscribe: (listener) => {
        const hear = ({ type }) => type === 'plugins' && listener({ type: 'changed' })
        return listeners.add(hear), () => listeners.delete(hear)
      },
    },
    onFilesChanged: () => () => {},
    openLinks: { take: async () => undefined, onLink: (listener) => ((window.openLink = listener), () => {}) },
    reloadWindow: () => location.reload(),
    windowReady() {},
    setLocale() {},
    setTitleBar() {},
  }`

async function serveInterface(route: Route): Promise<void> {
  const { pathname } = new URL(route.request().url())
  const body = await readFile(join('client/dist/ui', pathname)).catch(() => undefined)
  if (!body) return route.fulfill({ status: 404 })
  const contentType = MEDIA_TYPES[extname(pathname)]
  const isolation = isolationHeaders(pathname)
  // The pages of plugins are nothing without their policy.
  const policy = { 'Content-Security-Policy': pagePolicy(pathname, '') }
  const headers = 'Document-Isolation-Policy' in isolation ? { ...isolation, ...policy } : {}
  return route.fulfill({ body, headers: { 'Content-Type': contentType ?? '', ...headers } })
}
