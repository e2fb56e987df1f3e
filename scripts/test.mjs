// Every check of the project side by side, then every test. What succeeds says so in a line; what
// fails prints what it found.
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'

function run(name, ...command) {
  const started = performance.now()
  return new Promise((resolve) => {
    const child = spawn(process.execPath, command, { env: { ...process.env, FORCE_COLOR: '0' } })
    let output = ''
    const keep = (text) => (output += text)
    child.stdout.setEncoding('utf8').on('data', keep)
    child.stderr.setEncoding('utf8').on('data', keep)
    child.on('close', (code) => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1)
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`)
      if (code !== 0) console.log(output)
      resolve(code === 0)
    })
  })
}

const report = '.cache/tests.json'
const tests = (name, workers, ...projects) =>
  run(
    name,
    'node_modules/vitest/vitest.mjs',
    'run',
    ...projects.map((project) => `--project=${project}`),
    `--maxWorkers=${workers}`,
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}.${name}`,
  )

function count(name) {
  try {
    return JSON.parse(readFileSync(`${report}.${name}`, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0 }
  }
}

const compiler = 'node_modules/typescript7/bin/tsc'
const checks = await Promise.all([
  run('types of the programs', compiler, '-p', 'tsconfig.node.json'),
  run('types of the shell on the stand-in runtime', 'scripts/check-stand-in.mjs'),
  run('types of the pages', compiler, '-p', 'tsconfig.json', '--runExternalCode'),
  run('style and import directions', 'node_modules/oxlint/bin/oxlint'),
  run('format', 'node_modules/oxfmt/bin/oxfmt', '--check', '.'),
  run('build', 'scripts/build.mjs'),
])
const outcomes = await Promise.all([
  tests('unit', '50%', 'node', 'pure', 'page'),
  tests('browser', '50%', 'browser'),
])

const counts = ['unit', 'browser'].map(count)
const sum = (key) => counts.reduce((total, each) => total + each[key], 0)
console.log(`\n${sum('numPassedTests')} passed, ${sum('numFailedTests')} failed`)
process.exitCode = [...checks, ...outcomes].every(Boolean) ? 0 : 1
