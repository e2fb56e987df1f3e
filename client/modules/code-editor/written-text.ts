import type { ChangeSet, Text } from '@codemirror/state'
import { leadOf, linesOf } from './file-text.ts'
import { Positions } from './positions.ts'

/**
 * The whole text of a file, kept up while somebody types in its lines. Writing out all of them with each
 * letter would be felt in a long file, and would make all its breaks alike: what nobody edits stays as
 * it is.
 */
export class WrittenText {
  #text: string
  readonly #positions: Positions

  constructor(text: string) {
    this.#text = text
    this.#positions = new Positions(this)
  }

  toString(): string {
    return this.#text
  }

  /** Begins with a text that comes from elsewhere. */
  set(text: string): void {
    this.#text = text
    this.#positions.measure()
  }

  /** Takes in what was changed in the lines `before`, and gives the whole text. */
  write(changes: ChangeSet, before: Text, lines: Text): string {
    const { lineBreak, isEven } = this.#positions
    const lead = leadOf(this.#text)
    const parts: string[] = []
    let done = 0
    changes.iterChanges((from, to, _from, _to, inserted) => {
      parts.push(this.#text.slice(done, this.#positions.toShared(before, from)))
      parts.push(inserted.sliceString(0, inserted.length, lineBreak))
      done = this.#positions.toShared(before, to)
    })
    this.#text = parts.join('') + this.#text.slice(done)
    if (isEven) return this.#text
    // A "\r" and a "\n" that came together are one break, where the editor has two.
    if (linesOf(this.#text).length !== lines.lines) {
      this.#text = lead + lines.sliceString(0, lines.length, lineBreak)
    }
    this.#positions.measure()
    return this.#text
  }
}
