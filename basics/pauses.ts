/**
 * The pauses between attempts at something that may be away for long: each twice the one before, up
 * to the longest. All in milliseconds.
 */
export class Pauses {
  readonly #first: number
  readonly #longest: number
  #taken = 0

  constructor(first = 1000, longest = 60_000) {
    this.#first = first
    this.#longest = longest
  }

  /** How many there were since an attempt last succeeded. */
  get taken(): number {
    return this.#taken
  }

  /** How long to wait before the next attempt. */
  next(): number {
    const length = Math.min(this.#first * 2 ** this.#taken, this.#longest)
    this.#taken += 1
    return length
  }

  /** An attempt succeeded. */
  reset(): void {
    this.#taken = 0
  }
}
