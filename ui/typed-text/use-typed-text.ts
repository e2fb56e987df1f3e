/** Makes a text that changes while the person watches appear as if it were being typed. */
import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'

const TIME_PER_CHARACTER = 32
const LONGEST_TYPING = 800
const MARK_AFTER_TYPING = 900
/** Changes that follow each other faster than this are not news, and show at once. */
const SHORTEST_CALM = 1000

export interface TypedTextOptions {
  /** When this answers no, changes show at once. */
  enabled?: () => boolean
  /** What the text belongs to: the name of another thing is not a change of name. */
  subject?: () => unknown
}

export interface TypedTextState {
  /** The text to show now. */
  text: Readonly<Ref<string>>
  /** True while the text is typed and for a moment after. */
  typing: Readonly<Ref<boolean>>
}

export function useTypedText(
  source: () => string,
  { enabled = () => true, subject = () => undefined }: TypedTextOptions = {},
): TypedTextState {
  const text = ref(source())
  const typing = ref(false)
  let lastChange = performance.now()
  let frame = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop() {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
    typing.value = false
  }

  function type(characters: string[], start: number) {
    const duration = Math.min(LONGEST_TYPING, characters.length * TIME_PER_CHARACTER)
    typing.value = true
    text.value = ''
    const step = () => {
      const reached = Math.ceil(((performance.now() - start) / duration) * characters.length)
      const shown = Math.min(characters.length, Math.max(1, reached))
      text.value = characters.slice(0, shown).join('')
      if (shown < characters.length) frame = requestAnimationFrame(step)
      else timer = setTimeout(() => (typing.value = false), MARK_AFTER_TYPING)
    }
    frame = requestAnimationFrame(step)
  }

  watch([source, subject], ([next, nextSubject], [, lastSubject]) => {
    const now = performance.now()
    const calm = now - lastChange >= SHORTEST_CALM
    lastChange = now
    stop()
    if (
      calm &&
      nextSubject === lastSubject &&
      next !== '' &&
      enabled() &&
      !prefersReducedMotion()
    ) {
      type([...next], now)
    } else {
      text.value = next
    }
  })
  onScopeDispose(stop)

  return { text: readonly(text), typing: readonly(typing) }
}

function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
