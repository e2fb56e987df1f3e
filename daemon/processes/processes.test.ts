/*
 * Runs real programs through the pluginProcess handler, as a plugin's window would ask for them.
 * Each test gets a new module with one scope already open, and afterwards the module is closed
 * before its context is removed. ask sends a single request, start builds on it, and outputOf
 * reads until the program is over. Since output arrives only after a start has answered, tests
 * that need it poll.
 */
import { randomUUID } from 'node:crypto'
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { jsonBytes } from '@zarvo/basics/json'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { HostModule } from '../base/host-module.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { isRunning } from '../test/running.ts'
import { buildService } from '../test/service.ts'
import { processesModule } from './host-module.ts'
import type { Reading } from './plugin-process.ts'

let context: TestContext
let module: HostModule
let target: WorkspaceTarget
/**
 * The same id serves every test, which works because each module begins without scopes.
 */
const scope = randomUUID()

beforeAll(buildService)
beforeEach(async () => {
  context = testContext({ programs: resolve('daemon/dist') })
  const { root } = context.system.folder
  const tools = join(root, 'tools')
  mkdirSync(tools)
  // A plugin names its programs; what they do is for the tests to say.
  writeFileSync(join(tools, 'tool'), '#!/bin/sh\nexec "$@"\n')
  chmodSync(join(tools, 'tool'), 0o700)
  // The folder with the tool comes first, and the usual path stays behind it so that sh, seq and
  // sleep are found.
  context.system.environment.PATH = `${tools}:${process.env.PATH}`
  context.system.environment.SHELL = '/bin/false'
  target = {
    workspace: { daemonFolderId: 'a'.repeat(64), generation: randomUUID() },
    project: root,
  }
  module = await processesModule(context)({ tell: () => undefined, moved: () => undefined })
  await ask({ action: 'open', executables: ['tool', 'missing'] })
})
afterEach(async () => {
  await module.close?.()
  context.remove()
})

async function ask<Answer>(argument: object, client = 'window'): Promise<Answer> {
  const signal = new AbortController().signal
  // Fields of the argument win over the common scope, and a test can pose as another window by
  // naming a client.
  const call = { argument: { scope, ...argument }, client, target, signal }
  return (await module.handlers?.pluginProcess?.(call)) as Answer
}

const start = (args: string[], more: object = {}) =>
  ask<string>({ action: 'start', executable: 'tool', args, ...more })

/** Reads as plugins do, to the end. */
async function outputOf(id: string) {
  const all = { stdout: '', stderr: '', truncated: false }
  for (;;) {
    const reading = await ask<Reading>({ action: 'read', id })
    // The texts of a reading share 48,000 bytes of JSON, which leaves about a thousand for the
    // field names and the rest.
    expect(jsonBytes(reading)).toBeLessThan(49_000)
    all.stdout += reading.stdout
    all.stderr += reading.stderr
    all.truncated ||= reading.truncated === true
    if (!reading.running) return { ...all, exitCode: reading.exitCode }
    // Waits only when there was nothing on stdout, so a long output is read without pauses.
    if (reading.stdout === '') await new Promise((resolve) => setTimeout(resolve, 10))
  }
}

test('a program’s whole output is read in pieces, whatever stands in it', async () => {
  const list = await outputOf(await start(['seq', '200000']))
  expect(list).toMatchObject({ exitCode: 0, truncated: false })
  // Each number ends with a line break, so the split yields one empty piece after the 200,000
  // lines.
  expect(list.stdout.split('\n')).toHaveLength(200_001)

  // Each round is 6 UTF-16 units, 9 bytes of UTF-8 and 16 bytes of JSON text, so a limit counted
  // in the wrong measure, or a cut through the fox, would show.
  const text = 'ü🦊\x1b"\n'.repeat(40_000)
  const both = await outputOf(
    await start(['sh', '-c', 'cat > all; cat all; cat all >&2; exit 3'], { input: text }),
  )
  expect(both).toEqual({ stdout: text, stderr: text, truncated: false, exitCode: 3 })
})

