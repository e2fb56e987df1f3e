/**
 * The content-security policies of the interface's pages. Whoever serves the pages, the shell or
 * the local web bridge, puts these on its answers.
 */
import { PLUGIN_NETWORK_ORIGINS, pluginHostPolicy } from '@zarvo/contracts/daemon/plugin-network'

/** Without an address of their own, the cloud and the relay run on this computer. */
const ON_THIS_COMPUTER = '127.0.0.1:*'

/**
 * The policy of the main page. `serverSources` are what it may connect to at the server that serves
 * it; the private scheme is none. `inlineScripts` are the digests of scripts in the page itself.
 */
export function mainPagePolicy(
  environment: NodeJS.ProcessEnv,
  serverSources: readonly string[] = [],
  inlineScripts: readonly string[] = [],
): string {
  const { ZARVO_RELAY_URL: relay, ZARVO_CLOUD_URL: cloud } = environment
  const connect = [
    ...serverSources,
    ...(relay ? [socketOrigin(relay)] : []),
    `ws://${ON_THIS_COMPUTER}`,
  ]
  const frames = [
    "'self'",
    // The page's own copies of PDF files.
    'blob:',
    // The players of web links, and the browser tabs that plugins show in sandboxed frames.
    'https:',
    'http:',
    cloud ? new URL(cloud).origin : `http://${ON_THIS_COMPUTER}`,
  ]
  return [
    "default-src 'self'",
    ["script-src 'self'", ...inlineScripts].join(' '),
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob:",
    "media-src 'self' blob:",
    `connect-src ${connect.join(' ')}`,
    "object-src 'none'",
    `frame-src ${frames.join(' ')}`,
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
}

/** The origin under which an HTTP address takes sockets. */
export function socketOrigin(address: string): string {
  return new URL(address).origin.replace(/^http/, 'ws')
}

/** The policy of a page of the interface by its path: plugins' host pages have their own. */
export function pagePolicy(path: string, mainPolicy: string): string {
  const connect = hostPageSources(path)
  return connect
    ? `${pluginHostPolicy(connect)}; sandbox allow-scripts; frame-ancestors 'self'`
    : mainPolicy
}

/**
 * What the file server says of a page beside its policy. Without it the browser runs all sandboxed
 * frames of a window in one process, and one plugin in an endless loop holds up the others.
 */
export function isolationHeaders(path: string): Record<string, string> {
  return hostPageSources(path) ? { 'Document-Isolation-Policy': 'isolate-and-credentialless' } : {}
}

/** What a plugins' host page may connect to; nothing for any other page. */
function hostPageSources(path: string): readonly string[] | undefined {
  if (path === '/plugin-host.html') return []
  const [, id = ''] = /^\/plugin-host\.([a-z0-9.-]+)\.html$/.exec(path) ?? []
  return Object.hasOwn(PLUGIN_NETWORK_ORIGINS, id) ? PLUGIN_NETWORK_ORIGINS[id] : undefined
}
