/** Plugins that are installed and on from the next start. */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { App } from '../../tests/app.ts'
import { putPlugin } from '../../tests/plugin-storage.ts'

/** The first, `acme.p0`, runs the given script; the others do nothing. */
export async function installPlugins(app: App, count: number, first?: string): Promise<void> {
  const idle = 'export default { activate() {} }'
  for (let number = 0; number < count; number++) {
    const manifest = manifestOf({ id: `acme.p${number}`, permissions: ['storage'] })
    const script = (number === 0 && first) || idle
    const files = { 'main.js': `${script}\n//${'a'.repeat(20_000)}` }
    await putPlugin(app.page, { manifest, files })
  }
}
