/** Puts suggestions in the order in which a query means them. */
import { fuzzyScore } from './fuzzy.ts'
import type { MentionOption } from './options.ts'

const LABEL_WEIGHT = 1.5
const LABEL_START = 10

/**
 * The options that match every word of the query, best first. Groups stay together: the one that
 * holds the best option comes first. Options that a search found are ranked already and follow.
 */
export function rankMentionOptions(
  options: readonly MentionOption[],
  query: string,
  limit = 50,
): MentionOption[] {
  const found = options.filter((option) => option.found)
  const loaded = options.filter((option) => !option.found)
  return [...rankLoaded(loaded, query, limit), ...found]
}

function rankLoaded(options: MentionOption[], query: string, limit: number): MentionOption[] {
  const words = query.trim().toLowerCase().split(/\s+/).filter(Boolean)
  if (words.length === 0) return options.slice(0, limit)

  const matches = options
    .map((option) => ({ option, score: scoreOption(option, words) }))
    .filter(({ score }) => score >= 0)
    .toSorted((a, b) => b.score - a.score)

  const places = new Map<string | undefined, number>()
  for (const { option } of matches) {
    if (!places.has(option.group)) places.set(option.group, places.size)
  }
  const place = ({ group }: MentionOption) => places.get(group) ?? 0
  return matches
    .toSorted((a, b) => place(a.option) - place(b.option))
    .slice(0, limit)
    .map(({ option }) => option)
}

/** The sum over the words, or -1 as soon as one of them matches nothing. */
function scoreOption(option: MentionOption, words: string[]): number {
  let sum = 0
  for (const word of words) {
    const score = Math.max(
      scoreLabel(word, option.label),
      fuzzyScore(word, option.keywords ?? ''),
      fuzzyScore(word, option.detail ?? ''),
    )
    if (score < 0) return -1
    sum += score
  }
  return sum
}

function scoreLabel(word: string, label: string): number {
  const score = fuzzyScore(word, label)
  if (score < 0) return -1
  const starts = label.toLowerCase().startsWith(word)
  return score * LABEL_WEIGHT + (starts ? LABEL_START : 0)
}
