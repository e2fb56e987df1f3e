/**
 * Which place in a shared text is which in its editor. The shared text keeps the line breaks of the file,
 * and "\r\n" counts two there; the editor's breaks all count one.
 */
import type { Text as Lines } from '@codemirror/state'
import type { Text } from 'yjs'

export class Positions {
  readonly #text: Text
  /** Where each line starts in the shared text, as long as any line ends with "\r\n". */
  #starts: number[] | undefined
  /** Someone may part a "\r" from its "\n", and then there are more lines than the editor knows of. */
  hasCarriage = false

  constructor(text: Text) {
    this.#text = text
    this.measure()
  }

  /** How lines written here end. */
  get lineBreak(): '\r\n' | '\n' {
    return this.#starts ? '\r\n' : '\n'
  }

  /** Reads the shared text again. Call it after each change that could concern a "\r". */
  measure(): void {
    const content = this.#text.toString()
    this.hasCarriage = content.includes('\r')
    this.#starts = undefined
    if (!content.includes('\r\n')) return
    const starts = [0]
    for (const { 0: lineBreak, index } of content.matchAll(/\r\n?|\n/g)) {
      starts.push(index + lineBreak.length)
    }
    this.#starts = starts
  }

  /** Whether the editor has as many lines. An edit that brings a "\r" and a "\n" together joins two. */
  fits(lines: Lines): boolean {
    return !this.#starts || this.#starts.length === lines.lines
  }

  toShared(lines: Lines, position: number): number {
    if (!this.#starts) return position
    const { number, from } = lines.lineAt(position)
    return (this.#starts[number - 1] ?? 0) + position - from
  }

  /** What lies between a "\r" and its "\n" counts as the end of its line. */
  fromShared(lines: Lines, index: number): number {
    const starts = this.#starts
    if (!starts) return Math.min(index, lines.length)
    let first = 0
    let last = Math.min(starts.length, lines.lines) - 1
    while (first < last) {
      const middle = Math.ceil((first + last) / 2)
      if (starts[middle]! <= index) first = middle
      else last = middle - 1
    }
    const { from, length } = lines.line(first + 1)
    return from + Math.min(Math.max(index - starts[first]!, 0), length)
  }
}
