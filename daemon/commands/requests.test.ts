/*
 * Saves through ServiceCommands while the processes behind it are killed or outdated, then reads
 * the feed to see that each acknowledged save is there and none is there twice. Node's
 * `child_process` channel reports the children that this process starts, and `noteStanding` keeps
 * the living `requests` processes in `standing`. The test picks its victims from that set and at
 * the end expects it to be empty.
 */
import type { ChildProcess } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { ContentChangePage } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { ServiceCommands } from '@zarvo/service-client/service-commands'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { testService } from '../test/service.ts'
import { standInService } from '../test/stand-in-service.ts'

const service = testService()
const standing = new Set<ChildProcess>()
const noteStanding = (message: unknown) => {
  const { process: child } = message as { process: ChildProcess }
  // The arguments are looked at on 'spawn', when they are set. They tell the standing processes
  // from other children.
  child.once('spawn', () => child.spawnargs.includes('requests') && standing.add(child))
  child.once('exit', () => standing.delete(child))
}
let appRoot: string
let commands: ServiceCommands

beforeAll(async () => {
  appRoot = await standInService('requests')
  const { environment } = service
  commands = new ServiceCommands({ appRoot, executable: process.execPath, environment })
  subscribe('child_process', noteStanding)
})
afterAll(async () => {
  unsubscribe('child_process', noteStanding)
  await commands.close()
  await service.remove()
})

const ask = async <Answer>(request: ContentRequest) =>
  (await commands.run('content', JSON.stringify(request))) as Answer

test('what was acknowledged is saved once, while processes are killed and replaced', async () => {
  const { storeId } = await ask<ContentHome>({ method: 'home' })
  const acknowledged: string[] = []
  let isOver = false
  const write = async () => {
    while (!isOver) {
      const id = randomUUID()
      const operationId = randomUUID()
      const made = [{ type: 'create-work' as const, id, title: 'Garden' }]
      const operation = { operationId, storeId, revisions: { [id]: null }, commands: made }
      const outcome = await ask<ContentOutcome>({ method: 'apply', operation })
      // A killed process must not show here: the call has to end as saved even if its first
      // process died. A save that was made but not answered is where a second copy could arise.
      expect(outcome.status).toBe('saved')
      acknowledged.push(operationId)
    }
  }
  const writers = [write(), write(), write()]
  for (let round = 0; round < 12; round += 1) {
    // After a kill the set can be empty until a writer's next request brings up another process.
    await vi.waitFor(() => expect(standing.size).toBeGreaterThan(0), 30_000)
    // The pause grows from 100 to 210 milliseconds, so the blows fall at different points of the
    // work.
    await pause(100 + round * 10)
    // Rounds 0, 1 and 2 of every four kill, which makes nine kills and three new builds in twelve
    // rounds. The set keeps its order of insertion, so the newest process is hit; it may have
    // ended during the pause, hence the `?.`.
    if (round % 4 < 3) [...standing].at(-1)?.kill('SIGKILL')
    else {
      // New programs: those that stand leave their next request to them.
      const build = { version: '1', digest: String(round) }
      writeFileSync(join(appRoot, 'daemon/dist/build.json'), JSON.stringify(build))
    }
  }
  // The writers look at this only between requests, so the one under way still ends and is noted
  // before the feed is read.
  isOver = true
  await Promise.all(writers)

  const saved: string[] = []
  for (let after = 0, more = true; more;) {
    const page = await ask<ContentChangePage>({ method: 'changes', storeId, after })
    saved.push(...page.changes.map(({ receipt }) => receipt.operationId))
    more = page.changes.length > 0
    after = page.cursor
  }
  expect(new Set(saved).size).toBe(saved.length)
  // The feed may hold more than was acknowledged, such as the making of the store, so only this
  // direction is checked.
  expect(saved).toEqual(expect.arrayContaining(acknowledged))
  await commands.close()
  expect(standing.size).toBe(0)
})
