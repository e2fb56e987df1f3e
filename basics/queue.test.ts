/*
 * Lets a failing piece of queue 'a' wait for queue 'b' while a second piece of 'a' is already
 * queued.
 */
import { expect, it } from 'vitest'
import { Queues } from './queue.ts'

it('runs the work of one queue in order, past failures, while other queues go on', async () => {
  const queues = new Queues()
  const began: string[] = []
  const first = queues.run('a', async () => {
    began.push('a1')
    await queues.run('b', () => began.push('b1'))
    throw new Error('refused')
  })
  const second = queues.run('a', () => began.push('a2'))
  await expect(first).rejects.toThrow('refused')
  // `push` returns the new length, so 3 shows that a2 came last.
  expect(await second).toBe(3)
  expect(began).toEqual(['a1', 'b1', 'a2'])
})
