/**
 * What is too large for one frame of a channel. Answers are kept as their JSON text and read in parts;
 * uploads come in pieces. Each belongs to the device that asked, and nobody keeps one for long.
 */

import { randomUUID } from 'node:crypto'
import { fieldsOf } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { type StagedPart, TRANSFER_LIMITS } from '@zarvo/contracts/daemon/content/file-channel'
import { isChannelId } from '@zarvo/contracts/relay'
import { type ChannelDevice, ChannelRefusal, invalidRequest } from './channel-method.ts'

interface Kept<Content> {
  device: string
  content: Content
  late: NodeJS.Timeout
}

/** Things of devices by their ids, each for a while and only so many of one device. */
class Shelf<Content> {
  readonly #kept = new Map<string, Kept<Content>>()
  readonly #most: number
  readonly #life: number

  constructor(most: number, life: number) {
    this.#most = most
    this.#life = life
  }

  put(id: string, device: string, content: Content): void {
    this.drop(id)
    const own = [...this.#kept].filter(([, kept]) => kept.device === device)
    // The oldest was left behind by a request that nobody waits for any more.
    const [oldest] = own
    if (oldest && own.length >= this.#most) this.drop(oldest[0])
    const late = setTimeout(() => this.drop(id), this.#life).unref()
    this.#kept.set(id, { device, content, late })
  }

  get(id: unknown, device: string): Content | undefined {
    const kept = typeof id === 'string' ? this.#kept.get(id) : undefined
    return kept?.device === device ? kept.content : undefined
  }

  drop(id: string): void {
    clearTimeout(this.#kept.get(id)?.late)
    this.#kept.delete(id)
  }
}

const { inlineBytes, stagedBytes, partUnits, transfers, transferMs, uploads, uploadMs } =
  TRANSFER_LIMITS

export class StagedAnswers {
  readonly #texts = new Shelf<string>(transfers, transferMs)

  /** The answer itself, or the name under which its text is read. */
  stage(answer: unknown, device: ChannelDevice): unknown {
    const text = JSON.stringify(answer)
    const size = Buffer.byteLength(text)
    if (size <= inlineBytes) return answer
    if (size > stagedBytes) throw new ChannelRefusal('The answer is too large.', 'too-large')
    const transfer = randomUUID()
    this.#texts.put(transfer, device.key, text)
    return { transfer, size }
  }

  read(params: unknown, device: ChannelDevice): StagedPart {
    const { transfer, offset } = fieldsOf(params)
    if (!isWhole(offset, 0)) throw invalidRequest()
    const text = this.#texts.get(transfer, device.key)
    if (text === undefined)
      throw new ChannelRefusal('This answer is not kept any more.', 'not-found')
    const end = offset + partUnits
    if (end < text.length) return { chunk: text.slice(offset, end), next: end }
    this.#texts.drop(String(transfer))
    return { chunk: text.slice(offset), next: null }
  }
}

interface Upload<Piece> {
  pieces: Piece[]
  received: number
  size: number
}

/** Collects what a device sends in pieces, in their order. */
export class Uploads<Piece extends { length: number }> {
  readonly #uploads = new Shelf<Upload<Piece>>(uploads, uploadMs)

  /** Answers how much there is by now. */
  add(params: unknown, piece: Piece, most: number, device: ChannelDevice): number {
    const { upload: id, offset, size } = fieldsOf(params)
    if (!isChannelId(id) || !isWhole(offset, 0) || !isWhole(size, 1)) throw invalidRequest()
    if (size > most) throw new ChannelRefusal('This is too large.', 'too-large')
    if (offset === 0) this.#uploads.put(id, device.key, { pieces: [], received: 0, size })
    const upload = this.#uploads.get(id, device.key)
    if (upload?.received !== offset || upload.size !== size || offset + piece.length > size) {
      throw invalidRequest()
    }
    upload.pieces.push(piece)
    upload.received += piece.length
    return upload.received
  }

  /** What was sent completely, which is then the caller's alone. */
  take(id: unknown, device: ChannelDevice): Piece[] | undefined {
    const upload = this.#uploads.get(id, device.key)
    if (upload?.received !== upload?.size) return undefined
    this.#uploads.drop(String(id))
    return upload?.pieces
  }
}
