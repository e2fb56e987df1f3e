import { errorMessage } from '@zarvo/basics/error-message'
import { useMessages } from '@zarvo/ui/messages'
import type { App } from 'vue'
import { errorsMessages } from './messages.ts'
import { useErrorsStore } from './store.ts'

/**
 * Shows every failure that nobody caught, in components, in promises and anywhere else on the page.
 * Install it once, after the stores and the interface language.
 */
export function installErrorBoundary(app: App): void {
  const { errors, messages } = app.runWithContext(() => ({
    errors: useErrorsStore(),
    messages: useMessages(errorsMessages),
  }))

  function report(failure: unknown) {
    // What was cancelled did not fail.
    if (failure instanceof Error && failure.name === 'AbortError') return
    console.error(failure)
    errors.report(errorMessage(failure) || messages.value.failed, { source: 'Zarvo' })
  }

  app.config.errorHandler = report
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    report(event.reason)
  })
  window.addEventListener('error', (event) => {
    // An event without a failure is about something that did not load.
    if (event.error) report(event.error)
  })
}
