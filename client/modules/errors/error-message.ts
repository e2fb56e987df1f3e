/** The text that is shown for whatever was thrown; empty when that says nothing. */
export function errorMessage(cause: unknown): string {
  if (cause === undefined || cause === null) return ''
  if (typeof cause === 'object' && 'message' in cause) return String(cause.message)
  return String(cause)
}
