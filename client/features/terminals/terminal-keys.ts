/** What the keys of an on-screen keypad send to a program, and what held Ctrl and Alt make of a letter. */

const ESC = '\x1b'
const ARROWS: Partial<Record<string, string>> = {
  up: 'A',
  down: 'B',
  right: 'C',
  left: 'D',
  home: 'H',
  end: 'F',
}
const TILDES: Partial<Record<string, number>> = { delete: 3, pageUp: 5, pageDown: 6 }
const PLAIN: Partial<Record<string, string>> = { backspace: '\x7f', escape: ESC, tab: '\t' }
/** Shells and programs take an arrow with Ctrl for a step over a word. */
const WORDS: Partial<Record<string, string>> = { wordLeft: 'left', wordRight: 'right' }

export interface KeyOptions {
  /** The program asked for the other form of the cursor keys. */
  applicationCursor?: boolean
  ctrl?: boolean
  alt?: boolean
}

export function keySequence(
  key: string,
  { applicationCursor = false, ctrl = false, alt = false }: KeyOptions = {},
): string {
  const word = WORDS[key]
  if (word) return keySequence(word, { alt, ctrl: true })

  const modifier = 1 + (alt ? 2 : 0) + (ctrl ? 4 : 0)
  const arrow = ARROWS[key]
  if (arrow) {
    if (modifier > 1) return `${ESC}[1;${modifier}${arrow}`
    return ESC + (applicationCursor ? 'O' : '[') + arrow
  }
  const tilde = TILDES[key]
  if (tilde) return `${ESC}[${tilde}${modifier > 1 ? `;${modifier}` : ''}~`

  const plain = key === 'backspace' && ctrl ? '\b' : (PLAIN[key] ?? '\r')
  return alt ? ESC + plain : plain
}

const isOneCharacter = (data: string) => [...data].length === 1

const CONTROLS: Partial<Record<string, string>> = {
  '@': '\0',
  ' ': '\0',
  '[': ESC,
  '\\': '\x1c',
  ']': '\x1d',
  '^': '\x1e',
  _: '\x1f',
  '?': '\x7f',
}

export function withControl(data: string): string {
  if (!isOneCharacter(data)) return data
  if (/^[A-Za-z]$/.test(data)) return String.fromCharCode(data.toUpperCase().charCodeAt(0) & 31)
  return CONTROLS[data] ?? data
}

export function withAlt(data: string): string {
  return isOneCharacter(data) ? ESC + data : data
}
