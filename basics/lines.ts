/** Puts the lines of a stream together, whose text comes in pieces that end anywhere. */
export class Lines {
  #unfinished = ''

  /** How long the line is that has begun and not ended: an endless one has to be given up. */
  get pending(): number {
    return this.#unfinished.length
  }

  /** The lines that end in this piece. */
  take(piece: string): string[] {
    const lines = (this.#unfinished + piece).split('\n')
    this.#unfinished = lines.pop() ?? ''
    return lines
  }
}
