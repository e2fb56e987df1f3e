/*
 * Checks how names and browser types become media types, how contents become base64, and where the
 * size limit falls. The limit is tried from both sides, for typed text and for a chosen file.
 */
import { parseContentOperation } from '@zarvo/contracts/daemon'
import { expect, test, vi } from 'vitest'
import { contentTextMediaType, contentTextUpload, contentUpload } from './index.ts'

const MOST = 16_777_216

// A name without a point is its own extension: 'yml' is found in the table, 'makefile' is not and
// falls back to plain text.
test.each([
  ['Plan.MD', 'text/markdown'],
  ['table.csv', 'text/csv'],
  ['Makefile', 'text/plain'],
  ['yml', 'application/yaml'],
])('a new text file %s is %s', (name, mediaType) => {
  expect(contentTextMediaType(name)).toBe(mediaType)
})

test.each([
  [['text/plain;charset=UTF-8', 'a.txt'], 'text/plain'],
  [['Image/PNG', 'a'], 'image/png'],
  [['', 'Report.PDF'], 'application/pdf'],
  [['', 'table.csv'], 'text/csv'],
  [['', 'a.bin'], 'application/octet-stream'],
])('a chosen file %j is uploaded as %s', async ([type, name], mediaType) => {
  // The é takes two bytes in UTF-8, so these four letters are five bytes.
  const uploaded = await contentUpload(new File(['Péas'], name!, { type }), 'en-US')
  expect(uploaded).toEqual({ mediaType, base64: 'UMOpYXM=' })
  const id = crypto.randomUUID()
  const command = { type: 'replace-file', id, upload: uploaded }
  parseContentOperation({ operationId: id, storeId: id, revisions: {}, commands: [command] })
})

test('texts and files are taken up to 16 MiB', async () => {
  // Two bytes for each é make exactly 16,777,216, which still passes; one more letter is refused.
  const most = 'é'.repeat(MOST / 2)
  const { base64 } = contentTextUpload(most, 'text/plain', 'en-US')
  expect(Buffer.from(base64, 'base64').equals(Buffer.from(most))).toBe(true)
  expect(() => contentTextUpload(`${most}a`, 'text/plain', 'pt-BR')).toThrow(
    'Escolha um arquivo de até 16 MiB.',
  )
  // The size alone must decide, before any reading starts.
  const read = vi.spyOn(FileReader.prototype, 'readAsDataURL')
  const file = new File([new Uint8Array(MOST + 1)], 'a.bin')
  await expect(contentUpload(file, 'en-US')).rejects.toThrow('Choose a file up to 16 MiB.')
  expect(read).not.toHaveBeenCalled()
})
