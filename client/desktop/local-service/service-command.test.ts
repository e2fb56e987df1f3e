/*
 * Runs real child processes from short scripts and checks how a command's output, exit status and
 * error text become a value or a failure. The later tests cover content commands that are started
 * ahead: how they expire, and how requests are shared out among them.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { scriptedService } from '../testing/scripted-service.ts'
import { ServiceCommands } from './service-command.ts'

vi.setConfig({ testTimeout: 30_000 })

/**
 * Closing at the end of a test ends the commands that still wait for a request.
 */
function commandsRunning(script: string) {
  const program = scriptedService(script)
  const commands = new ServiceCommands(program)
  onTestFinished(() => commands.close())
  return Object.assign(commands, { file: (name: string) => join(program.appRoot, name) })
}

// Status 2 still carries an answer to parse, while status 1 fails with the trimmed error text or,
// without any, a fixed message. The last script writes one byte more than the 64 MiB allowed.
test.each([
  ['an answer', `process.stdout.write('{"a":1}')`, { a: 1 }],
  ['a refused request', `process.stdout.write('{"a":2}'); process.exitCode = 2`, { a: 2 }],
  ['a failure', `process.stderr.write(' Not now. \\n'); process.exitCode = 1`, 'Not now.'],
  [
    'a silent failure',
    `process.exitCode = 1`,
    'client-plugins service exited before acknowledgement. Retry the retained operation.',
  ],
  [
    'an answer without end',
    `process.stdout.write(Buffer.alloc(64 * 1024 * 1024 + 1))`,
    'Content response is too large.',
  ],
])('a command that writes %s', async (_case, script, outcome) => {
  const commands = commandsRunning(`await request(); ${script}`)
  // Failures become their message, so one comparison serves both outcomes.
  const settled = commands.run('client-plugins', '{}').catch((failure: Error) => failure.message)
  expect(await settled).toEqual(outcome)
})

test('a torn answer is a failure, never a value', async () => {
  const commands = commandsRunning(`await request(); process.stdout.write('{"a":')`)
  // The process exits with 0, so it is the parsing that rejects.
  await expect(commands.run('execution', '{}')).rejects.toThrow(SyntaxError)
})

test('a command that is ended unused is given to no request any more', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const commands = commandsRunning(`process.stdout.write(await request())`)
  commands.prepare()
  // Reaches the time after which waiting commands are ended. They are forgotten as they are
  // killed, so the request below gets a new process.
  vi.advanceTimersByTime(60_000)
  expect(await commands.run('content', '1')).toBe(1)
})

test('every content request has a process of its own, most of them started ahead', async () => {
  const commands = commandsRunning(`
    require('node:fs').appendFileSync('started', process.pid + ' ')
    const asked = JSON.parse(await request())
    process.stdout.write(JSON.stringify({ asked, pid: process.pid }))`)
  const started = () => readFileSync(commands.file('started'), 'utf8').trim().split(' ').map(Number)

  await commands.run('content', '0')
  // One process for the request just made and four started ahead after it.
  await vi.waitFor(() => expect(started()).toHaveLength(5), 10_000)
  const ahead = started()
  const answers = (await Promise.all(
    [1, 2, 3, 4, 5, 6].map((asked) => commands.run('content', String(asked))),
  )) as { asked: number; pid: number }[]
  expect(answers.map(({ asked }) => asked)).toEqual([1, 2, 3, 4, 5, 6])
  expect(new Set(answers.map(({ pid }) => pid)).size).toBe(6)
  // Waiting commands are taken oldest first, so the first four requests get those that were ready;
  // the others may get ones started in the meantime.
  expect(answers.filter(({ pid }) => ahead.includes(pid)).length).toBeGreaterThanOrEqual(4)
})
