/*
 * Five callers ask for one folder whose `realpath` never settles; all get `undefined`, after a
 * single call to the file system.
 */
import { realpath } from 'node:fs/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { folderAt } from './folder-at.ts'

vi.mock('node:fs/promises', { spy: true })
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a disk that never answers keeps one thread, and nobody for ever', async () => {
  vi.useFakeTimers()
  vi.mocked(realpath).mockReturnValue(new Promise(() => undefined))
  const answers = Array.from({ length: 5 }, () => folderAt('/away'))
  // Lets the 20 seconds of patience pass at once.
  await vi.runAllTimersAsync()
  expect(await Promise.all(answers)).toEqual(Array(5).fill(undefined))
  expect(realpath).toHaveBeenCalledTimes(1)
})
