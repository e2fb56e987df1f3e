import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { contentId } from '@zarvo/contracts/daemon/content/identity'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'

const MOST_DESKS = 64

/** Reads a line that announces saves of one store; nothing when it is no such line. */
export function parseExecutionWatchLine(value: unknown): ContentAnnouncement | undefined {
  if (!jsonObject(value) || value.type !== 'content') return
  if (!onlyKeys(value, ['type', 'storeId', 'workIds', 'after', 'cursor'])) return
  const { storeId, workIds, after, cursor } = value
  if (!Array.isArray(workIds) || workIds.length < 1 || workIds.length > MOST_DESKS) return
  try {
    const announcement: ContentAnnouncement = {
      type: 'content',
      storeId: contentId(storeId),
      workIds: workIds.map(contentId),
    }
    if (after === undefined && cursor === undefined) return announcement
    return isPosition(after) && isPosition(cursor) && cursor > after
      ? { ...announcement, after, cursor }
      : undefined
  } catch {
    // An id that is none makes the line one that is not recognized.
  }
}

function isPosition(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0
}
