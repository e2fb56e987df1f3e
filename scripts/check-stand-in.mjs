// Checks the shell's types against the stand-in runtime in place of the real one, so that the shell
// calls nothing that the stand-in lacks. The real runtime's type declarations also declare its
// module, which would win over the stand-in: they are read without it.
import { spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'

const declarations = readFileSync('node_modules/electron/electron.d.ts', 'utf8')
mkdirSync('.cache', { recursive: true })
writeFileSync(
  '.cache/electron-namespace.d.ts',
  declarations.replace(/^declare module '(?:electron|original-fs|node:original-fs)[^]*?^}\n/gm, ''),
)

const compiler = 'node_modules/typescript7/bin/tsc'
const { status } = spawnSync(process.execPath, [compiler, '-p', 'desktop-runtime'], {
  stdio: 'inherit',
})
process.exitCode = status ?? 1
