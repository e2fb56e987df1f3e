/** Letters that are one sign in Unicode, not a plain letter with an accent. */
const PLAIN: Record<string, string> = {
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  ø: 'o',
  đ: 'd',
  ð: 'd',
  ł: 'l',
  ı: 'i',
}
const SINGLE_SIGNS = new RegExp(`[${Object.keys(PLAIN).join('')}]`, 'g')

/**
 * A text without case and accents, to compare it as a search does. Stores keep folded texts: whoever
 * changes this adds a migration that folds them again.
 */
export function foldText(text: string): string {
  return text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(SINGLE_SIGNS, (letter) => PLAIN[letter] ?? letter)
}
