// Every check that takes seconds, side by side; the build is one of them.
import { step } from './step.mjs'

const compiler = 'node_modules/typescript7/bin/tsc'
const cruiser = 'node_modules/dependency-cruiser/bin/dependency-cruise.mjs'

await Promise.all([
  step('types of the programs', compiler, '-p', 'tsconfig.node.json'),
  step('types of the shell on the stand-in runtime', 'scripts/check-stand-in.mjs'),
  step('types of the pages', compiler, '-p', 'tsconfig.vue.json', '--runExternalCode'),
  step('style', 'node_modules/oxlint/bin/oxlint'),
  step('import directions', cruiser, '-c', 'scripts/import-directions.mjs', '-T', 'err-long', '.'),
  step('format', 'node_modules/oxfmt/bin/oxfmt', '--check', '.'),
  step(
    'sentences in both languages',
    'node_modules/vitest/vitest.mjs',
    'run',
    '--project=pure',
    'contracts/sentences',
  ),
  step('build', 'scripts/build.mjs'),
])