test('a program in a pseudo-terminal is typed to, and a flood drops what is old', async () => {
  // The program waits at read until it is typed to, so the flood cannot begin before the resize.
  // The numbers and their line ends make about 7.1 million units, well over the 4,194,304 that may
  // wait.
  const id = await start(['sh', '-c', 'stty size; read x; echo "got $x"; seq 900000'], {
    pty: true,
  })
  await ask({ action: 'resize', id, cols: 100, rows: 30 })
  await ask({ action: 'write', id, data: 'this\r' })
  await vi.waitFor(
    async () => expect(await ask({ action: 'read', id })).toHaveProperty('truncated'),
    {
      timeout: 20_000,
      interval: 500,
    },
  )
  // The polling above has already taken some output, so only the end of the flood can be checked
  // here.
  const { stdout, exitCode } = await outputOf(id)
  expect(stdout).toMatch(/900000\r\n$/)
  expect(exitCode).toBe(0)
})

test('nothing runs on without its plugin, its window or past its time', async () => {
  // Prints the process id of the sleep, a child of the shell, so the tests see whether the
  // children end as well.
  const args = ['sh', '-c', 'sleep 60 & echo $!; wait']
  const pidOf = async (id: string) => {
    const reading = await vi.waitFor(async () => {
      const found = await ask<Reading>({ action: 'read', id })
      expect(found.stdout).not.toBe('')
      return found
    })
    return Number(reading.stdout)
  }
  const isGone = (pid: number) => expect(isRunning(pid)).toBe(false)

  const stopped = await start(args)
  const first = await pidOf(stopped)
  expect(module.activity?.()).toEqual({ operations: 1 })
  await ask({ action: 'stop', id: stopped })
  // Checked without polling, since a stop answers only after the program's end was awaited.
  isGone(first)
  await ask({ action: 'stop', id: stopped })

  const late = await start(args, { timeoutMs: 300 })
  const second = await pidOf(late)
  await vi.waitFor(() => isGone(second))
  // 143 is 128 plus 15, the number of SIGTERM. A program that ran out of time keeps its entry, so
  // its exit code can still be read.
  expect(await outputOf(late)).toMatchObject({ exitCode: 143 })

  const third = await pidOf(await start(args))
  // released does not wait for the programs to end, hence the polling after it.
  module.released?.('window')
  await vi.waitFor(() => isGone(third))
  await expect(start(args)).rejects.toThrow('Reload the plugin')
  // Closing a scope that is already gone must succeed, unlike the start before it.
  await ask({ action: 'close' })
})

test('only programs that run, or have something to say, count as started', async () => {
  const started: string[] = []
  for (let count = 0; count < 32; count += 1) started.push(await start(['true']))
  await expect(start(['true'])).rejects.toThrow('Stop one first')
  // Reading the first program to its end marks it as over, and the next start clears it to make
  // room. The other 31 still count, though they may have ended long ago.
  await outputOf(started[0] ?? '')
  await start(['true'])
})

test.each([
  [{ action: 'start', executable: 'sh' }, 'does not say'],
  [{ action: 'start', executable: 'missing' }, '“missing” is not installed'],
  [{ action: 'start', executable: 'tool', cwd: '/' }, 'Invalid'],
  [{ action: 'start', executable: 'tool', args: 'x' }, 'Invalid'],
  [{ action: 'open', executables: ['tool'] }, 'open already'],
  [{ action: 'read', id: randomUUID() }, 'was stopped'],
  [{ action: 'toString' }, 'Invalid'],
])('a plugin is refused %o', async (request, reason) => {
  // sh is on the path but was not named at the opening. toString is a property that plain objects
  // inherit, and must not pass for an action.
  await expect(ask(request)).rejects.toThrow(reason)
})

test('no other window reaches the programs of a plugin', async () => {
  await expect(ask({ action: 'keepalive' }, 'another')).rejects.toThrow('Reload the plugin')
})
