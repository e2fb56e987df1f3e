/** Whether the person is writing on a page; whatever else they do ends it. */
import { onScopeDispose, ref } from 'vue'

const WRITES = ['Enter', 'Backspace', 'Delete', 'Tab']
const ENDS = ['pointermove', 'wheel', 'pointerdown', 'focus']

export function useTyping() {
  const typing = ref(false)

  function end() {
    typing.value = false
    // Removal matches on the type, the callback and the capture flag, so capture has to equal that
    // of the adding call.
    for (const type of ENDS) removeEventListener(type, end, { capture: true })
  }
  onScopeDispose(end)

  function onKey({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) {
    // Printable keys have names of one character, such as "a"; "ArrowLeft" has nine and isn't in
    // the list.
    const writes = key.length === 1 || WRITES.includes(key)
    if (typing.value || !writes || ctrlKey || metaKey || altKey) return
    typing.value = true
    for (const type of ENDS) addEventListener(type, end, { capture: true, passive: true })
  }
  return { typing, onKey }
}
