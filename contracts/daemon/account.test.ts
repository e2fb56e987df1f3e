/*
 * Runs the account command parser over tables of commands, one list it must accept and one it must
 * refuse, where a refusal is an exception and not an empty result.
 */
import { expect, test } from 'vitest'
import { parseAccountCommand } from './account.ts'

/**
 * Valid as it stands, since `body` is optional, so a refused case built from it fails only for the
 * field it changes or adds.
 */
const request = { method: 'GET', path: '/api/accounts' }

test.each([
  { type: 'status' },
  { type: 'sign-up', email: 'a@b', password: 'x', locale: 'pt-BR', challenge: 'token' },
  { type: 'reset-password', email: 'a@b', locale: 'en-US' },
  { type: 'sign-out', discardUnsent: true },
  { type: 'sync', sync: { type: 'status', devices: false } },
  { type: 'cloud', request: { ...request, body: '{}' } },
])('passes $type', (command) => {
  // `toBe` compares identity: the parser hands back the very object it checked, not a copy.
  expect(parseAccountCommand(command)).toBe(command)
})

// `constructor` is a name every plain object inherits, so it is refused only because the parser
// looks up types with `Object.hasOwn`. The empty `email` and `locale` are valid, which leaves the
// space in `a b` as the sole reason for that refusal.
test.each([
  ['no record', 'status'],
  ['an unknown type', { type: 'constructor' }],
  ['a field of another type', { type: 'status', email: 'a@b' }],
  ['a missing field', { type: 'sign-in', email: 'a@b' }],
  ['a field that is no text', { type: 'sign-in', email: ['a@b'], password: 'x' }],
  [
    'a token that no header can hold',
    { type: 'reset-password', email: '', locale: '', challenge: 'a b' },
  ],
  [
    'a method that the cloud does not take',
    { type: 'cloud', request: { ...request, method: 'PATCH' } },
  ],
  ['a header of a cloud request', { type: 'cloud', request: { ...request, headers: {} } }],
])('refuses %s', (_, command) => {
  expect(() => parseAccountCommand(command)).toThrow('Invalid account command.')
})
