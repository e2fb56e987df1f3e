/*
 * Covers how sessions are ordered and handed out in pages, where the `next` of one page asks for
 * the following one. The last test gathers the Desks of one session from its activity.
 */
import { describe, expect, it } from 'vitest'
import { sessionDesks, sessionOrderKey, sessionPage } from './agent-sessions.ts'

const created = (id: string, createdAt?: string) => ({ id, ...(createdAt && { createdAt }) })
const ids = (page: { sessions: { id: string }[] }) => page.sessions.map(({ id }) => id)

describe('the order of sessions', () => {
  it('puts the newest first, equal dates by id and undated ones last', () => {
    // `soon` is no date, so `c` counts as undated and is sorted with `d` by id.
    const sessions = [
      created('d'),
      created('c', 'soon'),
      created('b', '2026-01-01T00:00:00Z'),
      created('a', '2026-01-01T00:00:00Z'),
      created('e', '2026-01-02T00:00:00Z'),
    ]
    expect(ids(sessionPage(sessions, undefined, 10))).toEqual(['e', 'a', 'b', 'c', 'd'])
  })

  it('counts times before 1970 as 1970', () => {
    // The number is the largest millisecond count a `Date` can hold; newer times need smaller keys
    // to sort first, so time zero gets all of it.
    expect(sessionOrderKey(created('a', '1969-01-01T00:00:00Z'))).toBe('8640000000000000\0a')
  })
})

describe('pages of sessions', () => {
  const at = (minute: number) => created(`s${minute}`, new Date(minute * 60_000).toISOString())
  const sessions = Array.from({ length: 25 }, (_, minute) => at(minute))

  it('reads every session once, whatever is created meanwhile', () => {
    const first = sessionPage(sessions, undefined, 10)
    // The added session is the newest; were pages counted by position, it would push the last
    // session of the first page onto the second.
    const later = [...sessions, at(99)]
    const second = sessionPage(later, first.next, 10)
    const third = sessionPage(later, second.next, 10)
    expect([...ids(first), ...ids(second), ...ids(third)]).toEqual(
      sessions.map(({ id }) => id).reverse(),
    )
    expect(third).not.toHaveProperty('next')
  })

  it('offers nothing after the last session', () => {
    // The 25 sessions fill this page exactly, so a full page alone must not promise another.
    expect(sessionPage(sessions, undefined, 25)).not.toHaveProperty('next')
    expect(sessionPage(sessions, 'zz', 10)).toEqual({ sessions: [] })
  })
})

it('lists the Desks of a session once, the one it started from first', () => {
  const desk = (workId: string) => ({ storeId: 'store', workId })
  // `b` occurs twice, and `readAt` must not reach the result.
  const activity = [desk('b'), { ...desk('a'), readAt: 1 }, desk('b')]
  expect(sessionDesks(activity, desk('a'))).toEqual([desk('a'), desk('b')])
  expect(sessionDesks(activity)).toEqual([desk('b'), desk('a')])
})
