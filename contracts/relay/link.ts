/**
 * The one connection of an environment, on which the relay carries all its channels. A binary message
 * is a byte for its kind, the channel's id and the content; texts are heartbeats and news.
 */

import { fieldsOf } from '@zarvo/basics/json'

const LINK = {
  /** A device opened a channel. */
  open: 1,
  /** What passes unchanged between device and environment. */
  data: 2,
  /** Two bytes of a close code, and the reason. */
  close: 3,
  /** Four bytes: so much more may be sent to the device. */
  credit: 4,
} as const
export type LinkKind = keyof typeof LINK

/** What may be on the way to one device, in bytes, so that one that stalls holds up no other. */
export const LINK_CREDIT = 524_288

const ID_BYTES = 16
const HEAD = 1 + ID_BYTES

export interface LinkMessage {
  kind: LinkKind
  /** The channel's id, one character for each byte. */
  channel: string
  content: Uint8Array
}

export function linkMessage(
  kind: LinkKind,
  channel: string,
  content: Uint8Array = new Uint8Array(),
): Uint8Array<ArrayBuffer> {
  const message = new Uint8Array(HEAD + content.byteLength)
  message[0] = LINK[kind]
  for (let at = 0; at < ID_BYTES; at += 1) message[1 + at] = channel.charCodeAt(at)
  message.set(content, HEAD)
  return message
}

/** Nothing when the bytes are no such message. */
export function readLinkMessage(bytes: Uint8Array): LinkMessage | undefined {
  const kind = KINDS[bytes[0] ?? 0]
  if (!kind || bytes.byteLength < HEAD) return undefined
  const channel = String.fromCharCode(...bytes.subarray(1, HEAD))
  return { kind, channel, content: bytes.subarray(HEAD) }
}

const KINDS = Object.fromEntries(
  Object.entries(LINK).map(([kind, byte]) => [byte, kind]),
) as Partial<Record<number, LinkKind>>

/** What a text tells the environment; nothing when it tells nothing. */
export function readNews(text: string): unknown {
  try {
    return fieldsOf(JSON.parse(text)).type
  } catch {
    return undefined
  }
}

export interface LinkClose {
  code: number
  reason: string
}

export function closeContent({ code, reason }: LinkClose): Uint8Array {
  const text = new TextEncoder().encode(reason)
  return Uint8Array.of(code >> 8, code & 0xff, ...text)
}

export function readClose(content: Uint8Array): LinkClose {
  const [high = 0, low = 0] = content
  return { code: (high << 8) | low, reason: new TextDecoder().decode(content.subarray(2)) }
}

export function creditContent(bytes: number): Uint8Array {
  const content = new Uint8Array(4)
  new DataView(content.buffer).setUint32(0, bytes)
  return content
}

export function readCredit(content: Uint8Array): number {
  if (content.byteLength !== 4) return 0
  return new DataView(content.buffer, content.byteOffset, 4).getUint32(0)
}
