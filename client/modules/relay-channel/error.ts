/**
 * Why a channel, or one request on it, failed. Programs read the code and the cause; what people are
 * told is worded by whoever asked.
 */
export class RelayChannelError extends Error {
  override readonly name = 'RelayChannelError'
  readonly code: string
  /** The environment's own reason, such as `not-paired`. */
  declare readonly cause?: string
  /** Whether the environment itself refused one request, rather than the channel failing. */
  readonly answered: boolean

  constructor(code: string, message = code, cause?: string, answered = false) {
    super(message)
    this.code = code
    if (cause !== undefined) this.cause = cause
    this.answered = answered
  }
}
