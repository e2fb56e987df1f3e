import { foldText } from '@zarvo/basics/fold'

/**
 * The words of a text as searches compare them: without accents, in lower case, parted by anything
 * that is neither a letter nor a digit.
 */
export function searchWords(text: string): string[] {
  return foldText(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word !== '')
}
