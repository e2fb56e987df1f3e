/**
 * Which place in a file's text, shared or not, is which in its editor. The text may begin with a byte
 * order mark, which the editor leaves out, and its "\r\n" counts two where the editor's breaks all count
 * one.
 */
import type { Text as Lines } from '@codemirror/state'
import { BYTE_ORDER_MARK } from './file-text.ts'

const LONE_BREAK = /\r(?!\n)|(?<!\r)\n/

export class Positions {
  readonly #text: { toString(): string }
  /** How lines written here end: as the file's first one does. */
  lineBreak: '\r\n' | '\n' = '\n'
  /** How much stands before the first letter. */
  #lead = 0
  /** Where each line starts in the shared text, if its breaks are of several kinds. */
  #starts: number[] | undefined

  constructor(text: { toString(): string }) {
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
    this.#lead = content.startsWith(BYTE_ORDER_MARK) ? 1 : 0
    const [first] = /\r?\n/.exec(content) ?? []
    if (first) this.lineBreak = first === '\n' ? '\n' : '\r\n'
    this.#starts = undefined
    const isEven = this.lineBreak === '\n' ? !content.includes('\r') : !LONE_BREAK.test(content)
    if (isEven) return
    const starts = [this.#lead]
    for (const { 0: lineBreak, index } of content.matchAll(/\r\n?|\n/g)) {
      starts.push(index + lineBreak.length)
    }
    this.#starts = starts
  }

  /** Whether a text can go into one with even breaks and leave them even. */
  takes(text: string): boolean {
    if (text.includes(BYTE_ORDER_MARK)) return false
    return this.lineBreak === '\n' ? !text.includes('\r') : !LONE_BREAK.test(text)
  }

  toShared(lines: Lines, position: number): number {
    if (this.isEven && this.lineBreak === '\n') return position + this.#lead
    const { number, from } = lines.lineAt(position)
    return this.#startOf(lines, number) + position - from
  }

  /** What lies between a "\r" and its "\n" counts as the end of its line. */
  fromShared(lines: Lines, index: number): number {
    if (this.isEven && this.lineBreak === '\n') {
      return Math.min(Math.max(index - this.#lead, 0), lines.length)
    }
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
    return this.#starts
      ? this.#starts[number - 1]!
      : lines.line(number).from + number - 1 + this.#lead
  }
}
