/** The newest output of a terminal, numbered without gaps. */

import type { TerminalOutput } from '@zarvo/contracts/daemon/terminals'

export type Output = Exclude<TerminalOutput, { type: 'snapshot' }>

/** In UTF-16 units. Whoever lacks more than this is better off with a picture of the screen. */
const MOST_KEPT = 1024 * 1024
/** Every entry takes some room, however short it is. */
const OWN_WEIGHT = 128

export class OutputLog {
  #entries: Output[] = []
  #weight = 0
  /** The number of the oldest entry that is kept. */
  first = 1

  /** The number of the newest entry, 0 before there is one. */
  get last(): number {
    return this.first + this.#entries.length - 1
  }

  add(output: Output): void {
    this.#entries.push(output)
    this.#weight += weightOf(output)
    let dropped = 0
    while (this.#weight > MOST_KEPT) this.#weight -= weightOf(this.#entries[dropped++] as Output)
    if (dropped === 0) return
    this.#entries.splice(0, dropped)
    this.first += dropped
  }

  at(sequence: number): Output | undefined {
    return this.#entries[sequence - this.first]
  }
}

function weightOf(output: Output): number {
  return OWN_WEIGHT + (output.type === 'data' ? output.data.length : 0)
}

/**
 * The most units of one delivery. Whatever stands in them, their JSON text is under 120,000 bytes, which
 * every road to a view can carry.
 */
export const LARGEST_PIECE = 19_000

/** Cuts a text into pieces that can be delivered, none of which ends in the middle of a character. */
export function piecesOf(text: string): string[] {
  const pieces: string[] = []
  for (let start = 0; start < text.length || start === 0;) {
    let end = Math.min(start + LARGEST_PIECE, text.length)
    if (end < text.length && /[\ud800-\udbff]/.test(text.charAt(end - 1))) end -= 1
    pieces.push(text.slice(start, end))
    start = Math.max(end, 1)
  }
  return pieces
}

/** An escape sequence that has begun and not ended. */
const UNFINISHED = /^\x1b([ -/]*|\[[0-?]*[ -/]*|[\]PX^_][^\x07]*)$/
/** Longer ones are strings, of which a picture of the screen can say that one has begun. */
const LONGEST_HELD = 1024

/**
 * How much of a text can be sent on. An escape sequence stays whole: a view that joined in the middle of
 * one would show the rest of it as letters.
 */
export function wholeLength(text: string): number {
  const end = text.slice(-LONGEST_HELD)
  const start = end.lastIndexOf('\x1b')
  return start >= 0 && UNFINISHED.test(end.slice(start))
    ? text.length - end.length + start
    : text.length
}
