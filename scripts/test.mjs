// The quick checks, then every test.
import { readFileSync, rmSync } from 'node:fs'
import './check.mjs'
import { step } from './step.mjs'

const reportOf = (name) => `.cache/tests.json.${name}`

function tests(name, workers, ...projects) {
  rmSync(reportOf(name), { force: true })
  return step(
    name,
    'node_modules/vitest/vitest.mjs',
    'run',
    ...projects.map((project) => `--project=${project}`),
    `--maxWorkers=${workers}`,
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${reportOf(name)}`,
  )
}

function count(name) {
  try {
    return JSON.parse(readFileSync(reportOf(name), 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0 }
  }
}

// The browser has most of the work and is left alone with it, so it also gets more of the machine.
await Promise.all([
  tests('unit', '50%', 'node', 'pure', 'page'),
  tests('browser', '75%', 'browser'),
])

const counts = ['unit', 'browser'].map(count)
const sum = (key) => counts.reduce((total, each) => total + each[key], 0)
console.log(`\n${sum('numPassedTests')} passed, ${sum('numFailedTests')} failed`)
