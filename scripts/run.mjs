// Runs a TypeScript file: bundles it together with the workspace sources it imports, and leaves
// every installed package outside. `node scripts/run.mjs bench/start.ts …arguments`
import { mkdirSync, rmSync } from 'node:fs'
import { basename, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { rolldown } from 'rolldown'
import { isInstalledPackage, nodeConditions } from './bundling.mjs'

const [file, ...rest] = process.argv.slice(2)
if (!file) throw new Error('Name the file to run.')

const folder = resolve('.cache/run')
mkdirSync(folder, { recursive: true })
const output = resolve(folder, `${basename(file, '.ts')}-${process.pid}.mjs`)

const bundle = await rolldown({
  input: resolve(file),
  platform: 'node',
  resolve: { conditionNames: nodeConditions },
  external: isInstalledPackage,
  // What programs load on demand, scripts load at once.
  onLog(level, log, handle) {
    if (log.code !== 'UNSUPPORTED_FEATURE') handle(level, log)
  },
})
await bundle.write({ file: output, format: 'esm', sourcemap: 'inline', codeSplitting: false })
await bundle.close()

process.argv = [process.argv[0], output, ...rest]
process.on('exit', () => rmSync(output, { force: true }))
await import(pathToFileURL(output).href)
