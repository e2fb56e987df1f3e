/*
 * Tries how a file is read by its name, its reported type and its bytes, with cases where name and
 * type disagree.
 */
import { expect, it } from 'vitest'
import { codeLanguage, contentFileMedia, decodeContentText } from './code-intelligence.ts'

it.each([
  ['SRC\\App.TSX', 'tsx'],
  ['tsconfig.base.json', 'jsonc'],
  ['my-tsconfig.json', 'json'],
  ['Makefile', 'text'],
  ['folder.ts/yaml', 'yaml'],
  ['a.constructor', 'text'],
])('reads the language of %s', (file, language) => expect(codeLanguage(file)).toBe(language))

// For `photo` the kind is found in the lower-cased type, yet the type comes back as given; only
// that of a PDF is normalized.
it.each([
  ['a.ts', 'video/mp2t', undefined],
  ['photo.PNG', 'text/plain', { kind: 'image', mediaType: 'image/png' }],
  ['photo', 'IMAGE/JPEG; q=1', { kind: 'image', mediaType: 'IMAGE/JPEG; q=1' }],
  ['paper', 'Application/PDF; v=1', { kind: 'pdf', mediaType: 'application/pdf' }],
  ['a.toml', 'application/octet-stream', undefined],
])('finds the medium of %s as %s', (name, type, medium) => {
  expect(contentFileMedia(name, type)).toEqual(medium)
})

it('decodes clean UTF-8 alone', () => {
  // A byte order mark, `a` and a form feed, which counts as text though the control characters
  // refused below do not.
  const marked = new Uint8Array([0xef, 0xbb, 0xbf, 0x61, 0x0c])
  expect(decodeContentText(marked)).toBe('a\f')
  expect(decodeContentText(marked, true)).toBe('\ufeffa\f')
  for (const bytes of [[0x61, 0], [0xe9, 0x61], [0x1b]]) {
    expect(decodeContentText(new Uint8Array(bytes))).toBeUndefined()
  }
})
