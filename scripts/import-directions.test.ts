/*
 * Runs dependency-cruiser with the project's own rules over a small tree written to a temporary
 * folder, then reads from its report which file was refused and why. Each row names a file and
 * what it imports, relative to that file; refused rows add the expected sentence. The last
 * comparison is exact, so an allowed row that gets refused fails the test too.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'

/**
 * Files key the final comparison, so each may stand here once.
 */
const refused = [
  ['ui/button.ts', '../daemon/base/state.ts', 'The kit knows no feature.'],
  ['contracts/a.ts', '../content-domain/tasks.ts', 'The contracts stand on the basics only.'],
  [
    'client/features/chat/index.ts',
    '../account/store/index.ts',
    'Reach another feature through what it exports on its index.',
  ],
  [
    'client/applications/renderer/App.vue',
    '../../features/account/store/index.ts',
    'Reach another feature through what it exports on its index.',
  ],
  [
    'client/features/chat/Chat.vue',
    '../../../contracts/daemon/content/icons.ts',
    'Take the functions and values of content from @zarvo/contracts/daemon.',
  ],
  [
    'daemon/anything-new/index.ts',
    '../host/index.ts',
    'Modules are called and never call back: register what they answer in an entry.',
  ],
  [
    'daemon/commands/stop.ts',
    '../anything-new/held.ts',
    'Reach a module of the service through its index.',
  ],
  ['new-folder/index.ts', '../ui/button.ts', expect.stringContaining('needs a line')],
] as const

/**
 * The third row passes because entries may go past a module's index, the fourth because tests may
 * import anything.
 */
const allowed = [
  ['client/features/desk/index.ts', '../account/index.ts'],
  ['daemon/commands/start.ts', '../anything-new/index.ts'],
  ['daemon/entries/main.ts', '../anything-new/host-module.ts'],
  ['ui/button.test.ts', '../daemon/base/state.ts'],
] as const

test('refuses what points the wrong way, and says why', () => {
  const root = temporaryFolder()
  const write = (file: string, text: string) => {
    mkdirSync(dirname(join(root, file)), { recursive: true })
    // Appending keeps earlier text: `daemon/anything-new/index.ts` gets its import as a refused
    // row and is written again, empty, as the target of `start.ts`.
    writeFileSync(join(root, file), text, { flag: 'a' })
  }
  for (const [file, imported] of [...refused, ...allowed]) {
    const line = `import '${imported}'\n`
    write(file, file.endsWith('.vue') ? `<script setup lang="ts">\n${line}</script>\n` : line)
    write(join(dirname(file), imported), '')
  }
  write('ui/Icon.vue', '<script lang="ts">import type { A } from "../client/modules/a"</script>')
  // Allowed, since only types are taken from there; it must stay out of the result.
  write(
    'client/modules/a.ts',
    "import type { Icon } from '../../contracts/daemon/content/icons.ts'",
  )

  const cruiser = resolve('node_modules/dependency-cruiser/bin/dependency-cruise.mjs')
  const rules = ['--config', resolve('scripts/import-directions.mjs')]
  // Run inside the tree, so that paths begin with the folder names that the rules anchor on.
  const { stdout } = spawnSync(
    process.execPath,
    [cruiser, ...rules, '--output-type', 'err-long', '.'],
    { cwd: root, encoding: 'utf8' },
  )
  // Long sentences may be wrapped, so white space is collapsed first; a reason ends at the full
  // stop before the next error or the closing summary.
  const said = stdout
    .replaceAll(/\s+/g, ' ')
    .matchAll(/error \S+: (\S+) → \S+ (.*?\.)(?= error| x )/g)
  expect(Object.fromEntries([...said].map(([, file, reason]) => [file, reason]))).toEqual({
    ...Object.fromEntries(refused.map(([file, , reason]) => [file, reason])),
    'ui/Icon.vue': 'The kit knows no feature.',
  })
})
