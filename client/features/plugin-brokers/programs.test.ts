/*
 * Checks when the opening of programs is tried again: a missing folder leaves the next request
 * free to try, while any other refusal is kept for later requests.
 */
import { NO_FOLDER } from '@zarvo/modules/daemon-bridge'
import { expect, test, vi } from 'vitest'
import { programsInFolder } from './programs.ts'

test('programs begin with the folder that they run in, and any other refusal is final', async () => {
  const broker = { request: vi.fn(async () => 'id'), dispose: vi.fn() }
  const open = vi.fn(async () => broker)
  const reachFolder = vi.fn(async () => false)
  const refuse = (reason: string) => open.mockRejectedValueOnce(new Error(reason))
  const programs = programsInFolder(open, reachFolder)
  const start = () => programs.request('processes.start', [])

  refuse(NO_FOLDER)
  await expect(start()).rejects.toThrow('Open a folder before running programs in it.')
  refuse(NO_FOLDER)
  reachFolder.mockResolvedValue(true)
  expect(await Promise.all([start(), start()])).toEqual(['id', 'id'])
  // One failed opening, then a refused one and its retry once the folder is there. The two
  // simultaneous starts share that second attempt.
  expect(open).toHaveBeenCalledTimes(3)
  await programs.dispose()
  expect(broker.dispose).toHaveBeenCalledOnce()

  const refused = programsInFolder(open, reachFolder)
  refuse('The service has ended.')
  // Only the first opening was told to fail, so the second refusal is the remembered one.
  for (const _ of [1, 2]) {
    await expect(refused.request('processes.start', [])).rejects.toThrow('The service has ended.')
  }
})
