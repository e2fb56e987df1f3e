/*
 * Tests the folder check, the test for staged answers and the size limits that file channels
 * share.
 */
import { expect, it } from 'vitest'
import { FILE_CHANNEL_LIMITS, isStagedAnswer, remoteFileFolder } from './file-channel.ts'

// The last folder has 4096 UTF-16 units with its slash, exactly `pathUnits`.
it.each(['~', '~/work', '/', 'c:/work', 'C:\\work', '\\\\server\\share', `/${'a'.repeat(4095)}`])(
  'takes the folder %s',
  (folder) => expect(remoteFileFolder(folder)).toBe(folder),
)

// The first four fail on type, emptiness, length or a NUL before the pattern is tried. The others
// reach it: `~maria` is neither `~` nor `~/`, and `C:` lacks its slash.
it.each([
  ['', 'Choose a folder on the server.'],
  [`/${'a'.repeat(4096)}`, 'Choose a folder on the server.'],
  ['/a\0b', 'Choose a folder on the server.'],
  [undefined, 'Choose a folder on the server.'],
  ['~maria', 'Choose a folder on the server by its full path.'],
  ['projects/x', 'Choose a folder on the server by its full path.'],
  ['C:', 'Choose a folder on the server by its full path.'],
])('refuses the folder %j', (folder, message) => {
  expect(() => remoteFileFolder(folder)).toThrow(
    expect.objectContaining({ message, code: 'invalid' }),
  )
})

it('tells an answer kept in parts from the answer itself', () => {
  expect([{ transfer: 'id' }, { transfer: 1 }, { entries: [] }, null].map(isStagedAnswer)).toEqual([
    true,
    false,
    false,
    false,
  ])
})

it('fits the longest part into a frame in every script', () => {
  // This character costs three UTF-8 bytes for one UTF-16 unit, the highest ratio there is, since
  // a surrogate pair spends four bytes on two units. So 60,000 units make 180,000 bytes, under the
  // 196,608 of `inlineBytes`.
  const bytes = new TextEncoder().encode('あ'.repeat(FILE_CHANNEL_LIMITS.partUnits)).length
  expect(bytes).toBeLessThan(FILE_CHANNEL_LIMITS.inlineBytes)
})
