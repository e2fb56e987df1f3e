/** What whatever was thrown says, as it came; whoever shows it translates. Empty when it says nothing. */
export function errorMessage(cause: unknown): string {
  if (cause === undefined || cause === null) return ''
  if (typeof cause === 'object' && 'message' in cause) return String(cause.message)
  return String(cause)
}
