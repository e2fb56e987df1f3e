/** Names that people give to listed terminals: they show at once, until the terminal's computer answers. */
import { shallowRef } from 'vue'

export function useTerminalRenames() {
  const drafts = shallowRef<ReadonlyMap<string, string>>(new Map())
  const latest = new Map<string, symbol>()

  function draft(key: string, title?: string): void {
    const next = new Map(drafts.value)
    if (title === undefined) next.delete(key)
    else next.set(key, title)
    drafts.value = next
  }

  return {
    label: (key: string, saved: string): string => drafts.value.get(key) ?? saved,

    /** Only the latest name of a row settles it, however its earlier ones end. */
    async rename<Answer>(
      key: string,
      title: string,
      send: () => Promise<Answer>,
      apply: (answer: Answer) => void = () => undefined,
    ): Promise<void> {
      const own = Symbol(title)
      latest.set(key, own)
      draft(key, title)
      const settle = () => {
        if (latest.get(key) !== own) return false
        latest.delete(key)
        draft(key)
        return true
      }
      let answer: Answer
      try {
        answer = await send()
      } catch (failure) {
        if (settle()) throw failure
        return
      }
      if (latest.get(key) === own) apply(answer)
      settle()
    },
  }
}
