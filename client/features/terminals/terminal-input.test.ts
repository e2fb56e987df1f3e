/** What keys, fingers and programs' copies come to, without a terminal. */
import { expect, it, test, vi } from 'vitest'
import { copyKey, isPasteKey } from './session/copying.ts'
import { followClipboard } from './terminal-clipboard.ts'
import { opensKeyboard } from './terminal-keyboard.ts'
import { keySequence, withAlt, withControl } from './terminal-keys.ts'
import { terminalStatusText } from './terminal-status.ts'
import { selectionRange, TouchScroller, wordAt } from './terminal-touch.ts'

const app = { applicationCursor: true }
const ctrl = { ctrl: true }
const alt = { alt: true }
// The number before the final letter is 1, plus 2 for Alt and 4 for Ctrl: 3, 5 or 7 for both. A
// held modifier overrides the application form of an arrow. The word keys are arrows with Ctrl
// forced on, and enter, which is in no table, falls through to a carriage return.
test.each([
  ['up', {}, '\x1b[A'],
  ['up', app, '\x1bOA'],
  ['up', { ...app, ...ctrl }, '\x1b[1;5A'],
  ['end', { ...ctrl, ...alt }, '\x1b[1;7F'],
  ['pageDown', {}, '\x1b[6~'],
  ['delete', alt, '\x1b[3;3~'],
  ['wordLeft', app, '\x1b[1;5D'],
  ['wordLeft', alt, '\x1b[1;7D'],
  ['backspace', {}, '\x7f'],
  ['backspace', { ...ctrl, ...alt }, '\x1b\b'],
  ['escape', ctrl, '\x1b'],
  ['tab', alt, '\x1b\t'],
  ['enter', alt, '\x1b\r'],
])('%s with %o', (key, options, sequence) => {
  expect(keySequence(key, options)).toBe(sequence)
})

test('held Ctrl and Alt change one character', () => {
  // A letter keeps the low five bits of its capital: C is 67 and gives 3, Z is 90 and gives 26. A
  // character with no control form and a longer text come back unchanged.
  expect(['c', 'Z', ' ', '?', 'é', 'ab'].map(withControl)).toEqual([
    '\x03',
    '\x1a',
    '\0',
    '\x7f',
    'é',
    'ab',
  ])
  expect([withAlt(withControl('x')), withAlt('ab')]).toEqual(['\x1b\x18', 'ab'])
})

test('Windows copies and pastes with keys that elsewhere belong to the program', () => {
  const press = (key: string, held = {}) => new KeyboardEvent('keydown', { key, ...held })
  const held = { ctrlKey: true }
  const both = { ctrlKey: true, shiftKey: true }
  const isWindows = [true, false]
  // Each pair holds the answer with the Windows flag on, then off; undefined means that the key is
  // no copy key there.
  const copies = (event: KeyboardEvent) => isWindows.map((on) => copyKey(event, on))
  expect(copies(press('c', held))).toEqual(['copy-and-clear', undefined])
  expect(copies(press('C', both))).toEqual(['copy', 'copy'])
  expect(copies(press('c', { metaKey: true }))).toEqual(['copy', 'copy'])
  expect(isWindows.map((on) => isPasteKey(press('v', held), on))).toEqual([true, false])
})

test('a tap means typing where the program takes text', () => {
  const state = { mouse: true, cursorHidden: false, cursorRow: 10 }
  const opens = (row: number, changes = {}) => opensKeyboard(row, { ...state, ...changes })
  // The cursor is in row 10 and one row beside it still counts, so 11 opens and 12 does not. A
  // hidden cursor rules out even its own row, and without mouse tracking the row does not matter.
  expect([
    opens(11),
    opens(12),
    opens(10, { cursorHidden: true }),
    opens(0, { mouse: false }),
  ]).toEqual([true, false, false, true])
})

test('a drag scrolls whole lines, keeps the rest, and glides until it is slow', () => {
  const scroller = new TouchScroller(() => 10)
  // At 10 px a row, 25 px make two lines and leave 5, which the next 5 px fill up to a third.
  expect([scroller.move(25, 16), scroller.move(5, 16)]).toEqual([2, 1])
  let frames = 0
  // Ends only when glide returns undefined; a glide that never slowed down would hang the test
  // here.
  while (scroller.glide(16) !== undefined) frames += 1
  expect(frames).toBeGreaterThan(10)
  scroller.reset()
  expect(scroller.glide(16)).toBeUndefined()
})

test('a long press selects a word, wide characters and all', () => {
  const cells = [...'ab  '].map((text) => ({ getWidth: () => 1, getChars: () => text }))
  // A wide character takes two cells, the second with width 0 and no text. Pressing either half
  // must select both, as column 5 does with 4 to 5.
  const wide = { getWidth: () => 2, getChars: () => '語' }
  const half = { getWidth: () => 0, getChars: () => '' }
  const line = [...cells, wide, half]
  const word = (column: number) => wordAt({ getCell: (at) => line[at] }, column, line.length)
  expect([word(1), word(2), word(5)]).toEqual([
    [0, 1],
    [2, 2],
    [4, 5],
  ])
  // Places before the word move the start, places after it move the end, and one inside leaves the
  // whole word selected.
  expect([selectionRange([4, 6], 2), selectionRange([4, 6], 5), selectionRange([4, 6], 9)]).toEqual(
    [
      [2, 6],
      [4, 6],
      [4, 9],
    ],
  )
})

it('copies what programs copy, and answers nobody who asks', () => {
  let handle: (request: string) => boolean | Promise<boolean> = () => false
  const copy = vi.fn()
  const registerOscHandler = (_: number, handler: typeof handle) => {
    handle = handler
    return { dispose: () => undefined }
  }
  followClipboard({ parser: { registerOscHandler } } as never, copy)
  // Encoded as UTF-8 bytes first: btoa alone would make á a single byte, which the strict decoder
  // refuses.
  const olá = btoa(String.fromCharCode(...new TextEncoder().encode('olá')))
  // Only the first two copy. The rest are a question, no data, an unknown target letter, invalid
  // base64 and a byte that is not UTF-8; they too return true, so no other handler takes them up.
  const requests = [`c;${olá}`, `;${olá}`, 'c;?', 'c;', `x;${olá}`, 'c;%%%', `c;${btoa('\xff')}`]
  expect(requests.map((request) => handle(request))).toEqual(requests.map(() => true))
  expect(copy.mock.calls).toEqual([['olá'], ['olá']])
})

// A code that is not a number leaves the text as it is, and so does a name that plain objects
// inherit, such as constructor.
test.each([
  ['Exited (1, signal SIGTERM)', 'Encerrado (1, sinal SIGTERM)'],
  ['Exited (-1)', 'Encerrado (-1)'],
  ['Exited (x)', 'Exited (x)'],
  ['Unavailable', 'Indisponível'],
  ['constructor', 'constructor'],
  ['bash', 'bash'],
])('%s reads %s', (status, text) => {
  expect(terminalStatusText('pt-BR', status)).toBe(text)
})
