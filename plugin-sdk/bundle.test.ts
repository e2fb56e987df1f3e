import { expect, test } from 'vitest'
import { validateBundle } from './bundle.ts'
import { jsonValue } from './json-value.ts'
import { manifestOf, themeBundle } from './testing.ts'

const page = (id: string) => ({ id, title: id, html: 'page.html' })
const manifest = manifestOf({}, { views: [page('a'), page('b')] })
const files = { 'main.js': 'export default {}', 'page.html': '<p>' }

test('a bundle holds the files that its manifest names, each once', () => {
  expect(validateBundle({ manifest, files })).toEqual({ manifest, files })
  expect(validateBundle(themeBundle()).files).toEqual({})
})

test.each<[object, string]>([
  [{ manifest }, 'Expected a plugin bundle with manifest and files.'],
  [{ manifest, files: { ...files, 'more.js': 'a' } }, 'Bundle only the declared entry'],
  [{ manifest, files: { ...files, 'page.html': ' ' } }, 'Missing plugin file: page.html'],
  [{ manifest, files: { 'main.js': 'a', 'pages.html': 'a' } }, 'Missing plugin file: page.html'],
  [{ manifest, files: { 'main.js': 'é'.repeat(2 ** 21), 'page.html': 'a' } }, 'up to 4 MiB'],
])('%# is refused', (bundle, sentence) => {
  expect(() => validateBundle(bundle)).toThrow(sentence)
})

const nested = (levels: number): unknown => (levels === 0 ? 0 : [nested(levels - 1)])
const cyclic: Record<string, unknown> = {}
cyclic.self = [cyclic, cyclic]

test('a value crosses as a copy, whatever its keys are called', () => {
  const value = JSON.parse('{"__proto__":{"admin":true},"list":[1,null,"é"]}') as object
  const copy = jsonValue(value) as { admin?: boolean; list: unknown[] }
  expect(JSON.stringify(copy)).toBe(JSON.stringify(value))
  expect(copy.admin).toBeUndefined()
  expect(copy).not.toBe(value)
  expect(jsonValue(nested(32))).toEqual(nested(32))
  expect(jsonValue(nested(33), Infinity)).toEqual(nested(33))
  expect(jsonValue(Array(9999).fill(0))).toHaveLength(9999)
  expect(jsonValue('a'.repeat(65_534))).toHaveLength(65_534)
})

test.each<[string, unknown, number | undefined, string]>([
  ['a byte too many', 'a'.repeat(65_535), undefined, 'size limit'],
  ['a node too many', Array(10_000).fill(0), undefined, 'too complex'],
  ['a level too many', nested(33), undefined, 'too complex'],
  ['a cycle', cyclic, undefined, 'too complex'],
  ['a cycle of a trusted plugin', cyclic, Infinity, 'must be JSON'],
  ['depths that no side can read', nested(5000), Infinity, 'too complex'],
  ['a date', new Date(), undefined, 'must be JSON'],
  ['a map', new Map(), undefined, 'must be JSON'],
  ['no value', { a: undefined }, undefined, 'must be JSON'],
  ['no number', [Number.NaN], undefined, 'must be JSON'],
  // oxlint-disable-next-line no-sparse-arrays
  ['a hole', [1, , 2], undefined, 'must be JSON'],
])('%s does not cross', (_, value, bytes, sentence) => {
  expect(() => jsonValue(value, bytes)).toThrow(sentence)
})
