/** Searches for things to mention while somebody types, beside the options that are there already. */
import { computed, type ComputedRef, onScopeDispose, ref, shallowRef } from 'vue'
import { type MentionOption, rankMentionOptions } from '../mention/index.ts'
import { kitMessages, useMessages } from '../messages/index.ts'

export interface MentionSearchAnswer {
  options: MentionOption[]
  /** What the person should know about the search, such as a place that could not be searched. */
  notices?: string[]
}

export interface MentionSearch {
  options: ComputedRef<MentionOption[]>
  notice: ComputedRef<string>
  query: (text: string) => void
  reset: () => void
}

/** In milliseconds, and characters for `minimum`. */
export interface MentionSearchSettings {
  /** How long typing must rest before the search begins. */
  delay?: number
  /** The shortest text that is searched for. */
  minimum?: number
  /** How long a search may take before the person is told that it is running. */
  quiet?: number
}

export function useMentionSearch(
  search: (query: string) => Promise<MentionSearchAnswer>,
  { delay = 200, minimum = 2, quiet = 250 }: MentionSearchSettings = {},
): MentionSearch {
  const texts = useMessages(kitMessages)
  const typed = ref('')
  const searching = ref(false)
  const answer = shallowRef<Required<MentionSearchAnswer> & { query: string }>()
  let latest = 0
  let pause: ReturnType<typeof setTimeout> | undefined
  let patience: ReturnType<typeof setTimeout> | undefined

  const counts = (text: string) => text.trim().length >= minimum

  /** Makes everything that is under way belong to an older query. */
  function begin(text: string): number {
    clearTimeout(pause)
    clearTimeout(patience)
    searching.value = false
    typed.value = text
    latest += 1
    return latest
  }

  function query(text: string): void {
    const sequence = begin(text)
    if (counts(text)) pause = setTimeout(() => void run(text, sequence), delay)
  }

  async function run(text: string, sequence: number): Promise<void> {
    patience = setTimeout(() => (searching.value = true), quiet)
    const found = await answerOf(text)
    if (sequence !== latest) return
    clearTimeout(patience)
    searching.value = false
    answer.value = {
      query: text,
      options: found.options.map(asFound),
      notices: found.notices ?? [],
    }
  }

  async function answerOf(text: string): Promise<MentionSearchAnswer> {
    try {
      return await search(text)
    } catch {
      // What the caller has itself stays offered: a search that fails only finds nothing more.
      return { options: [] }
    }
  }

  function reset(): void {
    begin('')
    answer.value = undefined
  }
  onScopeDispose(reset)

  const options = computed(() => {
    if (!answer.value || !counts(typed.value)) return []
    if (answer.value.query === typed.value) return answer.value.options
    // Until the next answer is there, the last one follows what is typed.
    const unranked = answer.value.options.map((option) => ({ ...option, found: false }))
    return rankMentionOptions(unranked, typed.value).map(asFound)
  })

  const notice = computed(() => {
    if (searching.value) return texts.value.mentions.searching
    const isCurrent = counts(typed.value) && answer.value?.query === typed.value
    return isCurrent ? (answer.value?.notices ?? []).join(' · ') : ''
  })

  return { options, notice, query, reset }
}

function asFound(option: MentionOption): MentionOption {
  return { ...option, found: true }
}
