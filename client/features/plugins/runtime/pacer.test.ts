/*
 * Checks the order and the pace in which the pacer hands on messages, with a faked clock that
 * moves only where a test advances it. One test counts messages, the other weighs them by cost.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMessagePacer } from './pacer.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('messages wait for their second, and none overtakes another', () => {
  const handled: number[] = []
  const overflow = vi.fn()
  const pacer = createMessagePacer<number>({
    handle: (message) => handled.push(message),
    overflow,
    perSecond: 3,
    backlog: 5,
  })
  // 1 to 3 use up the share, 4 to 8 fill the backlog of five, and 9 overflows.
  for (let message = 1; message <= 9; message++) pacer.push(message)
  expect([handled, pacer.waiting(), overflow.mock.calls.length]).toEqual([[1, 2, 3], 5, 1])
  vi.advanceTimersByTime(1000)
  expect(handled).toEqual([1, 2, 3, 4, 5, 6])
  vi.advanceTimersByTime(999)
  // One millisecond before the next share, 10 has to queue behind 7 and 8.
  pacer.push(10)
  expect(handled).toHaveLength(6)
  vi.advanceTimersByTime(1)
  expect(handled.slice(6)).toEqual([7, 8, 10])

  pacer.push(11)
  pacer.dispose()
  pacer.push(12)
  vi.advanceTimersByTime(5000)
  expect(handled).toHaveLength(9)
})

test('a heavy message takes the share of several', () => {
  const handled: number[] = []
  const pacer = createMessagePacer<number>({
    handle: (message) => handled.push(message),
    overflow: vi.fn(),
    cost: (message) => message,
    perSecond: 10,
  })
  // 6 leaves some share, so 7 still passes and brings the sum to 13; 1 has to wait. In the next
  // second 1 and 12 make 13 again, and 2 waits.
  for (const message of [6, 7, 1, 12, 2]) pacer.push(message)
  expect(handled).toEqual([6, 7])
  vi.advanceTimersByTime(1000)
  expect(handled).toEqual([6, 7, 1, 12])
  vi.advanceTimersByTime(1000)
  expect(handled).toEqual([6, 7, 1, 12, 2])
})
