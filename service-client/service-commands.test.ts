/*
 * Puts real child processes behind `ServiceCommands` and checks what a caller gets back. The short
 * scripts never greet with `ready`, so each of their requests falls through to a process of its
 * own. `standing` plays both roles: it serves line after line when started with `requests`, and
 * otherwise answers once and ends. Its answers carry the process id, which shows who did the work.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { scriptedService } from './testing/scripted-service.ts'
import { ServiceCommands } from './service-commands.ts'

function commandsRunning(script: string) {
  const program = scriptedService(script)
  const commands = new ServiceCommands(program)
  // Vitest runs these hooks in reverse order, so the processes end before their folder is removed.
  onTestFinished(() => commands.close())
  return commands
}

// Exit code 2 still yields its JSON, as 0 does. Code 1 yields the trimmed error text, or a fixed
// sentence when there is none.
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
  const settled = commands.run('client-plugins', '{}').catch((failure: Error) => failure.message)
  expect(await settled).toEqual(outcome)
})

test('a torn answer is a failure, never a value', async () => {
  const commands = commandsRunning(`await request(); process.stdout.write('{"a":')`)
  await expect(commands.run('execution', '{}')).rejects.toThrow(SyntaxError)
})

/** Answers with its process and what it was asked; `[n]` takes so many milliseconds. */
const standing = `
  const { setTimeout: pause } = require('node:timers/promises')
  const answerTo = async (text) => {
    const asked = JSON.parse(text)
    if (Array.isArray(asked)) await pause(asked[0])
    return JSON.stringify({ asked, pid: process.pid, stands: command === 'requests' })
  }
  if (command !== 'requests') return process.stdout.write(await answerTo(await request()))
  process.stdout.write('ready\\n')
  for await (const piece of process.stdin) {
    const line = String(piece)
    const [name] = line.split(' ', 1)
    if (name === 'execution') process.stdout.write('1 "Not now."\\n')
    else process.stdout.write('0 ' + await answerTo(line.slice(name.length)) + '\\n')
  }`

interface Answer {
  asked: unknown
  pid: number
  stands: boolean
}

async function standingCommands() {
  const commands = commandsRunning(standing)
  const ask = (asked: unknown) => commands.run('content', JSON.stringify(asked)) as Promise<Answer>
  // The first requests come while the processes start.
  await vi.waitFor(async () => {
    // While only one process stands, it answers both or one of them runs alone; either way fewer
    // than two ids are found and `waitFor` tries again.
    const answers = await Promise.all([ask([1]), ask([1])])
    expect(new Set(answers.filter(({ stands }) => stands).map(({ pid }) => pid)).size).toBe(2)
  })
  return { commands, ask }
}

test('two processes answer one request after another, and what they refuse is a failure', async () => {
  const { commands, ask } = await standingCommands()
  // Two requests find a free process and 48 wait in line, each handed over as an answer comes in.
  const answers = await Promise.all(Array.from({ length: 50 }, (_, asked) => ask(asked)))
  expect(answers.map(({ asked }) => asked)).toEqual(answers.map((_, index) => index))
  expect(new Set(answers.map(({ pid }) => pid)).size).toBe(2)
  await expect(commands.run('execution', '{}')).rejects.toThrow(/^Not now\.$/)
  expect(await ask('after')).toMatchObject({ stands: true })
})

test('nobody waits long behind others, and a process that ends loses no request', async () => {
  const { commands, ask } = await standingCommands()
  const long = [ask([1500]), ask([1500])]
  // Both processes are busy for 1500 ms, so after 100 ms in line this one gets its own.
  expect(await ask('small')).toMatchObject({ asked: 'small', stands: false })
  for (const { pid } of await Promise.all(long)) process.kill(pid, 'SIGKILL')
  // The killed processes still count as ready here: two requests reach them, get no answer and run
  // alone.
  const lost = [ask('a'), ask('b'), ask('c')]
  expect((await Promise.all(lost)).map(({ asked }) => asked)).toEqual(['a', 'b', 'c'])

  // This call starts two new processes but runs alone, since neither is ready yet; `close` ends
  // only those two.
  const late = ask([300])
  await commands.close()
  expect(await late).toMatchObject({ asked: [300] })
  expect(commands.close()).toBeUndefined()
  expect(await ask('anew')).toMatchObject({ asked: 'anew' })
})
