/** The real service with a host whose folders and terminals stand in for the real ones. */

import { copyFileSync, mkdirSync, rmSync, symlinkSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { rolldown } from 'rolldown'
import { buildService } from './service.ts'

const root = resolve(import.meta.dirname, '../..')

/** Builds it and gives the folder that an application's files lie in; every caller names its own. */
export async function standInService(name: string): Promise<string> {
  await buildService()
  const appRoot = join(root, '.cache/stand-in-service', name)
  const programs = join(appRoot, 'daemon/dist')
  rmSync(appRoot, { recursive: true, force: true })
  mkdirSync(programs, { recursive: true })
  const built = join(root, 'daemon/dist')
  symlinkSync(join(built, 'daemon-cli.js'), join(programs, 'daemon-cli.js'))
  copyFileSync(join(built, 'build.json'), join(programs, 'build.json'))
  copyFileSync(join(built, 'package.json'), join(programs, 'package.json'))
  const input = join(root, 'daemon/test/stand-in-host.ts')
  const bundle = await rolldown({ input, platform: 'node', external: /^@photostructure/ })
  await bundle.write({ file: join(programs, 'daemon-entry.js'), format: 'cjs' })
  return appRoot
}
