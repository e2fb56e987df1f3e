/** Builds a page of this folder as people get it, and opens it in a browser. */
import { createServer } from 'node:http'
import { extname } from 'node:path'
import vue from '@vitejs/plugin-vue'
import { listen } from '@zarvo/basics/node/port'
import { chromiumPath } from '@zarvo/desktop-runtime/browser-process'
import { chromium, type Browser } from 'playwright-core'
import { build } from 'vite'

/**
 * Bundles a page in memory with Vite, serves the result on this machine and launches Chromium. The
 * outputs of the build become a map from path to content, from which the server answers, so
 * nothing is written to disk. The caller goes to the address itself, and has to call `close` to
 * end the browser and the server.
 */
const TYPES: Record<string, string> = { '.js': 'text/javascript', '.css': 'text/css' }

export interface BuiltPage {
  address: string
  browser: Browser
  close(): Promise<void>
}

export async function openBuiltPage(name: string): Promise<BuiltPage> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    plugins: [vue()],
    build: {
      write: false,
      rolldownOptions: { input: `bench/pages/${name}.ts`, output: { entryFileNames: 'page.js' } },
    },
  })
  // Vite gives one result or a list of them, and both are flattened here. Anything without
  // `output` is passed over.
  const outputs = [built].flat().flatMap((each) => ('output' in each ? each.output : []))
  const files = new Map(
    outputs.map((file) => [`/${file.fileName}`, 'code' in file ? file.code : file.source]),
  )
  // The HTML is written by hand, so the extracted style sheets must be linked by hand too.
  const styles = [...files.keys()].filter((file) => file.endsWith('.css'))
  const links = styles.map((file) => `<link rel="stylesheet" href="${file}">`)
  const html = `<!doctype html>${links.join('')}<body><script type="module" src="/page.js"></script>`

  const server = createServer(({ url = '/' }, response) => {
    const type = url === '/' ? 'text/html' : TYPES[extname(url)]
    if (type) response.setHeader('content-type', type)
    response.end(url === '/' ? html : files.get(url))
  })
  const port = await listen(server, 0, '127.0.0.1')
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  return {
    address: `http://127.0.0.1:${port}/`,
    browser,
    async close() {
      await browser.close()
      server.close()
    },
  }
}
