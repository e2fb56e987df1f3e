/*
 * Sets up on a real disk what a killed process leaves, and asks `wasWritten` what became of the
 * write. A row without a fourth value expects the file to stay as it was. The last test lets
 * `replaceFile` fail while it notes its plan.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { inFolder } from './place.ts'
import { replaceFile, wasWritten } from './write.ts'

const draft = '.zarvo-0123456789abcdef'

/** What lies on disk after a process was killed that put `new text` in the place of `old`. */
test.each([
  ['a draft that is still there', { disk: 'old', draft, isLeft: true }, false, 'old'],
  ['a draft that has taken its place', { disk: 'new text', draft }, true, 'new text'],
  ['a file that was changed again since', { disk: 'new text, changed', draft }, true, undefined],
  ['a draft that a power failure took', { disk: 'old', draft }, false, 'old'],
  ['half a file that was written over', { disk: 'new', old: 'old' }, true, 'new text'],
  [
    'half a file that was longer',
    { disk: 'new text was longer', old: 'old text was longer' },
    true,
    'new text',
  ],
  ['a file that someone else has written', { disk: 'another', old: 'old' }, false, 'another'],
])('a write that was cut off left %s', async (_, left, isWritten, after = left.disk) => {
  const folder = temporaryFolder()
  writeFileSync(join(folder, 'file'), left.disk)
  if ('isLeft' in left) writeFileSync(join(folder, draft), 'new text')
  // Rows with a draft take `old` as the earlier content, so `before` is its digest.
  const old = 'old' in left ? left.old : 'old'
  const write = {
    bytes: Buffer.from('new text'),
    old: Buffer.from(old),
    before: digestOf(old),
    ...('draft' in left && { draft }),
  }
  // In `new text was longer` the first 8 bytes are the new content and the rest equals the old
  // from byte 8, so the write is finished and the file cut to `new text`.
  expect(await inFolder(folder, '', (place) => wasWritten(place, 'file', write))).toBe(isWritten)
  expect(readFileSync(join(folder, 'file'), 'utf8')).toBe(after)
})

test('a write that cannot be planned on a full disk takes no more of it', async () => {
  const folder = temporaryFolder()
  const written = inFolder(folder, '', (place) =>
    replaceFile({
      place,
      name: 'file',
      bytes: Buffer.from('text'),
      lock: join(folder, 'lock'),
      note() {
        throw new Error('The disk is full.')
      },
    }),
  )
  await expect(written).rejects.toThrow('full')
  // The draft was written before `note` threw, and is removed on the way out; the lock's file
  // stays.
  expect(readdirSync(folder)).toEqual(['lock'])
})
