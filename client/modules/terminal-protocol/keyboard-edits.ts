const BACKSPACE = '\x7f'
/** Characters that are written as they are typed, and not put together from several keys first. */
const TYPED_DIRECTLY = /^[\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]*$/u

/**
 * Touch keyboards edit the text of a field: they correct and complete words that were typed before.
 * This turns each edit into what a program in the terminal understands, backspaces and new text.
 */
export class KeyboardEdits {
  /** The field's text before the edits that have not been sent. */
  #base: string | undefined

  /** The field is about to change. */
  before(text: string): void {
    this.#base ??= text
  }

  /** The field has changed; `composing` is the part that the keyboard still works on, if any. */
  after(text: string, composing?: string): string {
    if (this.#base === undefined) return ''
    if (composing !== undefined && !TYPED_DIRECTLY.test(composing)) return ''
    const before = [...this.#base]
    const now = [...text]
    this.#base = undefined
    const changed = before.findIndex((character, index) => character !== now[index])
    const same = changed < 0 ? before.length : changed
    return BACKSPACE.repeat(before.length - same) + now.slice(same).join('')
  }

  /** The keyboard has finished a word. */
  end(text: string): string {
    return this.after(text)
  }

  /** The field was emptied. */
  reset(): void {
    this.#base = undefined
  }
}
