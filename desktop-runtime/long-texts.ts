/**
 * Long texts pass between page and main process in pieces: ahead of the message that they belong to, or
 * after the answer. The browser reads and writes each message at once, and would show nothing for as long as
 * ten megabytes take.
 */
import type { RuntimeAnswer } from './messages.ts'

const PIECE = 256 * 1024

export interface LongText {
  /** The way to its place in the message. */
  path: readonly string[]
  text: string
}

/** The message without its long texts, which are added to those found. */
export function takeOut(value: unknown, found: LongText[], path: readonly string[] = []): unknown {
  if (typeof value === 'string' && value.length > PIECE) {
    found.push({ path, text: value })
    return ''
  }
  if (Array.isArray(value)) {
    return value.map((entry, place) => takeOut(entry, found, [...path, String(place)]))
  }
  if (typeof value !== 'object' || value === null) return value
  if (Object.getPrototypeOf(value) !== Object.prototype) return value
  const members = Object.entries(value)
  return Object.fromEntries(
    members.map(([key, member]) => [key, takeOut(member, found, [...path, key])]),
  )
}

export function* piecesOf(texts: readonly LongText[]): Generator<LongText> {
  for (const { path, text } of texts) {
    for (let start = 0; start < text.length; start += PIECE) {
      yield { path, text: text.slice(start, start + PIECE) }
    }
  }
}

/** Joins the pieces that have come, and puts the texts back into their message. */
export class LongTexts {
  #texts: { path: readonly string[]; pieces: string[] }[] = []

  add({ path, text }: LongText): void {
    const last = this.#texts.at(-1)
    if (last && last.path.join('\n') === path.join('\n')) last.pieces.push(text)
    else this.#texts.push({ path, pieces: [text] })
  }

  putBack(message: object): void {
    for (const { path, pieces } of this.#texts) {
      let holder = message as Record<string, unknown>
      for (const key of path.slice(0, -1)) holder = holder[key] as typeof holder
      holder[path.at(-1) ?? ''] = pieces.join('')
    }
    this.#texts = []
  }

  /** The document that sent them is gone. */
  clear(): void {
    this.#texts = []
  }
}

/** Answers whose long texts the page has yet to ask for. */
export class LongAnswers {
  readonly #waiting = new Map<number, Iterator<LongText>>()
  #last = 0

  keep(answer: RuntimeAnswer): RuntimeAnswer {
    const texts: LongText[] = []
    const short = takeOut(answer, texts) as RuntimeAnswer
    if (texts.length === 0) return answer
    this.#last += 1
    this.#waiting.set(this.#last, piecesOf(texts))
    return { ...short, more: this.#last }
  }

  /** The next piece, until there is none. */
  next(id: number): LongText | undefined {
    const { done, value } = this.#waiting.get(id)?.next() ?? { done: true, value: undefined }
    if (done) this.#waiting.delete(id)
    return value
  }

  clear(): void {
    this.#waiting.clear()
  }
}
