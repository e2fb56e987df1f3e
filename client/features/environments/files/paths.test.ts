/*
 * Checks that paths are built with the separator found in the folder itself, whatever system runs
 * the tests.
 */
import { expect, it } from 'vitest'
import { absolutePath, baseName, fromHome } from './paths.ts'

// A bare `~` gives the home untouched, end slash included; `~ada/a` does not start with `~/` and
// stays.
it.each([
  ['~', '/home/ada/', '/home/ada/'],
  ['~/a//b/', '/home/ada/', '/home/ada/a/b'],
  ['~/a/b', 'C:\\Users\\ada', 'C:\\Users\\ada\\a\\b'],
  ['~ada/a', '/home/ada', '~ada/a'],
  ['/srv', '/home/ada', '/srv'],
])('%s with the home %s is %s', (directory, home, path) => {
  expect(fromHome(directory, home)).toBe(path)
})

it('writes a path as its server does', () => {
  expect(absolutePath('C:\\Users\\ada', 'src/app')).toBe('C:\\Users\\ada\\src\\app')
  expect(absolutePath('C:/Users/ada/', 'src/app')).toBe('C:/Users/ada/src/app')
  expect(absolutePath('/', 'srv')).toBe('/srv')
  expect(['/home/ada/', 'C:\\Users\\ada', '/'].map(baseName)).toEqual(['ada', 'ada', '/'])
})
