/*
 * Checks the order in which output reaches the screen, its acknowledgements, and recovery after a
 * failure. One list records both what the screen is told and what is acknowledged, so their order
 * can be compared directly. Text counts as parsed only when a test calls back, which makes visible
 * what the queue holds back until then. The last test replaces this with a screen that parses by
 * itself, to carry a large amount.
 */
import type { TerminalDelivery, TerminalRecord } from '@zarvo/contracts/daemon/terminals'
import { describe, expect, it, vi } from 'vitest'
import { TerminalOutputQueue, type TerminalScreen } from './index.ts'

const terminal = { cols: 80, rows: 24 } as TerminalRecord
const data = (sequence: number, text = `<${sequence}>`): TerminalDelivery => ({
  type: 'data',
  sequence,
  delivery: sequence,
  data: text,
})
const resize = (sequence: number): TerminalDelivery => ({
  type: 'resize',
  sequence,
  delivery: sequence,
  cols: 100,
  rows: 30,
})
/**
 * A first part clears the screen but does not yet set the sequence; a last part sets it without
 * clearing; a whole one does both.
 */
const snapshot = (sequence: number, text: string, part: 'first' | 'last' | 'whole') =>
  ({
    type: 'snapshot',
    sequence,
    delivery: sequence,
    data: text,
    terminal,
    reset: part !== 'last',
    complete: part !== 'first',
  }) satisfies TerminalDelivery

/** A screen that parses when a test lets it, and a queue in front of it. */
function view() {
  const happened: string[] = []
  const unparsed: (() => void)[] = []
  const screen: TerminalScreen = {
    reset: () => happened.push('reset'),
    resize: (cols, rows) => happened.push(`${cols}x${rows}`),
    write: (text, parsed) => {
      happened.push(text)
      unparsed.push(parsed)
    },
  }
  const failed = vi.fn<(failure: Error) => void>()
  const consumed = vi.fn((event: TerminalDelivery) => void happened.push(`ack ${event.delivery}`))
  const queue = new TerminalOutputQueue(screen, consumed, failed)
  /** Lets everything be parsed, and returns what has happened since the last time. */
  const parse = async () => {
    // The queue goes on in a microtask after each callback and may write again, so the wait lets
    // that text join the list before the loop looks at it.
    while (unparsed.length > 0) {
      unparsed.shift()?.()
      await Promise.resolve()
    }
    return happened.splice(0)
  }
  return { queue, parse, happened, failed, consumed }
}

describe('output', () => {
  it('is written at once, and acknowledged when it is on the screen', async () => {
    const { queue, parse, happened } = view()
    queue.push(snapshot(7, 'old', 'first'))
    queue.push(snapshot(7, 'er', 'last'))
    queue.push(data(8))
    // The last part clears nothing, so it need not wait for the first to be parsed, and 8 follows
    // the 7 that it has set.
    expect(happened).toEqual(['reset', '80x24', 'old', 'er', '<8>'])
    expect(await parse()).toEqual(['reset', '80x24', 'old', 'er', '<8>', 'ack 7', 'ack 7', 'ack 8'])
  })

  it('keeps sizes and repeats behind the text before them', async () => {
    const { queue, parse, happened } = view()
    for (const event of [data(1), data(2), data(2), resize(3), data(4)]) queue.push(event)
    // The repeated 2 waits although it will not be written: acknowledged at once, it would
    // overtake the text that is still being parsed.
    expect(happened).toEqual(['<1>', '<2>'])
    expect(await parse()).toEqual([
      '<1>',
      '<2>',
      'ack 1',
      'ack 2',
      'ack 2',
      '100x30',
      'ack 3',
      '<4>',
      'ack 4',
    ])
  })

  it('starts again with a snapshot after a gap, once the old text is off its way', async () => {
    const { queue, parse, happened, failed } = view()
    queue.push(data(1))
    // After 1 only 2 may follow, so this fails and resets the queue. The text of 1 is still with
    // the screen, so the snapshot must wait for it, and its late callback acknowledges nothing
    // because it belongs to an earlier generation.
    queue.push(data(3))
    expect(failed.mock.calls).toEqual([[new Error('Terminal output gap. Resynchronizing…')]])
    queue.push(snapshot(3, 'all', 'whole'))
    queue.push(data(4))
    expect(happened).toEqual(['<1>'])
    expect(await parse()).toEqual(['<1>', 'reset', '80x24', 'all', '<4>', 'ack 3', 'ack 4'])
  })

  it('fails when what it is consumed by fails, and is silent once disposed', async () => {
    const { queue, parse, consumed, failed } = view()
    consumed.mockImplementationOnce(() => {
      throw new Error('Not acknowledged.')
    })
    queue.push(data(1))
    await parse()
    expect(failed.mock.calls).toEqual([[new Error('Not acknowledged.')]])
    queue.push(snapshot(1, 'all', 'whole'))
    // The snapshot has already been written, so it stays on the screen, but its callback no longer
    // leads to an acknowledgement.
    queue.dispose()
    queue.push(data(2))
    expect(await parse()).toEqual(['reset', '80x24', 'all'])
  })
})

it('carries 50 MB without losing or doubling any of it', async () => {
  // 12,800 pieces of 4096 characters make 52,428,800. Each begins with its own number, so a lost,
  // doubled or swapped piece fails the comparison in the screen's write.
  const pieces = 12_800
  const windowOfHost = 64
  let sent = 0
  let shown = 0
  let consumed = 0
  let mostWaiting = 0
  const piece = (number: number) => `${number}|`.padEnd(4096, 'x')
  const queue = new TerminalOutputQueue(
    {
      reset: () => undefined,
      resize: () => undefined,
      write(text, parsed) {
        shown += 1
        if (text !== piece(shown)) throw new Error(`Piece ${shown} is another.`)
        queueMicrotask(parsed)
      },
    },
    ({ sequence }) => void (consumed = sequence),
    (failure) => {
      throw failure
    },
  )
  while (consumed < pieces) {
    // The host sends so much past what was acknowledged, and repeats some of it after a hiccup.
    while (sent < pieces && sent - consumed < windowOfHost) {
      sent += 1
      queue.push(data(sent, piece(sent)))
      // After 100, for example, 99 comes again. It has to be acknowledged without being shown.
      if (sent % 100 === 0) queue.push(data(sent - 1, piece(sent - 1)))
    }
    mostWaiting = Math.max(mostWaiting, sent - consumed)
    // Gives the parsing callbacks their turn; without it the loop would never see an
    // acknowledgement.
    await Promise.resolve()
  }
  expect([shown, mostWaiting]).toEqual([pieces, windowOfHost])
})
