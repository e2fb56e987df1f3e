import { foldText } from '@zarvo/basics/fold'

/**
 * A test for texts that hold every word of a search, whatever their case and accents; nothing when
 * there is no word to look for.
 */
export function wordTest(search = ''): ((text: string) => boolean) | undefined {
  const words = foldText(search).split(/\s+/).filter(Boolean)
  if (words.length === 0) return undefined
  return (text) => {
    const folded = foldText(text)
    return words.every((word) => folded.includes(word))
  }
}
