/**
 * The emoji that people can pick, by category. The data is fetched when it is first asked for; until
 * it arrives there are no categories, and a computed value that asked runs again once it does.
 */
import { computed, shallowRef } from 'vue'
import { loadOnce } from './load-once.ts'
import { searchWords } from './search-words.ts'

export interface EmojiEntry {
  emoji: string
  name: string
  keywords: string
}

export interface EmojiCategory {
  id: string
  label: string
  emoji: EmojiEntry[]
}

const held = shallowRef<EmojiCategory[]>([])
const entries = computed(() => held.value.flatMap(({ emoji }) => emoji))
const names = computed(
  () => new Map(entries.value.map((entry) => [emojiKey(entry.emoji), entry.name])),
)

/** What a search compares of every emoji. */
const index = computed(
  () =>
    new Map(
      entries.value.map((entry) => [
        entry,
        { key: emojiKey(entry.emoji), words: searchWords(`${entry.name} ${entry.keywords}`) },
      ]),
    ),
)

const loadEmoji = loadOnce(async () => {
  const { emojiData } = await import('../icons/generated/emoji.ts')
  held.value = emojiData.map(({ id, label, emoji }) => ({
    id,
    label,
    emoji: emoji.map(([text, name, keywords = '']) => ({ emoji: text, name, keywords })),
  }))
})

/** Every category, or none while the data is on its way. A failed load is tried again at the next call. */
export function emojiCategories(): EmojiCategory[] {
  if (held.value.length === 0) loadEmoji().catch(() => undefined)
  return held.value
}

/** An emoji without its variation selectors, which some sources write and others leave out. */
export function emojiKey(emoji: string): string {
  return emoji.replaceAll('\uFE0F', '')
}

export function emojiName(emoji: string): string | undefined {
  return emojiCategories().length > 0 ? names.value.get(emojiKey(emoji)) : undefined
}

/** The categories with the emoji that match a typed text or emoji; a blank query matches them all. */
export function searchEmojiCategories(query: string): EmojiCategory[] {
  const categories = emojiCategories()
  const key = emojiKey(query.trim())
  if (key === '') return categories

  const words = searchWords(query)
  const matches = (entry: EmojiEntry) => {
    const indexed = index.value.get(entry)
    if (!indexed) return false
    if (indexed.key.includes(key)) return true
    return (
      words.length > 0 &&
      words.every((word) => indexed.words.some((candidate) => candidate.startsWith(word)))
    )
  }
  return categories
    .map((category) => ({ ...category, emoji: category.emoji.filter(matches) }))
    .filter(({ emoji }) => emoji.length > 0)
}
