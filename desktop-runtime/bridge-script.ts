/** Wraps a bridge script so that the browser runs it before a page, in the page's main frame only. */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

const runtimeScript = join(import.meta.dirname, 'page', 'index.js')

export async function bridgeScript(preload: string): Promise<string> {
  const script = await readFile(preload, 'utf8')
  return `if (window === window.top) {
  const runtime = {};
  ((exports) => {${await readFile(runtimeScript, 'utf8')}
  })(runtime);
  ((require, exports, module) => {${script}
  })(() => runtime, {}, {});
}`
}
