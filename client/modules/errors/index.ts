/**
 * The one place where the window shows failures. Whoever fails reports to the store; a view publishes
 * its own error text for as long as it lives; the boundary brings what nobody caught.
 */
export { errorMessage } from '@zarvo/basics/error-message'
export { installErrorBoundary } from './boundary.ts'
export { useReportedError } from './reported-error.ts'
export { useErrorsStore, type ErrorAction, type ErrorEntry, type ErrorReport } from './store.ts'
