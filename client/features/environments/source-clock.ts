/**
 * Orders the reads of the opened folder's session: a read that began before the last change of it is
 * never taken for a newer one.
 */

import type { SourceSession } from '@zarvo/contracts/daemon/workspace-events'

export function createSourceClock(isHeld: () => boolean) {
  let moment = 0
  let observedAt = 0
  let invalidatedAt = 0
  let reading: { began: number; session: Promise<SourceSession> } | undefined

  return {
    /** The session that is held was read after everything that is known to have changed. */
    observedSource(): void {
      observedAt = ++moment
    },
    invalidateSource(): void {
      invalidatedAt = ++moment
    },
    sourceStale: (): boolean => !isHeld() || observedAt <= invalidatedAt,
    /** Shares a read that is under way, unless something changed after it began. */
    readSource(fetch: () => Promise<SourceSession>): Promise<SourceSession> {
      if (reading && reading.began > invalidatedAt) return reading.session
      const own = { began: ++moment, session: fetch() }
      reading = own
      const settled = () => {
        if (reading === own) reading = undefined
      }
      own.session.then(settled, settled)
      return own.session
    },
  }
}
