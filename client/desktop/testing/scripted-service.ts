/** A stand-in for the local service's programs: a folder whose command runs a test's own script. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { serviceProgram, type ServiceProgram } from '../local-service/service-program.ts'

/** `script` is CommonJS code; `command` and `request` (a promise of its input) are defined in it. */
export function scriptedService(script: string, name = 'daemon-cli'): ServiceProgram {
  const appRoot = mkdtempSync(join(tmpdir(), 'zarvo-service-'))
  const folder = join(appRoot, 'daemon', 'dist')
  mkdirSync(folder, { recursive: true })
  writeFileSync(
    join(folder, `${name}.js`),
    `const command = process.argv[2]
const request = () => new Promise((resolve) => {
  let text = ''
  process.stdin.on('data', (piece) => (text += piece)).on('end', () => resolve(text))
})
;(async () => {${script}})()`,
  )
  onTestFinished(() => rmSync(appRoot, { recursive: true, force: true, maxRetries: 5 }))
  return serviceProgram(appRoot)
}
