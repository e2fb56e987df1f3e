/** Programs ask for the colours of their terminal, to choose their own by them. */

import type { IParser } from '@xterm/headless'
import type { TerminalColors } from '@zarvo/contracts/daemon/terminals'

/** The commands that ask for one colour; each further question mark asks for the next. */
const SINGLE = { 10: 'foreground', 11: 'background', 12: 'cursor' } as const
const PALETTE = 4
/** All colours at once are shorter; anything longer is not about colours. */
const LONGEST = 16_384

export function answerColors(
  parser: IParser,
  colors: TerminalColors,
  reply: (text: string) => void,
): void {
  /** Answers a question, or leaves a colour that the program sets to the emulator. */
  function answer(asked: string, name: string | number, color: string | undefined): boolean {
    if (asked !== '?') return false
    const value = color && longForm(color)
    if (value) reply(`\x1b]${name};${value}\x1b\\`)
    return true
  }
  for (const command of [10, 11, 12] as const) {
    parser.registerOscHandler(command, (data) => {
      if (data.length > LONGEST) return true
      const results = data.split(';').map((asked, index) => {
        const name = (command + index) as keyof typeof SINGLE
        return answer(asked, name, colors[SINGLE[name]])
      })
      return results.every(Boolean)
    })
  }
  parser.registerOscHandler(PALETTE, (data) => {
    if (data.length > LONGEST) return true
    const results = [...data.matchAll(/(\d+);([^;]*)/g)].map(([, index = '', asked = '']) =>
      answer(asked, `${PALETTE};${index}`, colors.ansi[Number(index)]),
    )
    return results.every(Boolean)
  })
}

/** A colour as terminals tell it, with 16 bits for each part. */
function longForm(color: string): string | undefined {
  const parts = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i.exec(color)?.slice(1)
  return parts && `rgb:${parts.map((part) => part + part).join('/')}`
}

/** Those of a terminal that no window has opened. */
export const usualColors: TerminalColors = {
  foreground: '#d4d4d4',
  background: '#1e1e1e',
  cursor: '#d4d4d4',
  ansi: (
    '#000000 #cd3131 #0dbc79 #e5e510 #2472c8 #bc3fbc #11a8cd #e5e5e5 ' +
    '#666666 #f14c4c #23d18b #f5f543 #3b8eea #d670d6 #29b8db #ffffff'
  ).split(' '),
}
