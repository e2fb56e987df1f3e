/** Reads what clients send to the service over HTTP. */

import type { IncomingMessage } from 'node:http'

/**
 * The largest request: the save of a text file of the largest size, which carries the text twice, with
 * every line end written as two characters.
 */
export const MAX_BODY_BYTES = 72 * 1024 * 1024

/** A request's JSON and its size in bytes; nothing when it is larger than the limit or no JSON. */
export async function readJsonBody(
  request: IncomingMessage,
  limit: number,
): Promise<{ json: unknown; bytes: number } | undefined> {
  const pieces: Buffer[] = []
  let bytes = 0
  try {
    for await (const piece of request as AsyncIterable<Buffer>) {
      bytes += piece.length
      // The rest is read all the same: a client that is cut off while sending hears no answer.
      if (bytes <= limit) pieces.push(piece)
    }
    if (bytes <= limit) return { json: JSON.parse(Buffer.concat(pieces).toString('utf8')), bytes }
  } catch {
    // The client left in the middle, or what it sent does not parse.
  }
  return undefined
}
