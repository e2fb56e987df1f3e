/** What passes between a page and the main process over the one function that the page is given. */

/**
 * An ask, a one-way message, a piece of a long text in the next one of either, the wish for the next piece of
 * an answer, the page's open question for the next messages to it, or its wish to capture the display.
 */
export interface RuntimeCall {
  kind: 'invoke' | 'send' | 'text' | 'more' | 'receive' | 'capture'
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
  /** Names the long texts of the value, which the page has yet to ask for. */
  more?: number
  messages?: RuntimeMessage[]
}
