/*
 * Runs the launch code against real programs of a Unix system: small shell scripts, Node
 * one-liners and tools such as `sleep` and `seq`. Before each test a new context is made, whose
 * root folder holds the scripts, and it is removed afterwards. Tests that need another environment
 * or folder of programs make a second context and remove it themselves. To see what ended, a test
 * lets the started program report process numbers and asks the system about them once the launch
 * has done its work.
 */
import { spawn } from 'node:child_process'
import {
  chmodSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join, resolve } from 'node:path'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testContext, type TestContext } from '../test/context.ts'
import { isRunning } from '../test/running.ts'
import { buildService } from '../test/service.ts'
import { scriptOf } from './find-program.ts'
import { findProgram, openLaunch, type Program, run } from './index.ts'
import { livingMembers } from './session.ts'

let context: TestContext
let folder: string
beforeAll(buildService)
beforeEach(() => {
  context = testContext({
    programs: resolve('daemon/dist'),
    environment: { PATH: process.env.PATH, SHELL: '/bin/sh' },
  })
  folder = context.system.folder.root
})
afterEach(() => context.remove())

const environment = { PATH: process.env.PATH }
/**
 * Uses the Node that runs the tests, by its full path, so nothing depends on the search path.
 */
const node = (script: string) => [process.execPath, '-e', script]

/** The number that a program writes first, such as the id of one that it started. */
const told = ({ process: { stdout } }: Program): Promise<number> =>
  new Promise((resolve) => stdout?.once('data', (text) => resolve(Number(text))))

test('a program is found by its name alone, and never in the folder it works in', async () => {
  writeFileSync(join(folder, 'tool'), '#!/bin/sh\n')
  // The file is there but has no right to be executed yet, so `isProgram` turns it down. The `.`
  // in the path is dropped in both calls because it is not absolute.
  expect(await findProgram('tool', { PATH: `.:${folder}` })).toBeUndefined()
  chmodSync(join(folder, 'tool'), 0o700)
  expect(await findProgram('tool', { PATH: `.:${folder}` })).toEqual([join(folder, 'tool')])
  mkdirSync(join(folder, 'inner'))
  // A folder passes the check for the right to execute, so only `isFile` keeps it out.
  expect(await findProgram('inner', { PATH: folder })).toBeUndefined()
  await expect(findProgram('../tool', { PATH: folder })).rejects.toThrow('not the name')
  // The pattern wants `%dp0%` right after a quote, so `"%_prog%"` is passed over and the script's
  // path is what remains.
  const shim = 'endLocal & "%_prog%"  "%dp0%\\node_modules\\npm\\bin\\npm-cli.js" %*'
  expect(scriptOf(shim)).toBe('node_modules\\npm\\bin\\npm-cli.js')
})

test('programs get what the profile of the person’s shell says, and nothing of the service’s', async () => {
  const shell = join(folder, 'shell')
  // It runs its second argument as the command, after a greeting and a value with a line break,
  // neither of which may confuse the reading of the environment.
  writeFileSync(
    shell,
    '#!/bin/sh\necho Welcome\nexport FROM_PROFILE="two\nlines"\nexec /bin/sh -c "$2"\n',
  )
  chmodSync(shell, 0o700)
  const given = {
    ...environment,
    SHELL: shell,
    ZARVO_HOST_ATTACH: '1',
    NODE_OPTIONS: '--no-warnings',
  }
  const other = testContext({ environment: given })
  const found = await other.use(openLaunch).environment()
  expect(found).toMatchObject({ ...environment, FROM_PROFILE: 'two\nlines' })
  expect(Object.keys(found).filter((name) => /ZARVO|NODE/.test(name))).toEqual([])
  other.remove()
})

test('a shell that gives no environment leaves the service’s own', async () => {
  const other = testContext({ environment: { PATH: '/bin', SHELL: '/bin/false' } })
  expect(await other.use(openLaunch).environment()).toEqual({ PATH: '/bin', SHELL: '/bin/false' })
  other.remove()
})

