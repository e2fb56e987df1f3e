/** What passes between a page and the main process over the one function that the page is given. */

/** An ask, a one-way message, or the page's open question for the next messages to it. */
export interface RuntimeCall {
  kind: 'invoke' | 'send' | 'receive'
  channel: string
  args: unknown[]
  /** Where on the screen the page last saw the cursor, if it did. */
  cursor?: { x: number; y: number }
}

export interface RuntimeMessage {
  channel: string
  args: unknown[]
}

export interface RuntimeAnswer {
  value?: unknown
  error?: string
  messages?: RuntimeMessage[]
}
