/** Finds icons by their names and tags. Only icons that have a filled form can be found. */
import { loadOnce } from './load-once.ts'
import { searchWords } from './search-words.ts'
import { loadTablerFilled } from './tabler.ts'

interface IndexedIcon {
  name: string
  /** The words of the name. */
  parts: string[]
  tags: string[]
}

const loadIndex = loadOnce(async (): Promise<IndexedIcon[]> => {
  const [{ names }, { tablerTags }] = await Promise.all([
    loadTablerFilled(),
    import('../icons/generated/tabler-tags.ts'),
  ])
  const tags = new Map(
    tablerTags.split('\n').map((line) => {
      const bar = line.indexOf('|')
      return [line.slice(0, bar), line.slice(bar + 1).split(' ')]
    }),
  )
  return names.map((name) => ({ name, parts: name.split('-'), tags: tags.get(name) ?? [] }))
})

/** The names of the icons that match, best first; every name for a blank query. */
export async function searchTablerIcons(query: string): Promise<string[]> {
  const words = searchWords(query)
  if (words.length === 0) return (await loadTablerFilled()).names

  const ranked = (await loadIndex()).flatMap((icon) => {
    const rank = rankOf(icon, words)
    return rank === undefined ? [] : [{ name: icon.name, rank }]
  })
  return ranked
    .sort(
      (a, b) => a.rank - b.rank || a.name.length - b.name.length || a.name.localeCompare(b.name),
    )
    .map(({ name }) => name)
}

/** 0 for the very name, then names that begin with the query, words of the name, words of the tags. */
function rankOf({ name, parts, tags }: IndexedIcon, words: string[]): number | undefined {
  const joined = words.join('-')
  if (name === joined) return 0
  if (name.startsWith(joined)) return 1
  const beginOneOf = (candidates: string[]) =>
    words.every((word) => candidates.some((candidate) => candidate.startsWith(word)))
  if (beginOneOf(parts)) return 2
  return beginOneOf([...parts, ...tags]) ? 3 : undefined
}
