/**
 * The thread that reads what programs print when they print much. The system hands that out in small
 * pieces and has the reader wait for each, which would hold up the keys of all terminals.
 */

import { readSync } from 'node:fs'
import type { MessagePort } from 'node:worker_threads'

/** A terminal that is to be read while much comes. */
export interface ReadingOrder {
  terminal: number
  /** It stays open until the end of the reading is told. */
  file: number
  /** At `STOP`, anything but 0 ends the reading; at `UNHEARD` stands how many bytes are on their way. */
  control: Int32Array<SharedArrayBuffer>
}

/** Without output, the reading has ended. */
export interface ReadingNews {
  terminal: number
  output?: Uint8Array<ArrayBuffer>
}

export const STOP = 0
export const UNHEARD = 1

/** What the system gives at once, more or less, when there is more. In bytes. */
export const FULL_PIECE = 2048
const MOST_AT_ONCE = 65_536
const MOST_UNHEARD = 1024 * 1024

/** How long output is gathered before it is passed on, in milliseconds. */
const GATHER = 2
/** How long to look for more without a rest, and the rest after that. */
const SOON = 0.1
const REST = 0.05

export function serveReading(port: MessagePort): void {
  // An empty terminal is told by a failure, of which there are many.
  Error.stackTraceLimit = 0
  const orders = new Set<ReadingOrder>()
  let next: NodeJS.Immediate | undefined

  function turn() {
    next = undefined
    for (const order of orders) {
      const { terminal, control } = order
      if (Atomics.load(control, UNHEARD) > MOST_UNHEARD) {
        Atomics.wait(control, STOP, 0, GATHER)
        continue
      }
      const output = read(order)
      // It is not here any more once it is sent.
      const { length } = output
      if (length > 0) {
        Atomics.add(control, UNHEARD, length)
        port.postMessage({ terminal, output } satisfies ReadingNews, [output.buffer])
      }
      if (length >= FULL_PIECE && Atomics.load(control, STOP) === 0) continue
      orders.delete(order)
      port.postMessage({ terminal } satisfies ReadingNews)
    }
    if (orders.size > 0) next = setImmediate(turn)
  }

  port.on('message', (order: ReadingOrder) => {
    orders.add(order)
    next ??= setImmediate(turn)
  })
}

function read({ file, control }: ReadingOrder): Uint8Array<ArrayBuffer> {
  const output = new Uint8Array(MOST_AT_ONCE)
  const end = performance.now() + GATHER
  let length = 0
  let lastRead = 0
  while (length < MOST_AT_ONCE && Atomics.load(control, STOP) === 0) {
    const now = performance.now()
    if (now > end) break
    try {
      const read = readSync(file, output, length, MOST_AT_ONCE - length, null)
      if (read === 0) break
      length += read
      lastRead = now
    } catch (failure) {
      // In all other cases the terminal is closed.
      if ((failure as NodeJS.ErrnoException).code !== 'EAGAIN') break
      if (now - lastRead > SOON) Atomics.wait(control, STOP, 0, REST)
    }
  }
  // Little output would keep the room of much.
  return length < FULL_PIECE ? output.slice(0, length) : output.subarray(0, length)
}
