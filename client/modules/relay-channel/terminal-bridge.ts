/**
 * The terminals of another computer for the view that shows this computer's own: the same snapshots,
 * deliveries and keys, over a channel. The other computer decides who types and what size counts.
 */

import { fieldsOf, jsonObject, jsonObjects } from '@zarvo/basics/json'
import {
  ENVIRONMENT_WORK_ID,
  TERMINAL_CHANNEL_LIMITS,
  TERMINAL_CHANNEL_METHODS,
} from '@zarvo/contracts/daemon'
import type { RemoteTerminal } from '@zarvo/contracts/daemon/content/terminal-channel'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import {
  TERMINAL_LEASE_MS,
  type TerminalEvent,
  type TerminalRecord,
  type TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import type { DesktopTerminals } from '../daemon-bridge/index.ts'
import { bytesBase64 } from '../file-data/index.ts'
import { RelayChannelError } from './error.ts'
import { randomId } from './random-id.ts'
import type { RelayConnection } from './relay-connection.ts'
import { readStaged } from './staged.ts'

/**
 * Measured in character cells; attaching, starting and resizing each send both numbers.
 */
interface Size {
  cols: number
  rows: number
}

/** Words a failure for the person; without one, something unforeseen happened. */
export type Describe = (error?: RelayChannelError) => string

export interface RelayTerminalBridge extends DesktopTerminals {
  /** Puts an image into a file on the terminal's computer, and answers its path. */
  attachImage(
    target: TerminalSubscription,
    image: { type: string; data: Uint8Array },
  ): Promise<ServiceResult<string>>
}

/**
 * Stands in where a listed terminal has no size of its own, and by default for attaching one that
 * was never resized through this bridge.
 */
const USUAL: Size = { cols: 80, rows: 24 }
/** Pieces of an image that are on the way at once. */
const UPLOAD_WINDOW = 4

const method = TERMINAL_CHANNEL_METHODS

/** A listed terminal as views read it. */
export function terminalInfo(terminal: RemoteTerminal): TerminalRecord & { workId: string } {
  // Exit code and signal are left out as keys when undefined, yet an exit code of 0 is kept, since
  // the test is against undefined and not for truth.
  const { id, title, directory, shell, agent, running, exitCode, signal } = terminal
  return {
    id,
    workId: ENVIRONMENT_WORK_ID,
    directory,
    shell: shell ?? agent?.providerName ?? 'Terminal',
    title,
    cols: terminal.cols ?? USUAL.cols,
    rows: terminal.rows ?? USUAL.rows,
    running,
    ...(exitCode !== undefined && { exitCode }),
    ...(signal !== undefined && { signal }),
  }
}

/** Starts again a terminal whose program has ended; one that runs is left as it is. */
export async function startTerminal(
  connection: Pick<RelayConnection, 'request'>,
  id: string,
  { cols, rows }: Size,
  contentToken?: string,
): Promise<RemoteTerminal> {
  // Spreading `false` adds nothing, so the key goes out only when a token was given.
  const token = contentToken !== undefined && { contentToken }
  const answer = await connection.request(method.start, { id, cols, rows, ...token })
  return fieldsOf(answer).terminal as RemoteTerminal
}

/**
 * Requests that fail come back as `ok: false` with worded text instead of rejecting, while a
 * subscription reports its failures to the listener as events. The `sizes` map links two methods:
 * `resize` writes it and `subscribe` reads it.
 */
export function relayTerminalBridge(
  connection: RelayConnection,
  describe: Describe,
  initial = () => USUAL,
): RelayTerminalBridge {
  /** What each terminal was last sized to, for when it is shown again. */
  const sizes = new Map<string, Size>()

  // The await has to stay inside the try: a returned promise that rejects later would slip past
  // the catch.
  async function result<Value>(work: () => Promise<Value>): Promise<ServiceResult<Value>> {
    try {
      return { ok: true, value: await work() }
    } catch (failure) {
      return { ok: false, error: worded(failure) }
    }
  }

  // Any other kind of error reaches `describe` as undefined, which words it as unforeseen.
  const worded = (failure: unknown) =>
    describe(failure instanceof RelayChannelError ? failure : undefined)

  const send = (name: string, params: object) =>
    result(async () => {
      await connection.request(name, params)
      return null
    })

  // Nothing is sent: the refusal is built here, marked as answered, and worded like one from the
  // other computer.
  const refuse = async (sentence: string) =>
    ({
      ok: false,
      error: describe(new RelayChannelError('refused', sentence, 'not-associated', true)),
    }) as const

  // Made up on this device without a request, so acquiring and renewing both just count a new term
  // from now. `write` and `resize` ignore the lease that they are handed.
  const lease = async () =>
    ({ ok: true, value: { id: 'phone', expiresAt: Date.now() + TERMINAL_LEASE_MS } }) as const

  return {
    profiles: async () => ({ ok: true, value: [] }),
    list: () =>
      result(async () => {
        const answer = await connection.request(method.list)
        // A long list comes as a `transfer` to fetch in parts through `method.chunk`; any other
        // answer passes through unchanged.
        const { terminals } = fieldsOf(await readStaged(connection, method.chunk, answer))
        return (jsonObjects(terminals) as unknown as RemoteTerminal[]).map(terminalInfo)
      }),
    create: () => refuse('Start terminals on the computer.'),
    terminate: () => refuse('End terminals on the computer.'),

    subscribe(target, listener) {
      const { id } = target
      // `initial` is called at each subscription to a terminal without a remembered size, so it
      // can give a different size each time.
      const { cols, rows } = sizes.get(id) ?? initial()
      const end = (type: 'error' | 'unavailable', failure: RelayChannelError) =>
        listener({ ...target, type, error: describe(failure) } as TerminalEvent)
      const subscription = connection.subscribe(
        method.attach,
        { id, cols, rows },
        (event) => {
          if (!jsonObject(event)) return
          // The target is spread last, so its fields win over those of the same name in the event.
          if (!('error' in event)) return listener({ ...event, ...target } as TerminalEvent)
          const cause = typeof event.cause === 'string' ? event.cause : undefined
          const failure = new RelayChannelError('refused', String(event.error), cause, true)
          // An event with cause 'interrupted' becomes 'error'; one with another cause, or none,
          // becomes 'unavailable'.
          end(cause === 'interrupted' ? 'error' : 'unavailable', failure)
        },
        (failure) => {
          // An end without a failure is not reported to the listener.
          if (!failure) return
          const isPassing = failure.cause === 'interrupted' || failure.code === 'closed'
          end(isPassing ? 'error' : 'unavailable', failure)
        },
      )
      return () => subscription.cancel()
    },

    // The other computer gives control to whoever types there.
    acquire: lease,
    renew: lease,
    release: async () => ({ ok: true, value: null }),
    write: ({ id }, _, data) => send(method.input, { id, data }),
    resize({ id }, _, cols, rows) {
      // Kept before the request and whatever its outcome, so the next subscription attaches at
      // this size.
      sizes.set(id, { cols, rows })
      return send(method.resize, { id, cols, rows })
    },
    acknowledge: ({ id }, delivery) => send(method.ack, { id, delivery }),

    attachImage: ({ id }, { type, data }) =>
      result(async () => {
        // Ties the pieces of one image together; every call takes a new one.
        const upload = randomId()
        const size = data.byteLength
        const { uploadPartBytes } = TERMINAL_CHANNEL_LIMITS
        // Where each piece starts. If a piece held 1000 bytes, an image of 2500 would give 0, 1000
        // and 2000. An empty image gives no offsets, so nothing is sent and the call ends as
        // 'failed' below.
        const offsets = Array.from(
          { length: Math.ceil(size / uploadPartBytes) },
          (_, piece) => piece * uploadPartBytes,
        )
        let path: unknown
        while (offsets.length > 0) {
          // `splice` removes the offsets it takes, which ends the loop: ten pieces go as 4, 4 and
          // 2. A window starts only once the one before is fully answered, and one failed piece
          // stops those after it.
          const answers = await Promise.all(
            offsets.splice(0, UPLOAD_WINDOW).map((offset) => {
              // `subarray` stops at the end of the data, so the last piece may be shorter.
              const piece = bytesBase64(data.subarray(offset, offset + uploadPartBytes))
              return connection.request(method.upload, {
                id,
                upload,
                offset,
                size,
                type,
                data: piece,
              })
            }),
          )
          // Each window overwrites this, so what remains is the answer to the piece with the
          // highest offset.
          path = fieldsOf(answers.at(-1)).path
        }
        if (typeof path !== 'string') throw new RelayChannelError('failed')
        return path
      }),
  }
}
