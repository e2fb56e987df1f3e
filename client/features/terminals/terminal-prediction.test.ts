/*
 * Checks when typed characters are drawn ahead of the program's output and when nothing may show.
 * Before each test a fake terminal is built over the shared lines, with the cursor at the end of
 * the last one. Tests call input for a key and print for the program's answer, which changes the
 * lines and then fires the captured parse listener. What is drawn is read back as the element's
 * text.
 */
import type { Terminal } from '@xterm/xterm'
import { beforeEach, expect, test } from 'vitest'
import { typingPrediction, type TypingPrediction } from './terminal-prediction.ts'

let lines: string[]
let parsed: () => void
let prediction: TypingPrediction
let element: HTMLElement
let open: () => TypingPrediction

/** A terminal of which only the text and the cursor matter. */
beforeEach(() => {
  lines = ['$ ']
  element = document.createElement('div')
  element.innerHTML = '<div class="xterm-screen"></div>'
  // Nothing is drawn in a layer outside the document, so the element has to be attached.
  document.body.append(element)
  const active = {
    baseY: 0,
    viewportY: 0,
    get cursorY() {
      return lines.length - 1
    },
    get cursorX() {
      return lines.at(-1)!.length
    },
    getLine: (y: number) => ({
      getCell: (x: number) => ({ getChars: () => lines[y]?.[x] ?? '' }),
      translateToString: (_: boolean, from: number, to: number) => lines[y]?.slice(from, to) ?? '',
    }),
  }
  const nothing = { dispose: () => undefined }
  const terminal = {
    element,
    buffer: { active },
    cols: 80,
    rows: 24,
    options: {},
    onScroll: () => nothing,
    onWriteParsed: (listener: () => void) => {
      parsed = listener
      return nothing
    },
  }
  const cursor = { hidden: false, reset: () => undefined, dispose: () => undefined }
  open = () => typingPrediction(terminal as unknown as Terminal, cursor)
  prediction = open()
  prediction.measured(200)
  // Reads the variable at the end, so a prediction that a test opened anew is the one disposed.
  return () => prediction.dispose()
})

const shown = () => element.textContent
function print(text: string, onNewLine = false) {
  if (onNewLine) lines.push(text)
  else lines.push(lines.pop()! + text)
  parsed()
}

test('letters show once the program has shown the first one, and on each line anew', () => {
  // Nothing shows until l stands in column 2, where it was typed. The carriage return forgets that
  // proof, so p has to wait again.
  prediction.input('l')
  prediction.input('s')
  expect(shown()).toBe('')
  print('l')
  expect(shown()).toBe('s')
  print('s')
  prediction.input('\r')
  print('$ ', true)
  prediction.input('p')
  expect(shown()).toBe('')
})

test('letters stand in their places also when those before them are still on their way', () => {
  prediction.dispose()
  prediction = open()
  prediction.input('e')
  prediction.input('c')
  prediction.measured(200)
  // The cursor still stands in column 2, but two letters are under way, so h belongs in column 4.
  prediction.input('h')
  print('e')
  expect(shown()).toBe('h')
  print('c')
  print('h')
  prediction.input('o')
  expect(shown()).toBe('o')
})

// The first two prompts match the secret pattern. The empty one does not; there the letters stay
// hidden because the program never prints the first.
test.each(['Password: ', 'Senha do ada: ', ''])(
  'nothing of what is typed at "%s" shows',
  (prompt) => {
    prediction.input('s')
    print('s')
    prediction.input('\r')
    print(prompt, true)
    for (const letter of 'secret9') {
      prediction.input(letter)
      parsed()
      expect(shown()).toBe('')
    }
  },
)

// This line has already proved that it echoes, so only the prompt before the cursor keeps the s
// from showing.
test('a prompt on a line where letters have shown hides what follows it', () => {
  prediction.input('y')
  print('y')
  print(' Password: ')
  prediction.input('s')
  expect(shown()).toBe('')
})
