/*
 * Checks that the text a Screen writes down brings a fresh emulator to the same state as the raw
 * output did, and that programs get answers to their questions, but not to those that would hand
 * back chosen text. Each case sends one output along two paths, through Screen and its picture and
 * straight into an emulator, then compares cells, cursor and modes. Further output goes into both,
 * because some state shows only in what comes next.
 */
import { Unicode11Addon } from '@xterm/addon-unicode11'
import { Terminal as Emulator } from '@xterm/headless'
import { expect, test } from 'vitest'
import { Screen } from './screen.ts'

const size = { cols: 40, rows: 10 }
/**
 * Sixteen different blues, so a wrong palette index shows: entry 1 is #00001f, which is answered
 * as rgb:0000/0000/1f1f.
 */
const ansi = Array.from({ length: 16 }, (_, index) => `#0000${index.toString(16)}f`)
const colors = { foreground: '#ffffff', background: '#102030', cursor: '#00ff00', ansi }

function screenWith(text: string) {
  const replies: string[] = []
  const screen = new Screen(size, colors, (reply) => replies.push(reply))
  const write = (output: string) => screen.write(Buffer.from(output))
  write(text)
  return { screen, write, replies }
}

function viewOf(text: string): Promise<Emulator> {
  const emulator = new Emulator({ ...size, allowProposedApi: true })
  emulator.loadAddon(new Unicode11Addon())
  // Must match the version that Screen sets, or a character such as 🦊 could take a different
  // number of columns.
  emulator.unicode.activeVersion = '11'
  return new Promise((resolve) => emulator.write(text, () => resolve(emulator)))
}

interface Inner {
  _core: Record<'coreService' | 'coreMouseService', Record<string, unknown>>
}

/** All that can be seen of an emulator, and what it does with what comes next. */
async function lookOf(emulator: Emulator, next: string) {
  const cells = () => {
    const { active } = emulator.buffer
    return Array.from({ length: active.length }, (_, row) => {
      const line = active.getLine(row)
      return Array.from({ length: emulator.cols }, (_, column) => {
        const cell = line?.getCell(column)
        const looks = [cell?.getFgColor(), cell?.getBgColor(), cell?.isBold(), cell?.isInverse()]
        return `${cell?.getChars() || ' '}${looks.join()}`
      })
    })
  }
  const { coreService, coreMouseService } = (emulator as unknown as Inner)._core
  const before = cells()
  await new Promise<void>((resolve) => emulator.write(next, resolve))
  return {
    before,
    after: cells(),
    place: [emulator.buffer.active.cursorX, emulator.buffer.active.cursorY],
    type: emulator.buffer.active.type,
    modes: emulator.modes,
    isCursorHidden: coreService.isCursorHidden,
    cursor: coreService.decPrivateModes,
    mouse: coreMouseService.activeEncoding,
  }
}

/**
 * On 10 rows these leave 21 lines above the screen, so a picture with history has some to restore.
 */
const manyLines = Array.from({ length: 30 }, (_, line) => `line ${line}\r\n`).join('')

test.each([
  [
    'a full-screen program with the mouse',
    '\x1b[?1049h\x1b[?25l\x1b[?1002h\x1b[?1006hmenu\x1b[5;5H',
  ],
  ['a coloured selection on either screen', `${manyLines}\x1b[7;31mred\x1b[?1049h\x1b[2;2Hplain`],
  [
    'coloured rows without a letter',
    'dialog\x1b[44m\x1b[4;3H\x1b[J\x1b[6;9H\x1b[0m\x1b[K\x1b[2;2H',
  ],
  ['a scroll region', `${manyLines}\x1b[3;7r\x1b[7;4H`],
  ['a scroll region from which places count', `${manyLines}\x1b[3;7r\x1b[?6h\x1b[2;4H`],
  ['a row that is full', `\x1b[5;1H${'x'.repeat(40)}`],
  ['a cursor among blanks', 'text\x1b[1m \x1b[0m\x1b[K\x1b[3;2H \x1b[3;4H'],
  ['a bar as its cursor', 'typed\x1b[5 q'],
  ['lines of a frame', '\x1b(0lqqk'],
  ['wide and joined characters', '界🦊e\u0301 \x1b[1mend'],
  ['pasting in brackets, and arrow keys for an application', '\x1b[?2004h\x1b[?1h$ '],
])('a view that comes later shows %s', async (_what, text) => {
  const { screen } = screenWith(text)
  const picture = await screen.picture(true)
  // Under the line-drawing charset q comes out as a piece of a frame; the line feeds then scroll,
  // which tells a scroll region from a whole screen.
  const next = 'qx\r\n\n\n\n\n\n\n\nnext'
  expect(await lookOf(await viewOf(picture.text), next)).toEqual(
    await lookOf(await viewOf(text), next),
  )
})

test('a program learns of its terminal, and never gets a text that others chose', async () => {
  const { screen, write, replies } = screenWith('\x1b]2;rm -rf ~\x07')
  write('\x1b[c\x1b[6n\x1b[18t\x1b]11;?\x07\x1b]4;1;?;2;?\x07')
  // A picture waits its turn behind the queued output, so the answers are in once it resolves.
  await screen.picture(false)
  expect(replies).toEqual([
    '\x1b[?1;2c',
    '\x1b[1;1R',
    '\x1b[8;10;40t',
    '\x1b]11;rgb:1010/2020/3030\x1b\\',
    '\x1b]4;1;rgb:0000/0000/1f1f\x1b\\',
    '\x1b]4;2;rgb:0000/0000/2f2f\x1b\\',
  ])
  // Emptied in place, since the callback keeps pushing into this same array.
  replies.length = 0
  write('\x1b[21t\x1b[20t\x1b]52;c;?\x07')
  expect(await screen.picture(false)).toMatchObject({ title: 'rm -rf ~' })
  expect(replies).toEqual([])
})