test('a slow profile is read to its end, and holds up the first programs only', async () => {
  const shell = join(folder, 'shell')
  writeFileSync(shell, '#!/bin/sh\nsleep 1; export LATE=1; exec /bin/sh -c "$2"\n')
  chmodSync(shell, 0o700)
  const other = testContext({ environment: { ...environment, SHELL: shell } })
  const launch = other.use(openLaunch)
  // Has to come before the environment is asked for, so that a timer set then runs on the false
  // clock. The shell itself sleeps its second in real time, so the five seconds pass before it has
  // answered.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const first = launch.environment()
  vi.advanceTimersByTime(5000)
  vi.useRealTimers()
  expect(await first).not.toHaveProperty('LATE')
  // Asks again and again: the first answer, given without the profile, must not be kept for good.
  await vi.waitFor(async () => expect(await launch.environment()).toHaveProperty('LATE'))
  other.remove()
})

test('a short program answers its output, and is stopped where it goes too far', async () => {
  const setting = { folder, environment }
  // Far more than a pipe holds. `cat` would block on its output if that were read only after all
  // input had been written.
  const input = 'x'.repeat(1_000_000)
  const whole = await run(['/bin/cat'], { ...setting, input })
  expect(whole).toMatchObject({ code: 0, errors: '' })
  expect(whole.output.toString()).toBe(input)
  expect(await run(['/usr/bin/yes'], { ...setting, maxBytes: 1000 })).toMatchObject({
    stopped: 'large',
  })
  expect(await run(['/bin/sleep', '60'], { ...setting, timeoutMs: 50 })).toMatchObject({
    stopped: 'late',
    code: null,
  })
  await expect(run(['/no/such'], setting)).rejects.toThrow('ENOENT')
  // What it left behind keeps its output open.
  const left = await run(['/bin/sh', '-c', 'sleep 5 & echo done'], setting)
  expect(left.output.toString()).toBe('done\n')
})

test('a program that minds no signal ends all the same, with what it started', async () => {
  const launch = context.use(openLaunch)
  // The handler replaces the default end on SIGTERM and the interval keeps the process alive, so
  // only the SIGKILL after the three seconds of patience ends it. Both the outer and the inner
  // program run this text.
  const stubborn = `process.on('SIGTERM', () => {}); setInterval(() => {}, 1000)`
  const child = await launch.start(
    node(`const { spawn } = require('node:child_process')
      const inner = spawn(process.execPath, ['-e', ${JSON.stringify(stubborn)}])
      ${stubborn}
      setTimeout(() => console.log(inner.pid), 300)`),
    { folder, environment },
  )
  const inner = await told(child)
  await child.end()
  expect([child.process.pid as number, inner].map(isRunning)).toEqual([false, false])
})

test('a program belongs to its session from its very start', () => {
  // No time passes, in which a list that was read before would grow old.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now())
  // Read before the child exists, so an answer from a list kept since then would lack it.
  livingMembers(process.pid)
  // Detached makes the child the leader of a new session and group, hence the group equal to its
  // own number.
  const child = spawn('/bin/sleep', ['60'], { detached: true })
  const leader = child.pid as number
  expect(livingMembers(leader)).toMatchObject([{ pid: leader, group: leader }])
  child.kill()
  clock.mockRestore()
})

test('what a program leaves behind ends with it', async () => {
  const launch = context.use(openLaunch)
  // The shell exits right after printing the number of its `sleep`. The test never calls `end`:
  // the exit of the leader has to bring it about.
  const child = await launch.start(['/bin/sh', '-c', 'sleep 60 & echo $!'], {
    folder,
    environment,
  })
  const left = await told(child)
  await vi.waitFor(() => expect(isRunning(left)).toBe(false))
})

