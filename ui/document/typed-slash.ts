/** Tells words behind a "/" from the name of a block, while the blocks are offered for it. */
import { findLabel } from '../menu/typeahead.ts'

export interface TypedSlash {
  /** What the offered blocks are called. */
  labels: () => readonly string[]
  /** Whether the list of blocks has the keys already. Whoever types fast is ahead of it. */
  isListening: () => boolean
  /** The letters so far mean this one of the blocks. */
  onNamed: (place: number) => void
  /** It was chosen before the list had the keys. */
  onChosen: (place: number) => void
  /** The "/" was meant as it is, and this comes behind it. */
  onText: (typed: string) => void
  /** The "/" was taken back. */
  onErased: () => void
}

/** Hears every key first, until it is ended, or what was typed is settled. */
export function followTypedSlash(slash: TypedSlash): () => void {
  const ended = new AbortController()
  let typed = ''
  let named = -1
  const onKey = (event: KeyboardEvent) => {
    const { key, isComposing, altKey, ctrlKey, metaKey } = event
    if (isComposing) return
    if (bringsText(event)) {
      // The key itself goes on, and finds the "/" written and the caret behind it.
      ended.abort()
      event.stopPropagation()
      slash.onText(typed)
      return
    }
    if (altKey || ctrlKey || metaKey) return
    if (key === 'Backspace') {
      take(event)
      if (typed === '') settle(slash.onErased)
      else typed = typed.slice(0, -1)
    } else if (key === 'Enter' && !slash.isListening()) {
      take(event)
      settle(() => slash.onChosen(Math.max(0, named)))
    } else if (/^.$/su.test(key)) {
      take(event)
      typed += key
      // Nothing is called by a space, though names have some.
      named = typed.startsWith(' ') ? -1 : findLabel(slash.labels(), typed.toLowerCase(), named)
      if (named < 0) settle(() => slash.onText(typed))
      else slash.onNamed(named)
    }
  }
  const take = (event: KeyboardEvent) => {
    event.preventDefault()
    event.stopPropagation()
  }
  const settle = (act: () => void) => {
    ended.abort()
    act()
  }
  window.addEventListener('keydown', onKey, { capture: true, signal: ended.signal })
  return () => ended.abort()
}

/** What is pasted, or what an input method begins to write, is no name of a block. */
function bringsText({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  const isPaste = (ctrlKey || metaKey) && !altKey && key.toLowerCase() === 'v'
  return isPaste || (shiftKey && key === 'Insert') || key === 'Process'
}
