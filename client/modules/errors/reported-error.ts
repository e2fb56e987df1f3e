import { isReadonly, isRef, onScopeDispose, watch, type Ref } from 'vue'
import { useErrorsStore, type ErrorAction } from './store.ts'

let lastOwner = 0

/**
 * Publishes a view's own error text for as long as the view lives. A writable text is emptied when the
 * person dismisses the notice, so that the same failure shows again the next time.
 */
export function useReportedError(
  source: string,
  error: Readonly<Ref<string | null | undefined>> | (() => string | null | undefined),
  action?: () => ErrorAction | undefined,
): void {
  const errors = useErrorsStore()
  const key = `owner:${++lastOwner}`
  const dismiss = isWritable(error) ? () => void (error.value = '') : undefined

  watch(
    error,
    (message) => {
      if (message) errors.report(message, { source, key, action: action?.(), dismiss })
      else errors.clear(key)
    },
    // At once: a retry that fails on the spot sets the text that its start has just emptied.
    { immediate: true, flush: 'sync' },
  )
  onScopeDispose(() => errors.clear(key))
}

function isWritable(error: unknown): error is Ref<string> {
  return isRef(error) && !isReadonly(error)
}
