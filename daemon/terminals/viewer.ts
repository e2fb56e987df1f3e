/**
 * One view that follows a terminal. It gets as much as it keeps up with: what it has not drawn yet is
 * bounded, and where it fell too far behind, it goes on from a picture of the screen.
 */

import type {
  TerminalControl,
  TerminalDelivery,
  TerminalOutput,
  TerminalRecord,
} from '@zarvo/contracts/daemon/terminals'
import { type OutputLog, piecesOf } from './output-log.ts'
import type { Picture } from './screen.ts'

/** What a view may have left to draw. */
export interface Room {
  units: number
  deliveries: number
}

/** Enough to keep it busy, little enough that a key's echo is soon there. */
const MOST_UNDRAWN: Room = { units: 262_144, deliveries: 64 }

/** A view that cannot keep up sees the screen so often, in milliseconds. */
const GLANCE = 100
/** And sooner where the program seems to be done. */
const PAUSE = 15
/** After so much silence it also gets what has scrolled by. */
const SILENCE = 200

type Sent = TerminalDelivery | TerminalControl

/** Brings something to the view. */
export type Send = (event: Sent) => void

/** The terminal, as far as its views need it. */
export interface Followed {
  log: OutputLog
  /** When something was last printed, in the time of `performance`. */
  lastOutput: number
  picture(history: boolean): Promise<Picture>
  record(): TerminalRecord
}

type Delivery = { sequence: number } & TerminalOutput

export class Viewer {
  readonly #terminal: Followed
  readonly #ready: () => void
  readonly #room: Room
  /** The sizes of what the view has not drawn, the oldest first. */
  readonly #undrawn: number[] = []
  #undrawnUnits = 0
  /** How many deliveries were sent. */
  #sent = 0
  /** What is left to send of a picture. */
  #pieces: Delivery[] = []
  /** The output that it gets next; none while a picture is being made. */
  #next: number | undefined
  #lacksHistory = false
  #lastPicture = 0
  #timer: NodeJS.Timeout | undefined
  #isClosed = false
  readonly send: Send
  /** Whether the view has been sent the whole screen once. */
  isReady = false

  /** `ready` hears when that is so. */
  constructor(terminal: Followed, send: Send, ready: () => void, room = MOST_UNDRAWN) {
    this.#terminal = terminal
    this.#room = room
    this.send = send
    this.#ready = ready
    void this.#begin(true)
  }

  /** Sends what there is and the view has room for. */
  pump(): void {
    while (!this.#isClosed && this.#hasRoom()) {
      const piece = this.#pieces.shift()
      if (piece) {
        this.#deliver(piece)
        if (this.#pieces.length === 0 && !this.isReady) {
          this.isReady = true
          this.#ready()
        }
        continue
      }
      if (this.#next === undefined) return
      const { log } = this.#terminal
      if (this.#next < log.first) return this.#catchUp()
      const output = log.at(this.#next)
      if (!output) return this.#completeLater()
      this.#deliver({ ...output, sequence: this.#next })
      this.#next += 1
    }
  }

  /** The view has drawn everything up to this delivery. */
  acknowledge(delivery: number): void {
    const drawn = delivery - (this.#sent - this.#undrawn.length)
    for (const units of this.#undrawn.splice(0, Math.max(drawn, 0))) this.#undrawnUnits -= units
    this.pump()
  }

  close(): void {
    this.#isClosed = true
    clearTimeout(this.#timer)
  }

  #hasRoom(): boolean {
    const { units, deliveries } = this.#room
    return this.#undrawnUnits < units && this.#undrawn.length < deliveries
  }

  #deliver(delivery: Delivery): void {
    const units = 'data' in delivery ? delivery.data.length : 0
    this.#undrawn.push(units)
    this.#undrawnUnits += units
    this.#sent += 1
    this.send({ ...delivery, delivery: this.#sent })
  }

  /** Output is printed faster than the view draws it: it sees the screen now and then. */
  #catchUp(): void {
    const next = Math.min(this.#lastPicture + GLANCE, this.#terminal.lastOutput + PAUSE)
    this.#later(next - performance.now(), () => this.#begin(false))
  }

  /** Once the program is silent, there is time for all that went by. */
  #completeLater(): void {
    if (!this.#lacksHistory) return
    this.#later(this.#terminal.lastOutput + SILENCE - performance.now(), () => {
      if (performance.now() < this.#terminal.lastOutput + SILENCE) this.pump()
      else void this.#begin(true)
    })
  }

  #later(delay: number, work: () => unknown): void {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(work, Math.max(delay, 0))
  }

  /** Has the view begin anew, from what the screen shows. */
  async #begin(history: boolean): Promise<void> {
    this.#next = undefined
    const sequence = this.#terminal.log.last
    const { text, cols, rows } = await this.#terminal.picture(history)
    const terminal = { ...this.#terminal.record(), cols, rows }
    const pieces = piecesOf(text)
    this.#pieces = pieces.map((data, index) => ({
      type: 'snapshot',
      sequence,
      reset: index === 0,
      complete: index === pieces.length - 1,
      data,
      terminal,
    }))
    this.#next = sequence + 1
    this.#lacksHistory = !history
    this.#lastPicture = performance.now()
    this.pump()
  }
}
