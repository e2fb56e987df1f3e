import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { PLUGIN_NETWORK_ORIGINS, pluginHostPolicy } from '@zarvo/contracts/daemon/plugin-network'
import type { Plugin } from 'vite'
import { classicScript } from './classic-script.ts'

const sandbox = fileURLToPath(new URL('../../features/plugins/sandbox/', import.meta.url))
const WORKER = 'virtual:plugin-worker'
/** The letters of our languages: a view can load nothing, and has the window's typeface from its page. */
const TYPEFACE = '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2'

/**
 * Builds what plugins run in: a page for their frames, another for each plugin that may use the network,
 * and the text of the script with which their workers begin.
 */
export function pluginSandbox(): Plugin {
  return {
    name: 'plugin-sandbox',
    async buildStart() {
      const view = await classicScript(`${sandbox}view/setup.ts`)
      const font = await readFile(fileURLToPath(import.meta.resolve(TYPEFACE)), 'base64')
      const texts = { 'virtual:plugin-view': withinScript(view), 'virtual:plugin-font': font }
      const script = await classicScript(`${sandbox}host-page.ts`, texts)
      const emit = (fileName: string, connect: readonly string[]) =>
        this.emitFile({ type: 'asset', fileName, source: hostPage(script, connect) })
      emit('plugin-host.html', [])
      for (const [id, origins] of Object.entries(PLUGIN_NETWORK_ORIGINS)) {
        emit(`plugin-host.${id}.html`, origins)
      }
    },
    resolveId: (id) => (id === WORKER ? `\0${WORKER}` : undefined),
    async load(id) {
      if (id !== `\0${WORKER}`) return undefined
      return `export default ${JSON.stringify(await classicScript(`${sandbox}worker/main.ts`))}`
    },
  }
}

const STYLE =
  'html,body,iframe{width:100%;height:100%;margin:0;border:0;background:transparent}iframe{display:block}'

function hostPage(script: string, connect: readonly string[]): string {
  const policy = `<meta http-equiv="Content-Security-Policy" content="${pluginHostPolicy(connect)}">`
  const head = `<meta charset="utf-8">${policy}<style>${STYLE}</style>`
  const inline = `<script>${withinScript(script)}</script>`
  return `<!doctype html><html><head>${head}</head><body>${inline}</body></html>\n`
}

/** A script that stands in a page: nothing in its texts may end the element, or begin a comment. */
const withinScript = (script: string) => script.replace(/<(?=\/script|!--)/gi, '\\x3C')