test('closing a terminal ends its jobs, but for those that were told to live on', async () => {
  const stubborn = `bash -c 'trap "" TERM; trap : HUP; while :; do sleep 0.1; done' &`
  // In order: one that the shell's hang-up ends, one that catches the signal and has to be killed,
  // one that ignores it, and one the shell no longer tells. The last would end if told, so closing
  // waits its full patience for it and then spares it.
  const jobs = ['sleep 60 &', stubborn, 'nohup sleep 60 &', 'sleep 60 & disown']
  writeFileSync(join(folder, 'jobs'), jobs.map((job) => `${job}\necho $! >> pids\n`).join(''))
  let seen = ''
  const shell = await context
    .use(openLaunch)
    .startInTerminal(
      ['/bin/bash', '--norc', '-i'],
      { folder, environment, cols: 80, rows: 24, isPersonal: true },
      (output) => (seen += Buffer.from(output).toString()),
    )
  // Sourced, so that the jobs belong to the interactive shell itself. The terminal echoes the
  // typed `ready:$?`, which cannot be mistaken for the `ready:0` awaited below.
  shell.terminal.write('. ./jobs; echo "ready:$?"\n')
  await vi.waitFor(() => expect(seen).toContain('ready:0'))
  const pids = readFileSync(join(folder, 'pids'), 'utf8').trim().split('\n').map(Number)
  expect(pids.map(isRunning)).toEqual([true, true, true, true])

  await shell.end()
  expect(pids.map(isRunning)).toEqual([false, false, true, true])
  // The two survivors would otherwise sleep on after the test.
  for (const pid of pids.slice(2)) process.kill(pid)
  expect(await shell.terminal.ended).toMatchObject({ signal: 'SIGHUP' })
})

test('a pseudo-terminal gives all output and waits for a program that does not read', async () => {
  const launch = context.use(openLaunch)
  const setting = { folder, environment, cols: 80, rows: 24 }
  const output: Uint8Array[] = []
  const count = await launch.startInTerminal(['/usr/bin/seq', '20000'], setting, (piece) => {
    output.push(piece)
    // Whoever cannot follow pauses it, also when it has ended.
    count?.terminal.pause()
    // Resuming in a later turn of the event loop makes every piece of output go through a real
    // pause.
    setImmediate(() => count.terminal.resume())
  })
  expect(await count.terminal.ended).toEqual({ exitCode: 0 })
  expect(Buffer.concat(output).toString()).toMatch(/^1\r\n2\r\n[^]*\r\n20000\r\n$/)

  let heard = ''
  // Nothing is read until the file `read` appears, so the input has to pile up first.
  const reads = 'until [ -e read ]; do sleep 0.1; done; head -c 300000 | wc -c'
  const late = ['/bin/sh', '-c', `stty raw -echo; echo ready; ${reads}`]
  const reader = await launch.startInTerminal(late, setting, (piece) => {
    // Each `é` takes two bytes in UTF-8, which makes 300,000 bytes, the number that `wc` reports
    // in the end.
    if (heard === '') reader.terminal.write('é'.repeat(150_000))
    heard += Buffer.from(piece).toString()
  })
  await vi.waitFor(() => expect(reader.terminal.unread).toBeGreaterThan(200_000))
  writeFileSync(join(folder, 'read'), '')
  await reader.terminal.ended
  expect(heard).toContain('300000')
})

test('floods are read to their end after an update has taken the programs of the service away', async () => {
  const programs = join(folder, 'programs')
  mkdirSync(programs)
  // Links everything but the reading thread's program, so a launch that needs that file cannot
  // find it.
  for (const name of readdirSync(resolve('daemon/dist'))) {
    if (name !== 'reading-thread.js')
      symlinkSync(resolve('daemon/dist', name), join(programs, name))
  }
  const updated = testContext({ programs, environment: { SHELL: '/bin/sh' } })
  const setting = { folder, environment, cols: 80, rows: 24 }
  // The numbers up to 300,000 have 9 + 180 + 2,700 + 36,000 + 450,000 + 1,200,006 digits, together
  // 1,688,895. One lost piece would change the sum.
  let length = 0
  const flood = await updated
    .use(openLaunch)
    .startInTerminal(['/usr/bin/seq', '300000'], setting, (piece) => (length += piece.length))
  expect(await flood.terminal.ended).toEqual({ exitCode: 0 })
  // Each number, and the two letters that end its line.
  expect(length).toBe(1_688_895 + 2 * 300_000)
  updated.remove()
})
