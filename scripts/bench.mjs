// Runs a measurement: `npm run bench contracts`. It fails when a bound it holds is broken.
import { existsSync, readdirSync } from 'node:fs'

const name = process.argv[2]
if (!name || !existsSync(`bench/${name}.ts`)) {
  const files = readdirSync('bench').filter((file) => file.endsWith('.ts'))
  const names = files.map((file) => file.replace('.ts', ''))
  throw new Error(`Choose what to measure: ${names.join(', ')}.`)
}
process.argv[2] = `bench/${name}.ts`
await import('./run.mjs')
