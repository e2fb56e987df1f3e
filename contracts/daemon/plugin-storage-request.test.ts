/*
 * Checks that the parser of plugin storage requests hands back well-formed requests with equal
 * content and throws on the rest. The valid `set` request serves both tests, which spread it and
 * change one field.
 */
import { expect, test } from 'vitest'
import { parsePluginStorageRequest } from './plugin-storage-request.ts'

const set = { method: 'set', owner: '@zarvo/appearance', key: 'theme', value: null }

test('requests come back with their own fields', () => {
  const accepted = [
    { method: 'list' },
    { method: 'put', record: { bundle: { manifest: {} }, enabled: false } },
    { method: 'remove', id: 'acme.notes' },
    { method: 'get', owner: 'acme.notes', key: 'a.B_c-1' },
    set,
    { ...set, unbounded: true },
  ]
  for (const request of accepted) expect(parsePluginStorageRequest(request)).toEqual(request)
})

// `constructor` fits the key pattern and is refused by name, 81 characters are one over the limit,
// and `unbounded` may be true or absent but not false.
test.each([
  [{ method: 'list', more: 1 }, 'Invalid plugin storage request.'],
  [
    { method: 'put', record: { bundle: {}, enabled: true, id: 'x' } },
    'Invalid installed plugin record.',
  ],
  [{ method: 'remove', id: 'acme' }, 'Invalid plugin storage request.'],
  [{ ...set, unbounded: false }, 'Invalid plugin storage request.'],
  [{ ...set, owner: '@zarvo/other' }, 'Invalid plugin storage request.'],
  [{ ...set, key: 'constructor' }, 'Invalid plugin storage request.'],
  [{ ...set, key: 'x'.repeat(81) }, 'Invalid plugin storage request.'],
  [{ method: 'set', owner: 'acme.notes', key: 'a' }, 'Invalid plugin storage request.'],
])('%j is refused', (request, sentence) => {
  // Given a string, `toThrow` looks for it within the message.
  expect(() => parsePluginStorageRequest(request)).toThrow(sentence)
})
