/*
 * Runs contentFilePreview on three tiny files: a name that outranks its media type, text that
 * keeps its byte order mark, and bytes that are not UTF-8.
 */
import { expect, test } from 'vitest'
import { contentFilePreview } from './index.ts'

test.each([
  ['photo.PNG', 'text/plain', [0], { kind: 'image', mediaType: 'image/png' }],
  ['plan', 'application/x-plan', [0xef, 0xbb, 0xbf, 0x61], { kind: 'text', code: '\ufeffa' }],
  ['plan.txt', 'text/plain', [0xff, 0xfe, 0x61, 0], { kind: 'binary', mediaType: 'text/plain' }],
])('%s shows as what it is', (name, mediaType, bytes, preview) => {
  expect(contentFilePreview(name, mediaType, new Uint8Array(bytes))).toEqual(preview)
})
