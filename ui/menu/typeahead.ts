/** Finds an entry of a list by typing the beginning of its label, or of a word in it. */

/** After a pause like this the next letter begins anew, as it does when the menu was opened again. */
const PAUSE = 1000

const BETWEEN_WORDS = /[^\p{L}\p{N}]+/gu

/** The entry that the letters typed so far mean, counted from the one that has the focus. */
export type Typeahead = (entries: HTMLElement[], letter: KeyboardEvent) => HTMLElement | undefined

export function createTypeahead(): Typeahead {
  let typed = ''
  let last = -Infinity
  let list: HTMLElement | undefined
  return (entries, { key, timeStamp }) => {
    const isAnew = timeStamp - last > PAUSE || entries[0] !== list
    typed = (isAnew ? '' : typed) + key.toLowerCase()
    last = timeStamp
    list = entries[0]
    const current = entries.findIndex((entry) => entry === document.activeElement)
    const labels = entries.map((entry) => entry.dataset['label'] ?? entry.textContent)
    return entries[findLabel(labels, typed, current)]
  }
}

/** Where the label is that the typed letters mean, counted from the current one; -1 when there is none. */
export function findLabel(labels: readonly string[], typed: string, current: number): number {
  const letter = typed[0] ?? ''
  const repeated = [...typed].every((each) => each === letter)
  // One letter again and again goes around; a longer text may still mean what its first letter found.
  const from = Math.max(0, repeated ? current + 1 : current)
  const isMeant = (place: number) => {
    const label = labels[place]!.trim().toLowerCase()
    return repeated ? label.startsWith(letter) : hasWordFrom(label, typed)
  }
  return labels.map((_, step) => (from + step) % labels.length).find(isMeant) ?? -1
}

export function isTypedLetter(event: KeyboardEvent): boolean {
  const { key, isComposing, ctrlKey, metaKey, altKey } = event
  return key.length === 1 && key !== ' ' && !isComposing && !ctrlKey && !metaKey && !altKey
}

function hasWordFrom(label: string, typed: string): boolean {
  if (label.startsWith(typed)) return true
  return [...label.matchAll(BETWEEN_WORDS)].some((gap) =>
    label.startsWith(typed, gap.index + gap[0].length),
  )
}
