/*
 * Pins down by example how a two-character Git status becomes one code, and which paths a typed
 * file filter finds or passes over.
 */
import { expect, test } from 'vitest'
import { diffStatus } from './diff-status.ts'
import { compileFileFilter } from './file-filter.ts'

// " M" fits none of the rules and gets its code from the fallback.
test.each([
  ['??', 'U'],
  ['UU', '!'],
  ['AA', '!'],
  ['DD', '!'],
  ['RM', 'R'],
  ['AD', 'D'],
  ['A ', 'A'],
  [' M', 'M'],
])('a file with the status "%s" is shown as %s', (status, code) => {
  expect(diffStatus(status)).toBe(code)
})

test.each([
  ['read', 'docs/README.md', 'src/main.ts'],
  ['*.json', 'config/app.json', 'app.json.bak'],
  ['src/**/*.json', 'src/a/b/c.json', 'lib/src/a.json'],
  ['src/**/*.json', 'src/a.json', 'src/a.jsonc'],
  ['./src/*.json', 'src/a.json', 'src/a/b.json'],
  ['file?.txt', 'file1.txt', 'file10.txt'],
  ['a.b*', 'a.bc', 'axbc'],
])('"%s" finds %s and not %s', (query, found, other) => {
  const { matches } = compileFileFilter(query)
  expect([matches(found), matches(other)]).toEqual([true, false])
})

test('an expression that means nothing finds nothing, and says why', () => {
  expect(compileFileFilter('JSON$', true).matches('a.json')).toBe(true)
  const broken = compileFileFilter('(', true)
  expect([broken.error === '', broken.matches('(')]).toEqual([false, false])
})
