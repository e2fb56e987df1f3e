/** One action at a time, for as long as it takes, with what is said when it fails. */
import { errorMessage } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { ref } from 'vue'
import { catalogMessages } from './messages/index.ts'

export function useAction() {
  const messages = useMessages(catalogMessages)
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
      error.value = errorMessage(failure) || messages.value.actionFailed
      return false
    } finally {
      busy.value = false
    }
  }
  return { busy, error, run }
}
