/**
 * Which build of the service this is. Processes of different builds never work together: the older
 * host is replaced first.
 */

import { join } from 'node:path'
import { jsonObject } from '@zarvo/basics/json'
import { readJsonFile } from '@zarvo/basics/node/private-file'

/** `programs` is the folder of the built programs, where the build left its description. */
export function buildOf(programs: string): string {
  const build = readJsonFile(join(programs, 'build.json'))
  if (!jsonObject(build)) throw new Error('The build has no description beside its programs.')
  return `${build.version} ${build.digest}`
}
