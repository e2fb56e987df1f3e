/** A stand-in for the local service's programs: a folder whose command runs a test's own script. */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { serviceProgram, type ServiceProgram } from '../service-program.ts'
import { onTestFinished } from 'vitest'

/** A service for one test. */
export function scriptedService(script: string, name?: string): ServiceProgram {
  const { program, remove } = scriptedFolder(script, name)
  onTestFinished(remove)
  return program
}

/** `script` is CommonJS code that finds its `command`, and its input by `await request()`. */
export function scriptedFolder(script: string, name = 'daemon-cli') {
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
  return {
    program: serviceProgram(appRoot),
    remove: () => rm(appRoot, { recursive: true, force: true, maxRetries: 15 }),
  }
}
