/**
 * The event streams on which devices hear what changed for their account. A line only says where to
 * look; after a gap a device takes everything as changed.
 */

import type { ServerResponse } from 'node:http'
import type { CommittedChange } from '@zarvo/content-engine'
import type { CloudStores } from './index.ts'

export type AccountEvent =
  | { type: 'store'; storeId: string; sequence: number }
  /** Stores came or went. */
  | { type: 'stores' }
  /** The person's name, address or picture. */
  | { type: 'account' }
  /** The device was removed from the account; nothing follows. */
  | { type: 'removed' }

/** A blank line so often keeps the connection open and shows both ends that it is. */
const PULSE = 20_000

/** Who listens: a person's device. */
export interface Listener {
  /** The person's identity. */
  subject: string
  accountId: string
  deviceId: string
}

interface Stream extends Listener {
  response: ServerResponse
  /** The last position told of each store. */
  told: Map<string, number>
}

export class Streams {
  readonly #streams = new Set<Stream>()
  readonly #pulse = setInterval(() => {
    for (const { response } of this.#streams) response.write('\n')
  }, PULSE)

  constructor(readonly stores: CloudStores) {}

  open(listener: Listener, response: ServerResponse): void {
    // The device may have gone while others had their turn.
    if (response.destroyed) return
    const told = this.stores.positionsOf(listener.accountId)
    const stream: Stream = { ...listener, response, told }
    startLines(response)
    this.#streams.add(stream)
    response.on('close', () => this.#streams.delete(stream))
  }

  tell(accountId: string, event: AccountEvent): void {
    for (const stream of this.#streams) {
      if (stream.accountId === accountId) writeLine(stream.response, event)
    }
  }

  /** Ends a person's streams, whose devices then have to prove themselves anew. */
  hangUp(subject: string): void {
    for (const response of this.#take((stream) => stream.subject === subject)) response.end()
  }

  /** Tells a removed device so and hangs up. */
  remove(deviceId: string): void {
    for (const response of this.#take((stream) => stream.deviceId === deviceId)) {
      endWithRemoved(response)
    }
  }

  /** Tells the devices that follow a store of a change in it. */
  moved({ storeId, sequence }: CommittedChange): void {
    const accounts = this.stores.accountsOf(storeId)
    for (const { accountId, response, told } of this.#streams) {
      if (!accounts.includes(accountId) || (told.get(storeId) ?? 0) >= sequence) continue
      told.set(storeId, sequence)
      writeLine(response, { type: 'store', storeId, sequence })
    }
  }

  /** Tells every device which of its stores have moved since it last heard. */
  look(): void {
    const positions = new Map<string, Map<string, number>>()
    for (const { accountId, response, told } of this.#streams) {
      const present = positions.get(accountId) ?? this.stores.positionsOf(accountId)
      positions.set(accountId, present)
      for (const [storeId, sequence] of present) {
        if (told.get(storeId) === sequence) continue
        told.set(storeId, sequence)
        writeLine(response, { type: 'store', storeId, sequence })
      }
    }
  }

  close(): void {
    clearInterval(this.#pulse)
    for (const response of this.#take(() => true)) response.end()
  }

  /** Lets go of streams that end: nothing may be written after that. */
  #take(which: (stream: Stream) => boolean): ServerResponse[] {
    const ending = [...this.#streams].filter(which)
    for (const stream of ending) this.#streams.delete(stream)
    return ending.map(({ response }) => response)
  }
}

/** The whole stream of a device that was removed while it was away. */
export function endWithRemoved(response: ServerResponse): void {
  if (!response.headersSent) startLines(response)
  writeLine(response, { type: 'removed' })
  response.end()
}

function startLines(response: ServerResponse): void {
  response.writeHead(200, { 'content-type': 'application/x-ndjson' })
  response.flushHeaders()
}

function writeLine(response: ServerResponse, event: AccountEvent): void {
  response.write(`${JSON.stringify(event)}\n`)
}
