// What the service's programs find beside them: the native files of SQLite, of pseudo-terminals and
// of keychains, and the build's description.
import { createHash } from 'node:crypto'
import { cpSync, existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const sqlite = dirname(
  createRequire(import.meta.url).resolve('@photostructure/sqlite/package.json'),
)

/** `directory` holds the programs; the SQLite package looks one folder above its own chunk. */
export function addDatabaseFiles(directory) {
  cpSync(join(sqlite, 'prebuilds'), join(directory, 'prebuilds'), { recursive: true })
}

/** Packages with native files as they are installed, with those of this platform: terminals, keychains. */
function addNativePackages(directory) {
  for (const installed of ['node_modules/@lydell', 'node_modules/@napi-rs']) {
    if (existsSync(installed)) cpSync(installed, join(directory, installed), { recursive: true })
  }
}

export function completeService(directory) {
  addDatabaseFiles(directory)
  addNativePackages(directory)
  const digest = createHash('sha256')
  // They name every chunk by its content, so they stand for all of the build.
  const programs = readdirSync(directory).filter((name) => name.endsWith('.js'))
  for (const program of programs.sort()) {
    digest.update(readFileSync(join(directory, program)))
  }
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  const build = { version, digest: digest.digest('hex') }
  writeFileSync(join(directory, 'build.json'), `${JSON.stringify(build)}\n`)
}
