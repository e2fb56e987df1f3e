/** Who may type into a terminal and size it: one view at a time, for as long as it says that it is there. */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import { TERMINAL_LEASE_MS, type TerminalLease } from '@zarvo/contracts/daemon/terminals'

export class Control<Viewer> {
  readonly #changed: () => void
  readonly #now: () => Date
  #timer: NodeJS.Timeout | undefined
  holder: Viewer | undefined
  lease: TerminalLease | undefined

  constructor(now: () => Date, changed: () => void) {
    this.#now = now
    this.#changed = changed
  }

  /**
   * Answers a lease, or the present one for longer. Not while another view has one: windows never
   * take control away.
   */
  acquire(viewer: Viewer): TerminalLease | undefined {
    if (this.holder !== undefined && this.holder !== viewer) return undefined
    const isNew = this.holder === undefined
    this.holder = viewer
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => this.free(), TERMINAL_LEASE_MS)
    const id = this.lease?.id ?? randomUUID()
    this.lease = { id, expiresAt: this.#now().getTime() + TERMINAL_LEASE_MS }
    if (isNew) this.#changed()
    return this.lease
  }

  /** Another device types: it has control until it has been silent for long, whoever had it before. */
  take(viewer: Viewer): void {
    if (this.holder !== viewer) this.holder = this.lease = undefined
    this.acquire(viewer)
  }

  /** Refuses who does not hold this lease. */
  check(viewer: Viewer, leaseId: string): void {
    if (this.holder !== viewer || this.lease?.id !== leaseId) {
      throw new Refusal('This view does not control the terminal any more.')
    }
  }

  release(viewer: Viewer): void {
    if (this.holder === viewer) this.free()
  }

  free(): void {
    if (this.holder === undefined) return
    clearTimeout(this.#timer)
    this.holder = undefined
    this.lease = undefined
    this.#changed()
  }
}
