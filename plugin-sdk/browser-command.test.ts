import { expect, test } from 'vitest'
import { browserCommand, browserUrl } from './browser-command.ts'

const bounds = { x: 1, y: 2, width: 3, height: 4 }

test.each([
  [
    { type: 'layout', id: null, bounds: null, more: 1 },
    { type: 'layout', id: null, bounds: null },
  ],
  [
    { type: 'layout', id: 'a', bounds: { ...bounds, z: 5 } },
    { type: 'layout', id: 'a', bounds },
  ],
  [{ type: 'layout', id: 'a', bounds: { ...bounds, x: -1 } }, 'Invalid browser bounds.'],
  [{ type: 'layout', id: 'a', bounds: { ...bounds, x: Number.NaN } }, 'Invalid browser bounds.'],
  [
    { type: 'open', id: 'a', url: 'https://zarvo.example', pageEvents: 'yes' },
    { type: 'open', id: 'a', url: 'https://zarvo.example/' },
  ],
  [
    { type: 'back', id: 'a', url: 'x' },
    { type: 'back', id: 'a' },
  ],
  [{ type: 'back', id: 'a b' }, 'Invalid browser tab.'],
  [{ type: 'print', id: 'a' }, 'Unsupported browser command.'],
  [[], 'Invalid browser command.'],
])('reads the command %j', (value, outcome) => {
  if (typeof outcome === 'string') expect(() => browserCommand(value)).toThrow(outcome)
  else expect(browserCommand(value)).toEqual(outcome)
})

test.each([
  ['https://zarvo.example/a b', 'Enter an HTTP or HTTPS URL.'],
  ['zarvo.example', 'Enter an HTTP or HTTPS URL.'],
  [`https://zarvo.example/${'a'.repeat(8192)}`, 'Enter an HTTP or HTTPS URL.'],
  ['file:///etc/passwd', 'Enter an HTTP or HTTPS URL without embedded credentials.'],
  ['https://me:key@zarvo.example', 'Enter an HTTP or HTTPS URL without embedded credentials.'],
])('no tab opens %.40s', (address, sentence) => {
  expect(() => browserUrl(address)).toThrow(sentence)
})
