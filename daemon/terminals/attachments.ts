/** Which of the person's other devices show which terminals. */

import { MINUTE } from '@zarvo/basics/time'
import type { RemoteTerminalCause } from '@zarvo/contracts/daemon/content/terminal-channel'
import type { ExecutionTerminal } from '@zarvo/contracts/daemon/execution-registry'
import type { ChannelDevice } from '../base/channel-method.ts'
import type { TerminalSize } from '../launch/index.ts'
import type { Terminal } from './terminal.ts'
import type { Room, Viewer } from './viewer.ts'

/** What may be on the way to a device. */
const ROOM: Room = { units: 65_536, deliveries: 32 }

/**
 * What a device typed as its channel dropped comes on the next one, before it attaches there. So its
 * attachments count for a while longer.
 */
const GRACE = MINUTE

/** One device showing one terminal. */
export interface Attachment {
  id: string
  terminal: Terminal
  viewer: Viewer
  /** The size that the terminal had before. */
  before: TerminalSize
  /** Tells the device why it ends. */
  end(cause: RemoteTerminalCause, sentence: string): void
  /** When the device stopped to show it. */
  left?: number
}

export class Attachments {
  readonly #all = new Map<string, Attachment>()

  /** What a device shows, or showed a moment ago. */
  find(id: string, device: ChannelDevice): Attachment | undefined {
    const found = this.#all.get(placeOf(id, device))
    return found && (found.left ?? Infinity) > performance.now() - GRACE ? found : undefined
  }

  /** Shows a terminal on a device, in the device's size. Answers how to stop. */
  attach(
    record: ExecutionTerminal,
    terminal: Terminal,
    device: ChannelDevice,
    size: TerminalSize,
    send: (event: object, isLast?: boolean) => void,
  ): () => void {
    this.#forgetLeft()
    const { id, title } = record
    const place = placeOf(id, device)
    // All windows of a browser share one channel, and this one came last.
    const former = this.#all.get(place)
    if (former && former.left === undefined) {
      former.end('replaced', 'Another window of this device shows the terminal now.')
      this.#detach(former)
    }
    const { cols, rows } = terminal.record()
    const viewer = terminal.follow((event) => {
      // The device keeps its own account of who types.
      if (event.type === 'control') return
      // It knows the terminal by its record.
      const isPicture = event.type === 'snapshot'
      send({ ...event, ...(isPicture && { terminal: { ...event.terminal, id, title } }) })
    }, ROOM)
    const attachment: Attachment = {
      id,
      terminal,
      viewer,
      before: former?.terminal === terminal ? former.before : { cols, rows },
      end: (cause, error) => send({ error, cause }, true),
    }
    this.#all.set(place, attachment)
    terminal.resize(size)
    return () => this.#detach(attachment)
  }

  /** Takes a terminal from all who show it. */
  end(id: string, cause: RemoteTerminalCause, sentence: string): void {
    for (const attachment of this.#all.values()) {
      if (attachment.id !== id || attachment.left !== undefined) continue
      attachment.end(cause, sentence)
      this.#detach(attachment)
    }
  }

  #detach(attachment: Attachment): void {
    if (attachment.left !== undefined) return
    const { terminal, viewer, before } = attachment
    attachment.left = performance.now()
    terminal.unfollow(viewer)
    const isShown = [...this.#all.values()].some(
      (other) => other.terminal === terminal && other.left === undefined,
    )
    if (!isShown) terminal.resize(before)
  }

  #forgetLeft(): void {
    const old = performance.now() - GRACE
    for (const [place, { left = Infinity }] of this.#all) if (left < old) this.#all.delete(place)
  }
}

const placeOf = (id: string, { key }: ChannelDevice) => `${key} ${id}`
