import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Names the application in the shell's folder, where the desktop runtime reads its version. */
export function completeShell(directory) {
  const { name, version } = JSON.parse(readFileSync('package.json', 'utf8'))
  describe(directory, { name, version, main: 'main.js' })
}

/** Puts the stand-in runtime under the name by which the shell asks for the real one. */
export function completeRuntime(directory) {
  describe(directory, { name: 'electron', main: 'index.js' })
}

function describe(directory, fields) {
  const file = { ...fields, private: true, type: 'module' }
  writeFileSync(join(directory, 'package.json'), `${JSON.stringify(file)}\n`)
}
