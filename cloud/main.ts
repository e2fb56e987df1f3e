/**
 * Runs a cloud as a program of its own. `ZARVO_CLOUD_FOLDER` holds all that it keeps, and
 * `ZARVO_CLOUD_PORT` is where it listens; `settings.ts` names the other variables.
 */

import { join, resolve } from 'node:path'
import { settingsFrom } from './settings.ts'

const USUAL_PORT = 47_700

async function run() {
  // In a chunk of its own: the database's native files are looked for one folder above it.
  const { startCloud } = await import('./start.ts')
  const { ZARVO_CLOUD_FOLDER: folder = 'zarvo-cloud', ZARVO_CLOUD_PORT: port } = process.env
  const dataFolder = resolve(folder)
  const cloud = await startCloud({
    dataFolder,
    storesFolder: join(dataFolder, 'stores'),
    port: port ? Number(port) : USUAL_PORT,
    settings: settingsFrom(process.env),
  })
  console.info(`Zarvo’s cloud answers at ${cloud.origin}`)
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      void cloud.close()
    })
  }
}

run().catch((failure: unknown) => {
  console.error(failure)
  process.exitCode = 1
})
