/*
 * Checks with a really forked program that a process which stays silent is given up, replaced for
 * the next question and ended.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { isRunning } from '../test/running.ts'
import { ChildOnDemand, ChildSilent } from './child.ts'

test('a question that is never answered keeps no others waiting', async () => {
  const program = join(temporaryFolder(), 'program.cjs')
  // One that hangs does not even notice that it was let go.
  writeFileSync(
    program,
    `process.on('message', ({ number, question }) => {
      if (question === 'who') process.send({ number, result: { ok: true, value: process.pid } })
      else while (true) continue
    })
    process.on('disconnect', () => process.exit())`,
  )
  // The 1000 milliseconds count twice: `hang` fails after them, and the stuck process, deaf to the
  // disconnect, is killed after as many again.
  const child = new ChildOnDemand(program, 1000)
  const first = (await child.ask('who')) as number
  await expect(child.ask('hang')).rejects.toThrow(ChildSilent)
  expect(await child.ask('who')).not.toBe(first)
  await vi.waitFor(() => expect(isRunning(first)).toBe(false))
  await child.close()
})
