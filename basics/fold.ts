/**
 * Letters that are one sign in Unicode, not a plain letter with an accent, and the quotes and dashes
 * that programs write in place of those on the keyboard.
 */
const PLAIN: Record<string, string> = {
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  đ: 'd',
  ð: 'd',
  ł: 'l',
  ı: 'i',
  '‘': "'",
  '’': "'",
  ʼ: "'",
  '“': '"',
  '”': '"',
  '„': '"',
  '‐': '-',
  '–': '-',
  '—': '-',
  '−': '-',
}
const SINGLE_SIGNS = new RegExp(`[${Object.keys(PLAIN).join('')}]`, 'g')

/**
 * A text without case, accents and the widths of letters, to compare it as a search does. Stores keep folded texts: whoever
 * changes this adds a migration that folds them again.
 */
export function foldText(text: string): string {
  return text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(SINGLE_SIGNS, (letter) => PLAIN[letter] ?? letter)
}

/** Where in a text a place of its folded form lies. */
export function placeUnfolded(text: string, folded: number): number {
  let [low, high] = [0, text.length]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (foldText(text.slice(0, middle)).length <= folded) low = middle
    else high = middle - 1
  }
  return low
}
