/** How typed and pasted text is cut for sending. */
import { cutText } from '@zarvo/basics/text'

/** The most UTF-16 units that are sent at once. */
export const CHUNK_UNITS = 4096

/** Control sequences are shorter than this; what is longer is pasted text. */
const SEQUENCE_UNITS = 64

/** One whole control sequence: with parameters, of two or three characters, or a string with its end. */
const SEQUENCE = /^\x1b(?:\[[0-?]*[ -/]*[@-~]|O[^]|[\]P_^X][^]*?(?:\x07|\x1b\\)|[^[O\]P_^X])/

/** Parts of a text that cut neither a character nor a control sequence in two. */
export function inputChunks(text: string): string[] {
  const chunks: string[] = []
  for (let rest = text; rest; rest = rest.slice(chunks.at(-1)!.length)) {
    const chunk = cutText(rest, CHUNK_UNITS)
    chunks.push(chunk.length < rest.length ? withoutHalfSequence(chunk) : chunk)
  }
  return chunks
}

function withoutHalfSequence(chunk: string): string {
  const escape = chunk.lastIndexOf('\x1b')
  const isFar = chunk.length - escape > SEQUENCE_UNITS
  return escape <= 0 || isFar || SEQUENCE.test(chunk.slice(escape)) ? chunk : chunk.slice(0, escape)
}

/**
 * What the pointer holds while it moves, when the text is a report of such a move: a new report with
 * the same code makes one that still waits superfluous.
 */
export function pointerMove(text: string): number | undefined {
  const [, digits] = /^\x1b\[<(\d+);\d+;\d+M$/.exec(text) ?? []
  const code = Number(digits)
  const isMove = (code & 32) !== 0
  const isWheel = (code & 64) !== 0
  return isMove && !isWheel ? code : undefined
}
