/**
 * Serves the interface's files to browsers. The main page carries the token of the bridge, so only a
 * browser that followed a printed link gets it; the other files are the application's own program
 * and hold nothing of the person.
 */

import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { defineMessages } from '@zarvo/basics/catalog'
import { browserLanguages } from '@zarvo/basics/locale'
import { interfaceFile } from '@zarvo/service-client/interface-file'
import { isolationHeaders, mainPagePolicy, pagePolicy } from '@zarvo/service-client/page-policy'
import { lookup } from 'mrmime'
import { commandOf } from './command-name.ts'
import { LIFETIMES, type Credentials } from './credentials.ts'
import { type ProgramIntegrity, programIntegrity } from './program-integrity.ts'
import type { BridgeIdentity } from './succession.ts'

/** The cookie goes with this page alone, and with none of the files that it asks for later. */
const MAIN_PAGE = '/index.html'
/** Files whose names change with what they hold. */
const BUILT_FILES = '/assets/'

const pagesMessages = defineMessages({
  'en-US': {
    unknownBrowser: (command: string) =>
      `This browser is not connected to Zarvo yet. Run “${command}” in a terminal and open the link that it prints.`,
  },
  'pt-BR': {
    unknownBrowser: (command: string) =>
      `Este navegador ainda não está conectado ao Zarvo. Execute “${command}” em um terminal e abra o link que aparecer.`,
  },
})

export type ServePage = (request: IncomingMessage, response: ServerResponse) => Promise<void>

export function interfacePages(
  folder: string,
  { port, key }: BridgeIdentity,
  credentials: Credentials,
  environment: NodeJS.ProcessEnv,
): ServePage {
  // Browsers share cookies between the ports of a computer, on which another bridge may serve
  // another data folder.
  const cookieName = `zarvo-web-${port}`
  let integrity: Promise<ProgramIntegrity> | undefined

  /** Read once: a bridge ends with the build that it came from. */
  const modulesIntegrity = () =>
    (integrity ??= programIntegrity(join(folder, BUILT_FILES), BUILT_FILES))

  async function serveFile(pathname: string, response: ServerResponse) {
    const file = interfaceFile(folder, pathname)
    const content = typeof file === 'string' ? await readFile(file).catch(() => 404) : file
    if (typeof content === 'number') return void response.writeHead(content).end()
    response.writeHead(200, {
      'Content-Type': lookup(pathname) ?? 'application/octet-stream',
      'Cache-Control': pathname.startsWith(BUILT_FILES)
        ? 'max-age=31536000, immutable'
        : 'no-cache',
      ...isolationHeaders(pathname),
    })
    response.end(content)
  }

  async function serveMainPage(request: IncomingMessage, response: ServerResponse) {
    const markup = await readFile(join(folder, 'index.html'), 'utf8')
    if (credentials.standing('cookie', cookieOf(request, cookieName)) !== 'good') {
      const languages = browserLanguages(request.headers['accept-language'])
      const text = pagesMessages(languages).unknownBrowser(commandOf(environment))
      response.writeHead(403, { 'Content-Type': 'text/html; charset=utf-8' })
      response.end(bootScreenWith(markup, text))
      return
    }
    const secrets = { token: credentials.issue('token'), key }
    const elements = Object.entries(secrets).map(
      ([name, secret]) => `<meta name="zarvo-bridge-${name}" content="${secret}" />`,
    )
    response.writeHead(200, {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-store',
      // The cookie also comes with frames in the pages of other servers on this computer, which could
      // have the person press what they do not see.
      'X-Frame-Options': 'DENY',
    })
    const { element, inHead } = await modulesIntegrity()
    response.end(inHead(markup).replace('<head>', `<head>${elements.join('')}${element}`))
  }

  /** Takes a new browser in. One that has been here before may open an old link again. */
  function follow(link: string | null, response: ServerResponse) {
    if (link && credentials.spend(link)) {
      const life = LIFETIMES.cookie / 1000
      const cookie = `${cookieName}=${credentials.issue('cookie')}; Path=${MAIN_PAGE}; Max-Age=${life}`
      response.setHeader('Set-Cookie', `${cookie}; HttpOnly; SameSite=Strict`)
    }
    // The page itself goes on to the interface. After a redirect, browsers would hold back the cookie
    // from a person who pressed the link on a page of another site, such as a terminal in a browser.
    const headers = {
      'Content-Type': 'text/html',
      'Cache-Control': 'no-store',
      Refresh: `0; url=${MAIN_PAGE}`,
    }
    response.writeHead(200, headers).end()
  }

  return async (request, response) => {
    const [pathname = '/', query] = (request.url ?? '/').split('?')
    const { host } = request.headers
    const ownSources = ["'self'", `ws://${host}`]
    const { source } = await modulesIntegrity()
    const policy = pagePolicy(pathname, mainPagePolicy(environment, ownSources, [source]))
    response.setHeader('Content-Security-Policy', policy)
    const link = new URLSearchParams(query).get('link')
    if (pathname === '/') follow(link, response)
    else if (pathname === MAIN_PAGE) await serveMainPage(request, response)
    else await serveFile(pathname, response)
  }
}

/** The interface's boot screen with a text of its own, and no program that would come after it. */
function bootScreenWith(markup: string, text: string): string {
  const escaped = text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
  return markup
    .replace(/<script type="module"[^]*?<\/script>/g, '')
    .replace(/<link rel="(modulepreload|stylesheet)"[^>]*>/g, '')
    .replace(/<p>[^]*?<\/p>/, () => `<p style="user-select: text">${escaped}</p>`)
}

function cookieOf({ headers }: IncomingMessage, name: string): string | undefined {
  const cookies = headers.cookie?.split('; ') ?? []
  return cookies.find((cookie) => cookie.startsWith(`${name}=`))?.slice(name.length + 1)
}
