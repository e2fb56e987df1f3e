/** One action at a time, for as long as it takes, with what is said when it fails. */
import { errorMessage } from '@zarvo/modules/errors'
import { ref } from 'vue'

/** `failed` is said of a failure that says nothing itself. */
export function useAction(failed: () => string) {
  const busy = ref(false)
  const error = ref('')

  /** Answers whether it succeeded. */
  async function run(work: () => Promise<unknown>): Promise<boolean> {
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
    }
  }
  return { busy, error, run }
}
