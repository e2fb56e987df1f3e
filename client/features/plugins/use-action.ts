/** One action at a time, for as long as it takes, with what is said when it fails. */
import { errorMessage } from '@zarvo/modules/errors'
import { nextTick, ref } from 'vue'

/** `failed` is said of a failure that says nothing itself. */
export function useAction(failed: () => string) {
  const busy = ref(false)
  const error = ref('')

  /** Answers whether it succeeded. Whoever asked by the keyboard goes on from the same control. */
  async function run(work: () => Promise<unknown>): Promise<boolean> {
    const control = document.activeElement
    busy.value = true
    error.value = ''
    try {
      await work()
      return true
    } catch (failure) {
      error.value = errorMessage(failure) || failed()
      return false
    } finally {
      busy.value = false
      // It could not keep the focus while it was disabled.
      await nextTick()
      const isLost = document.activeElement === document.body
      if (isLost && control instanceof HTMLElement) control.focus({ preventScroll: true })
    }
  }
  return { busy, error, run }
}
