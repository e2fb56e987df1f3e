/*
 * Type-checks the project in `scripts/vue-types/test` in a separate process and reads the errors
 * for `Faulty.vue` from its output, so a fault reported on the wrong line fails as well.
 */
import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

test('the compiler finds the faults of components, each in its place', () => {
  const root = fileURLToPath(new URL('../..', import.meta.url))
  const compiler = 'node_modules/typescript7/bin/tsc'
  const project = ['-p', 'scripts/vue-types/test', '--runExternalCode']
  const { stdout } = spawnSync(process.execPath, [compiler, ...project], {
    cwd: root,
    encoding: 'utf8',
  })
  // Keeps the line and the first quoted name of each error.
  const found = [...stdout.matchAll(/^\S+Faulty\.vue\((\d+),\d+\): error [^']+'(\w+)'/gm)]
  expect(found.map(([, line, name]) => `${line} ${name}`)).toEqual([
    '4 unused',
    '8 string',
    '9 Count',
    '9 vFocs',
    '10 lines',
  ])
})
