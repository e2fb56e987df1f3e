/** The keys of a review: through its files and hunks, and how they are shown. */
import type { DiffView } from './use-diff-view.ts'
import type { Walk } from './use-walk.ts'

/**
 * Looked up with `closest`, so a key pressed on an element nested inside an editable region counts
 * as writing too.
 */
const WRITTEN_IN = 'input, textarea, select, [role="combobox"], [contenteditable="true"]'

export function reviewKeys(walk: Walk, { layout, wrap, numbers }: DiffView) {
  const keys: Partial<Record<string, () => unknown>> = {
    ']': () => walk.moveHunk(1),
    '[': () => walk.moveHunk(-1),
    j: () => walk.step(1),
    k: () => walk.step(-1),
    '0': () => (layout.value = 'auto'),
    '1': () => (layout.value = 'unified'),
    '2': () => (layout.value = 'split'),
    w: () => (wrap.value = !wrap.value),
    n: () => (numbers.value = !numbers.value),
  }

  return function onKeydown(event: KeyboardEvent): void {
    // With a modifier held the key is left alone: Ctrl+W does not toggle wrapping.
    const isPlain = !event.metaKey && !event.ctrlKey && !event.altKey && !event.shiftKey
    if (!isPlain || event.isComposing) return
    if (event.target instanceof Element && event.target.closest(WRITTEN_IN)) return
    const action = keys[event.key]
    // Keys without an action leave before the event is stopped, so the browser and outer listeners
    // still get them.
    if (!action) return
    event.preventDefault()
    event.stopPropagation()
    action()
  }
}
