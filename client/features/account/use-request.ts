import { errorMessage } from '@zarvo/modules/errors'
import { reactive } from 'vue'

export interface Request {
  /** One is running. */
  busy: boolean
  /** Why the last one failed; empty when it did not. */
  error: string
  /** Never fails. `failed` is shown in place of the reason. */
  run(action: () => Promise<unknown>, failed?: string): Promise<void>
}

/** What the buttons of one view ask for, one at a time, and the reason to show when it fails. */
export function useRequest(): Request {
  const request: Request = reactive({
    busy: false,
    error: '',
    async run(action, failed) {
      request.busy = true
      request.error = ''
      try {
        await action()
      } catch (reason) {
        request.error = failed ?? errorMessage(reason)
      } finally {
        request.busy = false
      }
    },
  })
  return request
}
