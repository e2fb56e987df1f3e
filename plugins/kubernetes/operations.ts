/** What a page is doing, and what went wrong last. */
import { errorMessage } from '@zarvo/basics/error-message'
import { computed, ref } from 'vue'

export interface OperationTexts {
  working: (label: string) => string
  done: (label: string) => string
  failed: (label: string) => string
}

/** Stands for "no": the person thought better of it. */
export class Cancelled extends Error {}

export function useOperations(texts: () => OperationTexts) {
  const running = ref(0)
  const status = ref('')
  const error = ref('')

  return {
    running: computed(() => running.value > 0),
    status,
    error,

    /** Runs what a control asks for, and answers whether it worked. Several may be on their way at once. */
    async run(label: string, work: () => unknown): Promise<boolean> {
      running.value += 1
      error.value = ''
      status.value = texts().working(label)
      try {
        await work()
        status.value = texts().done(label)
        return true
      } catch (failure) {
        if (failure instanceof Cancelled) status.value = ''
        else {
          error.value = errorMessage(failure)
          status.value = texts().failed(label)
        }
        return false
      } finally {
        running.value -= 1
      }
    },
  }
}
