/** Tells words behind a "/" from the name of a block, while the blocks are offered for it. */

export interface TypedSlash {
  /** What the offered blocks are called. */
  labels: () => readonly string[]
  /** Whether the letters reach the list of blocks already. */
  isListening: () => boolean
  /** The "/" was meant as it is, and this comes behind it. */
  onText: (typed: string) => void
  /** The "/" was taken back. */
  onErased: () => void
}

/** Hears every key first, until it is ended or has found text. */
export function followTypedSlash(slash: TypedSlash): () => void {
  const ended = new AbortController()
  let typed = ''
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
      if (typed !== '') typed = typed.slice(0, -1)
      else take(event, slash.onErased)
    } else if (/^.$/su.test(key)) {
      typed += key
      const isName = slash.isListening() && slash.labels().some((label) => isNamed(label, typed))
      if (!isName) take(event, () => slash.onText(typed))
    }
  }
  const take = (event: KeyboardEvent, act: () => void) => {
    event.preventDefault()
    event.stopPropagation()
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

/** As the list of blocks finds them: by the beginning of a word, or one letter again and again. */
function isNamed(label: string, typed: string): boolean {
  if (/^\s|\s$/.test(typed)) return false
  const [name, wanted] = [label.toLowerCase(), typed.toLowerCase()]
  const letter = wanted.slice(0, 1)
  if (letter.repeat(wanted.length) === wanted) return name.startsWith(letter)
  return ` ${name}`.includes(` ${wanted}`)
}
