import { expect, it } from 'vitest'
import { canonical, jsonObject } from './json.ts'

it('tells records from the other JSON values', () => {
  expect([{}, null, [], 'a', 1].map(jsonObject)).toEqual([true, false, false, false, false])
})

it('gives one text for objects that differ in key order alone', () => {
  const parsed = JSON.parse('{"b":{"d":1,"c":[1,2]},"__proto__":1}')
  expect(canonical(parsed)).toBe('{"__proto__":1,"b":{"c":[1,2],"d":1}}')
})
