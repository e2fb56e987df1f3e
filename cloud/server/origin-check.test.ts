/*
 * Tries the origin rules on two clouds: one on this computer with a list of hosts, and one with a
 * public name and no list. The table asks only whether a request comes in, and the last test looks
 * at the headers that the answer then carries.
 */
import { expect, test } from 'vitest'
import { openOriginCheck } from './origin-check.ts'

const local = openOriginCheck('http://127.0.0.1:4000', ['127.0.0.1:4000', 'localhost:4000'])
const open = openOriginCheck('https://cloud.zarvo.example')

test.each([
  ['a program', local, { host: '127.0.0.1:4000' }, true],
  ['its own page', local, { host: 'localhost:4000', origin: 'http://localhost:4000' }, true],
  ['another page', local, { host: '127.0.0.1:4000', origin: 'http://127.0.0.1:5000' }, false],
  // A site can point its own name at this computer, and its pages would then be of one origin.
  ['a page under another name', local, { host: 'zarvo.example:4000' }, false],
  ['a program elsewhere', open, { host: 'inner-name' }, true],
  ['the phone’s app', open, { origin: 'https://mobile.zarvo.example' }, true],
  ['a page elsewhere', open, { origin: 'https://zarvo.example' }, false],
  ['a page without an origin', open, { origin: 'null' }, false],
])('%s', (_, originCheck, headers, admitted) => {
  // Compared with undefined because an admitted request may well get an empty set of headers.
  expect(originCheck.admit(headers) !== undefined).toBe(admitted)
})

test('only the phone’s app may read answers from another origin', () => {
  const origin = 'https://mobile.zarvo.example'
  expect(open.admit({ origin })).toMatchObject({ 'access-control-allow-origin': origin })
  expect(open.admit({})).toEqual({})
})
