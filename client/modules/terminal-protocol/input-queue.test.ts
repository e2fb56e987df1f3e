/*
 * Checks how input is cut into chunks, and how the queue holds, merges, sends and drops them. The
 * tests stand in for the transport: each write is recorded and stays unanswered until the test
 * settles it, so the number of writes on their way is under exact control. Most cases start with
 * all four places taken, push more text, then free one place and look at what goes out.
 */
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { expect, it, test, vi } from 'vitest'
import { inputChunks } from './input-chunks.ts'
import { TerminalInputQueue } from './index.ts'

const fine: ServiceResult = { ok: true, value: null }
const move = (x: number, code = 35) => `\x1b[<${code};${x};1M`

/** A queue whose writes a test answers one by one. */
function typing() {
  const writes: string[] = []
  const answers: ((result: ServiceResult) => void)[] = []
  const state = { isCurrent: true }
  const failed = vi.fn()
  const write = (chunk: string) => {
    writes.push(chunk)
    return new Promise<ServiceResult>((answer) => answers.push(answer))
  }
  const queue = new TerminalInputQueue(write, () => state.isCurrent, failed)
  // Settles the oldest open write. The wait of one microtask lets the queue's own handler run
  // first, so a follow-up write is already recorded when this returns.
  const answer = async (result = fine) => {
    answers.shift()?.(result)
    await Promise.resolve()
  }
  return { queue, writes, answer, failed, state }
}

/** A queue with every write on its way, so that what follows must wait. */
function busy() {
  const typed = typing()
  for (const key of 'abcd') typed.queue.push(key)
  // Only the record is cleared. The four answers stay open and still take up every place.
  typed.writes.length = 0
  return typed
}

// The lengths show where each cut falls. In the colour case the first 4096 units would end in the
// escape and its bracket, so the cut moves back to 4094 and leaves 5 + 1 units. An escape more
// than 64 units before the cut counts as pasted text, and one at the very start is cut anyway,
// since moving back would leave an empty chunk.
test.each([
  ['plain text', 'x'.repeat(10_000), [4096, 4096, 1808]],
  ['a character at the cut', `${'x'.repeat(4095)}😀.`, [4095, 3]],
  ['a colour at the cut', `${'x'.repeat(4094)}\x1b[31m!`, [4094, 6]],
  ['a lone escape at the cut', `${'x'.repeat(4095)}\x1bOP`, [4095, 3]],
  ['a whole sequence before the cut', `${'x'.repeat(4090)}\x1b[31m..`, [4096, 1]],
  ['a title at the cut', `${'x'.repeat(4080)}\x1b]0;a long title\x07`, [4080, 17]],
  ['pasted text after an escape', `${'x'.repeat(4000)}\x1b]${'y'.repeat(200)}`, [4096, 106]],
  ['nothing but one sequence', `\x1b]${'y'.repeat(5000)}`, [4096, 906]],
])('%s is cut where nothing breaks', (_case, text, lengths) => {
  const chunks = inputChunks(text)
  expect(chunks.map((chunk) => chunk.length)).toEqual(lengths)
  expect(chunks.join('')).toBe(text)
})

it('keeps what is typed in order, four writes at a time', async () => {
  const { queue, writes, answer } = busy()
  queue.push('e')
  queue.push('f')
  expect(writes).toEqual([])
  await answer()
  expect(writes).toEqual(['ef'])
})

// Code 35 has the bit 32 of a move, so 1 and 2 give way to 30. The press between them ends the
// run, and code 32 differs from 35, so 4 stays too. Code 65 has the wheel bit and not the move
// bit, so both of its reports are kept.
it('sends only the newest of the pointer moves that wait', async () => {
  const { queue, writes, answer } = busy()
  for (const text of [move(1), move(2), move(30), '\x1b[<0;30;1M', move(4), move(5, 32)]) {
    queue.push(text)
  }
  queue.push(move(6, 32))
  queue.push(move(7, 65))
  queue.push(move(8, 65))
  await answer()
  const sent = [move(30), '\x1b[<0;30;1M', move(4), move(6, 32), move(7, 65), move(8, 65)]
  expect(writes).toEqual([sent.join('')])
  queue.push(move(9, 32))
  await answer()
  expect(writes.at(-1)).toBe(move(9, 32))
})

it('gives up when too much waits, and frees what has been answered', async () => {
  const { queue, writes, answer, failed } = typing()
  // At two bytes a unit this is 524,288 bytes, so two of them fill the limit of 1,048,576 exactly
  // and one more unit is too much. Each is cut into 64 chunks, which makes 128 writes for the
  // pair.
  const half = 'x'.repeat(262_144)
  queue.push(half)
  queue.push(half)
  while (writes.length < 128) await answer()
  for (let left = 0; left < 4; left++) await answer()
  queue.push(half)
  queue.push(half)
  expect(failed).not.toHaveBeenCalled()
  queue.push('x')
  expect(failed.mock.calls).toEqual([
    ['Terminal input buffer is full. Remaining input was discarded.'],
  ])
  await answer()
  queue.push('y')
  expect(writes).toHaveLength(132)
})

it('stops at a refused write, and silently when its time is over', async () => {
  const refused = busy()
  refused.queue.push('e')
  await refused.answer({ ok: false, error: 'The terminal has ended.' })
  await refused.answer({ ok: false, error: 'The terminal has ended.' })
  expect(refused.failed.mock.calls).toEqual([['The terminal has ended.']])

  const over = busy()
  over.queue.push('e')
  over.state.isCurrent = false
  await over.answer()
  // Being current again does not revive the queue: the answer before this has disposed of it for
  // good.
  over.state.isCurrent = true
  over.queue.push('f')
  expect([over.writes, over.failed.mock.calls]).toEqual([[], []])
})

it('sends nothing after a write that could not be made', () => {
  const write = vi.fn(() => {
    throw new Error('No bridge.')
  })
  const failed = vi.fn()
  const queue = new TerminalInputQueue(write, () => true, failed)
  // This makes three chunks and four places are free, yet the first failure empties what waits, so
  // the loop finds nothing more to send.
  queue.push('x'.repeat(10_000))
  expect([write.mock.calls.length, failed.mock.calls]).toEqual([1, [['No bridge.']]])
})
