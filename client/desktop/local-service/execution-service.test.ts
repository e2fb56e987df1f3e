/*
 * Runs the execution and plugin storage services against small scripted child programs and checks
 * what their listeners hear. Most scripts tell the watch command from the one-shot commands by
 * `command`. Files in the program's folder are the signals between test and child: a `step` file
 * lets the child write its next line, `answer` holds the next reply, and `starts` records each
 * launch. A listener is told `endpoint` on subscribing, so the expected events count that one too.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ExecutionAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { expect, onTestFinished, test, vi } from 'vitest'
import { scriptedService } from '@zarvo/service-client/testing/scripted-service'
import { ExecutionService } from './execution-service.ts'
import { PluginStorageService } from './plugin-storage-service.ts'
import { ServiceCommands } from '@zarvo/service-client/service-commands'

/**
 * The listener pushes into the very array that is returned, so a test must empty `heard` in place
 * and not replace it.
 */
function serviceRunning(script: string) {
  const program = scriptedService(script)
  const service = new ExecutionService(new ServiceCommands(program), program)
  const heard: ExecutionAnnouncement[] = []
  return {
    heard,
    service,
    file: (name: string) => join(program.appRoot, name),
    follow() {
      const end = service.subscribe((event) => heard.push(event))
      onTestFinished(end)
      return end
    },
  }
}

const storeId = randomUUID()
const workIds = [randomUUID()]

test('the watch tells what its lines say, and that the rest may have moved', async () => {
  const content: ExecutionAnnouncement = { type: 'content', storeId, workIds, after: 3, cursor: 4 }
  // JSON.stringify leaves out keys that are undefined, so `cursor: undefined` below makes a line
  // with no cursor at all.
  const cut = (line: object) => JSON.stringify(line)
  /** What the watch writes at once, and what is heard of it. */
  const steps: [string, ExecutionAnnouncement[]][] = [
    ['', [{ type: 'endpoint' }]],
    [`${cut(content)}\n{"type":"sync","further":1}\n{"type":"acc`, [content, { type: 'sync' }]],
    ['ount"}\n\n', [{ type: 'account' }]],
    ['{"type":"elsewhere"}\nnot even JSON\n', [{ type: 'endpoint' }]],
    [
      `${cut({ ...content, cursor: undefined })}\n${cut({ ...content, cursor: 3 })}\n`,
      [{ type: 'endpoint' }],
    ],
    ['{"type":"browsers"}\n', [{ type: 'browsers' }]],
  ]
  // Step 0 writes nothing, so its `endpoint` comes from subscribing alone. Step 1 stops in the
  // middle of a line, which step 2 completes, and the blank line after it tells nothing. The two
  // content lines without a usable cursor arrive together and give one `endpoint` between them.
  const { heard, follow, file } = serviceRunning(`
    const { existsSync } = require('node:fs')
    process.stdin.resume().on('end', () => process.exit())
    for (const [step, [text]] of ${JSON.stringify(steps)}.entries()) {
      while (!existsSync('step' + step)) await new Promise((resolve) => setTimeout(resolve, 5))
      process.stdout.write(text)
    }`)
  follow()
  for (const [step, [, events]] of steps.entries()) {
    writeFileSync(file(`step${step}`), '')
    await vi.waitFor(() => expect(heard).toEqual(events))
    heard.length = 0
  }
})

