/** The colours of the terminal emulator, taken from a theme. */
import type { ThemeSnapshot } from './theme.ts'

/**
 * Lower case, because the type below derives the bright names from these: 'black' becomes
 * 'brightBlack'.
 */
type AnsiColor = 'black' | 'red' | 'green' | 'yellow' | 'blue' | 'magenta' | 'cyan' | 'white'

/**
 * Being a Record, it requires a string for each name, so a colour added above fails to compile
 * until terminalTheme supplies both its plain and its bright form.
 */
export type TerminalPalette = Record<
  | 'background'
  | 'foreground'
  | 'cursor'
  | 'cursorAccent'
  | 'selectionBackground'
  | 'selectionInactiveBackground'
  | AnsiColor
  | `bright${Capitalize<AnsiColor>}`,
  string
>

export function terminalTheme({ tokens }: Pick<ThemeSnapshot, 'tokens'>): TerminalPalette {
  // Looks for the terminal's own token, then the interface token, then gives an empty string. For
  // 'cursor' that is --ed-terminal-cursor, then --ed-foreground. Only a missing token falls
  // through; one present with an empty value is returned as it is. The ANSI colours name no second
  // token.
  const terminal = (role: string, otherwise = '') =>
    tokens[`--ed-terminal-${role}`] ?? tokens[otherwise] ?? ''
  return {
    background: terminal('background', '--ed-card'),
    foreground: terminal('foreground', '--ed-foreground'),
    cursor: terminal('cursor', '--ed-foreground'),
    cursorAccent: terminal('cursor-accent', '--ed-card'),
    selectionBackground: terminal('selection-background', '--ed-code-selection'),
    selectionInactiveBackground: terminal(
      'selection-inactive-background',
      '--ed-code-selection-inactive',
    ),
    black: terminal('black'),
    red: terminal('red'),
    green: terminal('green'),
    yellow: terminal('yellow'),
    blue: terminal('blue'),
    magenta: terminal('magenta'),
    cyan: terminal('cyan'),
    white: terminal('white'),
    brightBlack: terminal('bright-black'),
    brightRed: terminal('bright-red'),
    brightGreen: terminal('bright-green'),
    brightYellow: terminal('bright-yellow'),
    brightBlue: terminal('bright-blue'),
    brightMagenta: terminal('bright-magenta'),
    brightCyan: terminal('bright-cyan'),
    brightWhite: terminal('bright-white'),
  }
}
