/**
 * What the application asks of the operating system beside its windows. Where this runtime has no
 * counterpart it answers as a system that does not offer the thing.
 */
import { spawn } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { registerPrivateScheme } from './addresses.ts'
import type { BrowserWindow } from './browser-window.ts'
import { defaultSession } from './sessions.ts'

export const protocol = {
  registerSchemesAsPrivileged(schemes: Electron.CustomScheme[]): void {
    for (const { scheme } of schemes) registerPrivateScheme(scheme)
  },
  /** Only the application's own pages reach the private schemes. */
  handle: defaultSession.protocol.handle,
}

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

export const net = {
  /** Like the global fetch, and for files of this computer too. */
  async fetch(address: string, options?: RequestInit): Promise<Response> {
    if (!address.startsWith('file:')) return fetch(address, options)
    const path = fileURLToPath(address)
    const type = CONTENT_TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream'
    return new Response(new Uint8Array(await readFile(path)), { headers: { 'Content-Type': type } })
  },
}

const OPENERS: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

export const shell = {
  openExternal(address: string): Promise<void> {
    const [program, ...words] = OPENERS[process.platform] ?? ['xdg-open']
    return new Promise((resolve, reject) => {
      const child = spawn(program, [...words, address], { detached: true, stdio: 'ignore' })
      child.once('error', reject)
      child.once('spawn', () => {
        child.unref()
        resolve()
      })
    })
  },
}

export const dialog = {
  /**
   * There is no dialog to show. Where the browser has just asked the person whether to leave the page,
   * their answer counts, and otherwise the one that changes nothing.
   */
  showMessageBoxSync(
    { webContents }: BrowserWindow,
    { buttons = [], cancelId = 0 }: Electron.MessageBoxSyncOptions,
  ): number {
    return webContents.personLeaves ? buttons.findIndex((_, id) => id !== cancelId) : cancelId
  },
}

export const systemPreferences: Pick<
  Electron.SystemPreferences,
  'getMediaAccessStatus' | 'askForMediaAccess'
> = {
  getMediaAccessStatus: () => 'unknown',
  askForMediaAccess: async () => true,
}

export const desktopCapturer: Pick<Electron.DesktopCapturer, 'getSources'> = {
  getSources: async () => [],
}
