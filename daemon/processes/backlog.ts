/** Output that waits to be read, in the order in which it came. */

import { jsonBytes } from '@zarvo/basics/json'
import { cutText } from '@zarvo/basics/text'

export class Backlog {
  readonly #pieces: string[] = []
  /** In UTF-16 units. */
  length = 0

  add(piece: string): void {
    if (piece === '') return
    this.#pieces.push(piece)
    this.length += piece.length
  }

  /** Takes as much as fits into so many bytes of JSON text. */
  take(bytes: number): string {
    let taken = ''
    let room = bytes
    for (let piece = this.#pieces[0]; piece !== undefined; piece = this.#pieces[0]) {
      const part = partOf(piece, room)
      taken += part
      room -= contentBytes(part)
      this.length -= part.length
      if (part.length < piece.length) {
        this.#pieces[0] = piece.slice(part.length)
        break
      }
      this.#pieces.shift()
    }
    return taken
  }

  /** Drops the oldest output beyond so many units, and says whether there was any. */
  limit(units: number): boolean {
    if (this.length <= units) return false
    while (this.length > units) this.length -= this.#pieces.shift()?.length ?? 0
    return true
  }
}

/** The beginning of a text that fits into so many bytes of JSON text, without half a character. */
function partOf(text: string, bytes: number): string {
  let part = cutText(text, bytes)
  for (let size = contentBytes(part); size > bytes; size = contentBytes(part)) {
    part = cutText(part, Math.floor((part.length * bytes) / size))
  }
  return part
}

/** What a text takes within its quotes. */
function contentBytes(text: string): number {
  return jsonBytes(text) - 2
}