test('pages hear of what others did to the plugin storage, and not of their own changes', async () => {
  // Commands other than the watch succeed at once. The watch reports 0, 2, 1 and 1 changes, each
  // only when its step file exists.
  const program = scriptedService(`
    const { existsSync } = require('node:fs')
    if (command !== 'execution-watch') return process.stdout.write('{"ok":true,"value":null}')
    process.stdin.resume().on('end', () => process.exit())
    for (const [step, times] of [0, 2, 1, 1].entries()) {
      while (!existsSync('step' + step)) await new Promise((resolve) => setTimeout(resolve, 5))
      process.stdout.write(JSON.stringify({ type: 'plugins', times }) + '\\n')
    }`)
  const commands = new ServiceCommands(program)
  const execution = new ExecutionService(commands, program)
  const storage = new PluginStorageService(commands, execution.pluginChanges)
  const heard = vi.fn()
  const counted = vi.fn()
  execution.pluginChanges.add(counted)
  storage.subscribe(heard, 'page')
  onTestFinished(execution.subscribe(() => undefined))
  // Returns how often the page has heard of a change once the step's count has been told, so a
  // silent step can be checked as well.
  const announce = async (step: number) => {
    writeFileSync(join(program.appRoot, `step${step}`), '')
    await vi.waitFor(() => expect(counted).toHaveBeenCalledTimes(step + 1))
    return heard.mock.calls.length
  }
  // The first output of a watch sets the count of own writes back to 0, so it has to come before
  // the writes.
  await announce(0)
  const write = () =>
    storage.request({ method: 'set', owner: 'acme.notes', key: 'a', value: 1 }, 'page')
  // Both writes are counted before step 1 reports them.
  await Promise.all([write(), write()])
  // The 2 changes of step 1 match the two writes, so nothing is told and the count falls to 0.
  // Each later 1 is more than 0, so it is foreign and the page hears of it.
  expect([await announce(1), await announce(2), await announce(3)]).toEqual([0, 1, 2])
})

test('a watch that ends is started again, later each time, while somebody listens', async () => {
  // Only these two are faked: the child processes and setImmediate go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { heard, follow, file } = serviceRunning(
    `require('node:fs').appendFileSync('starts', command + ' ')`,
  )
  const starts = () => readFileSync(file('starts'), 'utf8').trim().split(' ').length
  const end = follow()
  let endings = 0
  // Before the n-th pause the listener has heard 1 + n events: one for subscribing and one for
  // each watch that ended. One millisecond short of the delay nothing new has started; the last
  // one starts the next watch.
  for (const delay of [1000, 2000, 4000]) {
    endings += 1
    await until(() => heard.length === 1 + endings)
    vi.advanceTimersByTime(delay - 1)
    expect(starts()).toBe(endings)
    vi.advanceTimersByTime(1)
  }
  // The fourth watch has ended too and its restart is pending, so leaving now must clear that
  // timer.
  await until(() => heard.length === 5)
  end()
  vi.advanceTimersByTime(60_000)
  expect(vi.getTimerCount()).toBe(0)
})

/** Waits in real time for what children do, while the clock of the service stands. */
async function until(holds: () => boolean) {
  // A setTimeout here would never fire, because the faked clock moves only when the test advances
  // it.
  while (!holds()) await new Promise((resolve) => setImmediate(resolve))
}

test('a change of the registry is told before its own answer, a refused one is not', async () => {
  // The watch stays silent until its input ends; any other command replies with whatever `answer`
  // holds at that moment.
  const { heard, service, file } = serviceRunning(`
    if (command === 'execution-watch') return process.stdin.resume().on('end', () => process.exit())
    await request()
    process.stdout.write(require('node:fs').readFileSync('answer', 'utf8'))`)
  const end = service.subscribe((event) => heard.push(event))
  onTestFinished(end)
  const command = { type: 'remove', id: randomUUID() }
  const operation = { operationId: randomUUID(), revision: 1, commands: [command] }
  const change = () => service.request({ method: 'apply-environment', operation })

  writeFileSync(file('answer'), JSON.stringify({ ok: true, value: { revision: 7 } }))
  await change()
  // The event is already the last one heard when the request resolves.
  expect(heard.at(-1)).toEqual({ type: 'sessions', revision: 7 })

  const failure = { ok: false, error: 'Stopped.', executionCause: 'endpoint-stopped' }
  writeFileSync(file('answer'), JSON.stringify(failure))
  await expect(change()).rejects.toMatchObject({
    message: 'Stopped.',
    executionCause: 'endpoint-stopped',
  })
  // An answer with `daemonUpdate` is refused with a cause of its own, though its error text is
  // empty.
  const update = { instanceId: randomUUID() }
  writeFileSync(file('answer'), JSON.stringify({ ok: false, error: '', daemonUpdate: update }))
  await expect(change()).rejects.toMatchObject({ update, executionCause: 'incompatible-version' })
  // The one `sessions` event is from the accepted change; both refusals threw before anything was
  // told.
  expect(heard.filter(({ type }) => type === 'sessions')).toHaveLength(1)
})
