/*
 * Plays typing and the program's echo against a predictor on a line of ten columns, with times
 * given as plain numbers instead of a clock. Before each test the cursor stands at column 2 and a
 * round trip of 200 ms is reported, without which nothing would be guessed. Tests type, let echo
 * fill the shared line and run the check, then read the guesses that are left.
 */
import { beforeEach, expect, it, test } from 'vitest'
import { type PredictionScreen, TypingPredictor } from './typing-predictor.ts'

let line: string[]
let screen: PredictionScreen
let predictor: TypingPredictor
beforeEach(() => {
  line = []
  screen = { cols: 10, cursorX: 2, cursorY: 5, unavailable: false, char: (x) => line[x] ?? '' }
  predictor = new TypingPredictor()
  predictor.measured(200)
})
const shown = () => predictor.predictions.map(({ char, x }) => char + x).join(' ')

/** The program shows a text where the cursor was. */
function echo(text: string, now = 0) {
  for (const char of text) line[screen.cursorX++] = char
  predictor.check(screen, now)
}

it('shows what is typed until the program does', () => {
  predictor.typed('abc', screen, 0)
  expect(shown()).toBe('a2 b3 c4')
  echo('a')
  // The backspace takes back c, the newest guess, so d gets column 4.
  predictor.typed('\x7fd', screen, 0)
  expect(shown()).toBe('b3 d4')
  echo('bd')
  expect([shown(), predictor.deadline]).toEqual(['', undefined])
})

test.each(['\r', '\x1b[A', '\t', '語', '\u0301'])('%j ends what can be foreseen', (input) => {
  // The c is dropped too, because typing stops at the input before it.
  predictor.typed(`ab${input}c`, screen, 0)
  expect(shown()).toBe('')
  predictor.typed('d', screen, 0)
  expect(shown()).toBe('d2')
})

test('a wrong guess, or one that is never answered, is followed by a pause', () => {
  predictor.typed('a', screen, 0)
  echo('x')
  predictor.typed('b', screen, 1999)
  expect(shown()).toBe('')
  predictor.typed('b', screen, 2000)
  // The wrong echo at 0 pauses guessing until 2000. Patience is the larger of 1000 and 3 × 200, so
  // the deadline is 2000 + 1000 + 1.
  expect([shown(), predictor.deadline]).toEqual(['b3', 3001])
  predictor.check(screen, 3000)
  expect(shown()).toBe('b3')
  predictor.check(screen, 3001)
  expect(shown()).toBe('')
})

test('nothing shows on a fast line, at its end, or where nobody knows the place', () => {
  predictor.typed('12345678901', screen, 0)
  // Columns 2 to 9 hold eight characters; the last three find no room.
  expect(shown()).toBe('12 23 34 45 56 67 78 89')
  predictor.clear()
  predictor.typed('a', { ...screen, unavailable: true }, 0)
  const fast = new TypingPredictor()
  fast.typed('a', screen, 0)
  fast.measured(39)
  fast.typed('a', screen, 0)
  expect([predictor.predictions, fast.predictions]).toEqual([[], []])
})
