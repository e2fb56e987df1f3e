// What a program prints in a terminal on its way through the service to a window, against the bare
// emulator that reads the same; how much memory that takes; how soon a typed key shows; and
// the same in the window itself.
import { randomUUID } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { cpus, loadavg, tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { TerminalEvent, TerminalLease } from '@zarvo/contracts/daemon/terminals'
import type { EnvironmentOpened } from '@zarvo/contracts/daemon/workspace-events'
import { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import { openDataFolder } from '../daemon/base/data-folder.ts'
import { runningHost } from '../daemon/host-process/descriptor.ts'
import { median } from './shared/median.ts'
import { buildOutput } from './window/build-output.ts'
import { floodWindow } from './window/flood.ts'

const BOUND = 1.25
const MOST_GROWTH = 1.25
const LONGEST_ECHO = 10
const WINDOW_BOUND = 1.5
/** The longest that the window may stand still, in milliseconds. */
const LONGEST_FRAME = 100
const RUNS = 5
const KEYS = 300
const MEGABYTES = 50

const home = mkdtempSync(join(tmpdir(), 'zarvo-terminal-'))
const size = { cols: 120, rows: 40 }

/** It is always given more before it has read all: waiting for each piece would mostly measure timers. */
async function bareEmulator(text: string): Promise<number> {
  const { Terminal } = createRequire(import.meta.url)('@xterm/headless')
  const emulator = new Terminal({ ...size, scrollback: 5000, allowProposedApi: true })
  const pieces = text.match(/[^]{1,65536}/g) ?? []
  const started = performance.now()
  let read: Promise<void>[] = []
  for (const piece of pieces) {
    read.push(new Promise((done) => emulator.write(piece, done)))
    if (read.length > 32) read = (await read[0], read.slice(1))
  }
  await Promise.all(read)
  return performance.now() - started
}

const appRoot = resolve('.')
const environment = { ...process.env, ZARVO_USER_DATA_DIR: home }
const client = new WorkspaceHostClient(
  { appRoot, executable: process.execPath, environment },
  { appRoot, parentOrigin: 'zarvo://app' },
)

/** A terminal with a window's view, which draws all that it gets at once. */
async function openTerminal() {
  const { workspace, project } = (await client.run(
    'openExecutionEnvironment',
    undefined,
  )) as EnvironmentOpened
  const subscription = { id: randomUUID(), subscriptionId: randomUUID() }
  const ask = (method: Parameters<typeof client.terminals.command>[0], more: object = {}) =>
    client.terminals.command(method, { ...subscription, ...more }, workspace)
  const colors = {
    foreground: '#fff',
    background: '#000',
    cursor: '#fff',
    ansi: Array(16).fill(''),
  }
  const directory = home
  await ask('terminalCreate', { project, directory, colors, profile: '/bin/sh', ...size })

  let hear: (text: string) => void = () => undefined
  let heard = 0
  let last = 0
  let isTelling = false
  /** Draws nothing, and says so as fast as it can: what a window draws is measured with the window. */
  async function acknowledge() {
    isTelling = true
    for (let told = 0; told < last;) {
      told = last
      await ask('terminalAcknowledge', { delivery: told })
    }
    isTelling = false
  }
  function receive(event: TerminalEvent) {
    if (!('delivery' in event)) return
    last = event.delivery
    if (event.type === 'data') heard += event.data.length
    if ('data' in event) hear(event.data)
    if (!isTelling) acknowledge().catch(() => undefined)
  }
  await client.terminals.subscribe(subscription, receive, workspace)
  const { id: leaseId } = (await ask('terminalAcquire')) as TerminalLease
  // As windows do, until this process ends.
  setInterval(() => void ask('terminalRenew', { leaseId }).catch(() => undefined), 10_000).unref()
  return {
    /** In UTF-16 units. */
    heard: () => heard,
    /** Types something, and resolves when the answer has come. */
    async type(data: string, answer: string): Promise<number> {
      const started = performance.now()
      let seen = ''
      const answered = new Promise<number>((done) => {
        hear = (text) => {
          seen = seen.slice(-answer.length) + text
          if (seen.includes(answer)) done(performance.now() - started)
        }
      })
      await ask('terminalWrite', { leaseId, data })
      return answered
    },
  }
}

function memoryOfHost(): number {
  const host = runningHost(openDataFolder(join(home, 'service')))
  const status = readFileSync(`/proc/${host?.pid}/status`, 'utf8')
  return Number(/VmRSS:\s*(\d+)/.exec(status)?.[1]) / 1024
}

try {
  const text = buildOutput(MEGABYTES)
  writeFileSync(join(home, 'output'), text)
  const terminal = await openTerminal()
  await terminal.type('stty -onlcr; echo "rea""dy"\r', 'ready')

  const echoes: number[] = []
  await terminal.type('cat > /dev/null\r', 'null')
  for (let key = 0; key < KEYS; key += 1) {
    const letter = 'abcdefgh'.charAt(key % 8)
    echoes.push(await terminal.type(letter, letter))
    await pause(10)
  }
  await terminal.type('\x03', '^C')

  const ratios: number[] = []
  const memory: number[] = []
  /** How much came as it was printed; the rest is only in the pictures of the screen. */
  const shares: number[] = []
  for (let run = 0; run < RUNS; run += 1) {
    // By turns, so that whatever else the machine does slows both alike.
    const bare = await bareEmulator(text)
    const before = terminal.heard()
    const through = await terminal.type('cat output; echo "do""ne"\r', 'done')
    ratios.push(through / bare)
    memory.push(memoryOfHost())
    shares.push(Math.min((terminal.heard() - before) / text.length, 1))
    console.log(
      `the emulator alone ${bare.toFixed(0)} ms, through the service ${through.toFixed(0)}`,
    )
  }

  const [load = 0] = loadavg()
  if (load > cpus().length / 2) {
    // Several processes work hand in hand here, and each waits for its turn.
    console.log(`the machine is busy (load ${load.toFixed(0)}): the emulator alone suffers less`)
  }
  const growth = (memory.at(-1) ?? NaN) / (memory[0] ?? NaN)
  const echo = median(echoes)
  console.log(`${median(ratios).toFixed(2)} times the emulator alone; at most ${BOUND}`)
  console.log(`${(median(shares) * 100).toFixed(0)} % of it came as it was printed`)
  console.log(
    `the host takes ${memory.map((value) => value.toFixed(0)).join(', ')} MB after each run`,
  )
  console.log(`a key shows after ${echo.toFixed(1)} ms; at most ${LONGEST_ECHO}`)

  const floods = await floodWindow(join(home, 'output'), MEGABYTES, RUNS)
  const inWindow = median(floods.map(({ bare, window }) => window / bare))
  const stillness = median(floods.map((flood) => flood.stillness))
  console.log(`in the window ${inWindow.toFixed(2)} times; at most ${WINDOW_BOUND}`)
  console.log(`which stands still for ${stillness.toFixed(0)} ms; at most ${LONGEST_FRAME}`)

  const isServiceFine = median(ratios) <= BOUND && growth <= MOST_GROWTH && echo <= LONGEST_ECHO
  const isWindowFine = inWindow <= WINDOW_BOUND && stillness <= LONGEST_FRAME
  if (!isServiceFine || !isWindowFine) process.exitCode = 1
} finally {
  const host = runningHost(openDataFolder(join(home, 'service')))
  await client.close()
  if (host) process.kill(host.pid)
  await pause(1000)
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
}
