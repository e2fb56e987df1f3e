/** The texts of files as they are written down, and as they are edited. */
import type { ChangeSet, Text } from '@codemirror/state'

export const BYTE_ORDER_MARK = '\ufeff'

/** What says something about the whole file, and is no part of what people write. */
export function leadOf(text: string): string {
  return text.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : ''
}

export function linesOf(text: string): string[] {
  return text.slice(leadOf(text).length).split(/\r\n?|\n/)
}

/** How a file is written down, with breaks of one kind. */
export interface Writing {
  lead: string
  lineBreak: string
}

/**
 * Keeps up the whole text of a file while somebody types in it. Writing out all of its lines with each
 * letter would be felt in a long one.
 */
export class WrittenText {
  #lines: Text | undefined
  #text = ''

  write(lines: Text, changes: ChangeSet, before: Text, { lead, lineBreak }: Writing): string {
    if (this.#lines !== before) this.#text = lead + lines.sliceString(0, lines.length, lineBreak)
    else {
      const placeOf = (position: number) =>
        lead.length + position + (lineBreak.length - 1) * (before.lineAt(position).number - 1)
      const parts: string[] = []
      let done = 0
      changes.iterChanges((from, to, _from, _to, inserted) => {
        parts.push(this.#text.slice(done, placeOf(from)))
        parts.push(inserted.sliceString(0, inserted.length, lineBreak))
        done = placeOf(to)
      })
      this.#text = parts.join('') + this.#text.slice(done)
    }
    this.#lines = lines
    return this.#text
  }

  /** What is shown next comes from elsewhere. */
  forget(): void {
    this.#lines = undefined
  }
}
