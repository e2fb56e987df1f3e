/**
 * Which place in a shared text is which in its editor. The shared text keeps the line breaks of the file,
 * and "\r\n" counts two there; the editor's breaks all count one.
 */
import type { Text as Lines } from '@codemirror/state'
import type { Text } from 'yjs'

const LONE_BREAK = /\r(?!\n)|(?<!\r)\n/

export class Positions {
  readonly #text: Text
  /** How lines written here end. */
  lineBreak: '\r\n' | '\n' = '\n'
  /** Where each line starts in the shared text, if its breaks are of several kinds. */
  #starts: number[] | undefined

  constructor(text: Text) {
    this.#text = text
    this.measure()
  }

  /** All breaks are alike, and what is written here keeps them so. */
  get isEven(): boolean {
    return !this.#starts
  }

  /** Reads the whole text again. Call it after each change that may leave breaks of several kinds. */
  measure(): void {
    const content = this.#text.toString()
    this.lineBreak = content.includes('\r\n') ? '\r\n' : '\n'
    this.#starts = undefined
    const isEven = this.lineBreak === '\n' ? !content.includes('\r') : !LONE_BREAK.test(content)
    if (isEven) return
    const starts = [0]
    for (const { 0: lineBreak, index } of content.matchAll(/\r\n?|\n/g)) {
      starts.push(index + lineBreak.length)
    }
    this.#starts = starts
  }

  /** Whether a text can go into one with even breaks and leave them even. */
  takes(text: string): boolean {
    return this.lineBreak === '\n' ? !text.includes('\r') : !LONE_BREAK.test(text)
  }

  toShared(lines: Lines, position: number): number {
    if (this.isEven && this.lineBreak === '\n') return position
    const { number, from } = lines.lineAt(position)
    return this.#startOf(lines, number) + position - from
  }

  /** What lies between a "\r" and its "\n" counts as the end of its line. */
  fromShared(lines: Lines, index: number): number {
    if (this.isEven && this.lineBreak === '\n') return Math.min(index, lines.length)
    let first = 1
    let last = Math.min(this.#starts?.length ?? Infinity, lines.lines)
    while (first < last) {
      const middle = Math.ceil((first + last) / 2)
      if (this.#startOf(lines, middle) <= index) first = middle
      else last = middle - 1
    }
    const { from, length } = lines.line(first)
    return from + Math.min(Math.max(index - this.#startOf(lines, first), 0), length)
  }

  /** Where a line starts in the shared text; lines count from 1. */
  #startOf(lines: Lines, number: number): number {
    return this.#starts ? this.#starts[number - 1]! : lines.line(number).from + number - 1
  }
}
