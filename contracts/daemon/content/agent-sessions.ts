/**
 * How agent sessions are listed, on a server and on this device alike: newest first, by one text key
 * that is also the cursor between pages, so that the pages of several servers merge by comparing it.
 */

import type { DeskReference } from './identity.ts'

/** How many sessions a page holds. */
export const AGENT_SESSION_PAGE = {
  /** The first page of a group. */
  first: 10,
  /** Each page after it. */
  more: 50,
  /** The most that one request may ask for. */
  max: 200,
} as const

interface ListedSession {
  id: string
  createdAt?: string
}

/** The largest time that a date can hold. */
const LAST_TIME = 8_640_000_000_000_000

/** Sessions without a readable date come after all others. */
export function sessionOrderKey({ id, createdAt }: ListedSession): string {
  const time = createdAt ? Date.parse(createdAt) : NaN
  const age = Number.isNaN(time) ? 'z' : String(LAST_TIME - Math.max(time, 0)).padStart(16, '0')
  return `${age}\0${id}`
}

/**
 * The sessions that follow a cursor, with the next cursor when more remain. A session created between
 * two reads sorts before every cursor and so never moves the later pages.
 */
export function sessionPage<Session extends ListedSession>(
  sessions: readonly Session[],
  after: string | undefined,
  limit: number,
): { sessions: Session[]; next?: string } {
  const following = sessions
    .map((session) => ({ key: sessionOrderKey(session), session }))
    .filter(({ key }) => after === undefined || key > after)
    .sort((one, other) => (one.key < other.key ? -1 : 1))
  const page = following.slice(0, limit)
  const last = page.at(-1)
  return {
    sessions: page.map(({ session }) => session),
    ...(last && following.length > page.length && { next: last.key }),
  }
}

/** The Desks that a session worked in, each once: where it was started, then the latest first. */
export function sessionDesks(
  activity: readonly DeskReference[],
  from?: DeskReference,
): DeskReference[] {
  const desks = new Map<string, DeskReference>()
  for (const { storeId, workId } of from ? [from, ...activity] : activity) {
    const key = `${storeId} ${workId}`
    if (!desks.has(key)) desks.set(key, { storeId, workId })
  }
  return [...desks.values()]
}
