/*
 * Checks the JSON helpers on sample values: what counts as a record, the key-sorted text, and the
 * exact byte at which a value stops fitting.
 */
import { expect, it } from 'vitest'
import { canonical, fitsBytes, jsonObject } from './json.ts'

it('tells records from the other JSON values', () => {
  expect([{}, null, [], 'a', 1].map(jsonObject)).toEqual([true, false, false, false, false])
})

it('gives one text for objects that differ in key order alone', () => {
  const parsed = JSON.parse('{"b":{"d":1,"c":[1,2]},"__proto__":1}')
  expect(canonical(parsed)).toBe('{"__proto__":1,"b":{"c":[1,2],"d":1}}')
})

// The two quotes count: 20,000 letters, three UTF-8 bytes for 日 and 2 make 20,005. Each control
// character is written in six bytes.
it.each([
  ['short text', 'a'.repeat(100), 102],
  ['a long plain text', 'a'.repeat(20_000), 20_002],
  ['long text with quotes', '"'.repeat(20_000), 40_002],
  ['long text of other scripts', `${'a'.repeat(20_000)}日`, 20_005],
  ['long text with control characters', '\u0001'.repeat(20_000), 120_002],
])('tells whether %s fits to the byte', (_, value, bytes) => {
  expect([fitsBytes(value, bytes), fitsBytes(value, bytes - 1)]).toEqual([true, false])
})
