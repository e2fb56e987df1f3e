/**
 * Turns saved operations into what windows are told of them: a stretch of the store's change feed
 * with the Desks that it touched. Windows follow a stretch whole, so being told twice harms nothing,
 * while a Desk that is left out would stay behind.
 */

import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import type { Announcement } from '@zarvo/content-engine'

/** What clients take in one announcement. */
const MAX_DESKS = 64

/** `after` is the last position that was told before. */
export function announcedSaves(
  storeId: string,
  after: number,
  saves: readonly Announcement[],
): Required<ContentAnnouncement>[] {
  const told: Required<ContentAnnouncement>[] = []
  let from = after
  let cursor = after
  let desks = new Set<string>()

  function tell() {
    const workIds = [...desks]
    for (let start = 0; start < workIds.length; start += MAX_DESKS) {
      const part = workIds.slice(start, start + MAX_DESKS)
      told.push({ type: 'content', storeId, workIds: part, after: from, cursor })
    }
    from = cursor
    desks = new Set()
  }

  for (const { sequence, workIds } of saves) {
    const joined = new Set([...desks, ...workIds])
    if (desks.size > 0 && joined.size > MAX_DESKS) tell()
    cursor = sequence
    desks = desks.size > 0 ? joined : new Set(workIds)
  }
  if (desks.size > 0) tell()
  return told
}
