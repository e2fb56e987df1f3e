/*
 * Runs the terminals module against real shells by calling its handlers directly, with views that
 * act as windows do. Requests go through ask; events come back through tell, which hands them to
 * the views of that client, and each view keeps those with its own subscription id. A view draws
 * into its own emulator and acknowledges a delivery after it is drawn, so the tests can compare
 * what views show. Each test gets a new context, module and list of views.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { Unicode11Addon } from '@xterm/addon-unicode11'
import { Terminal as Emulator } from '@xterm/headless'
import type { TerminalEvent, TerminalRecord } from '@zarvo/contracts/daemon/terminals'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { HostModule } from '../base/host-module.ts'
import { openRegistry } from '../registry/index.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { isRunning } from '../test/running.ts'
import { buildService } from '../test/service.ts'
import { terminalsModule } from './host-module.ts'

const target: WorkspaceTarget = {
  workspace: { daemonFolderId: 'a'.repeat(64), generation: randomUUID() },
  project: '/',
  environment: true,
}
const colors = {
  foreground: '#ffffff',
  background: '#102030',
  cursor: '#ffffff',
  ansi: Array.from({ length: 16 }, () => '#000000'),
}

let context: TestContext
let module: HostModule
let views: View[]

// The screen thread is started from a built file in the programs folder, so the build has to come
// first.
beforeAll(buildService)

beforeEach(async () => {
  context = testContext({
    programs: resolve('daemon/dist'),
    environment: { PATH: process.env.PATH, SHELL: '/bin/bash', PS1: '$ ', LANG: 'C.UTF-8' },
  })
  views = []
  // The callback reads the list when an event arrives, so a view made during a test hears events
  // as soon as it has joined.
  module = await terminalsModule(context)({
    tell(line, { client } = {}) {
      const event = line.event as TerminalEvent
      for (const view of views) if (view.client === client) view.hear(event)
    },
    moved: () => undefined,
  })
})
afterEach(async () => {
  await module.close?.()
  context.remove()
})

type Method = Extract<keyof NonNullable<HostModule['handlers']>, `terminal${string}`>

async function ask<Answer>(method: Method, argument?: unknown, client = 'window'): Promise<Answer> {
  const signal = new AbortController().signal
  return (await module.handlers?.[method]?.({ argument, client, target, signal })) as Answer
}

async function open(more: object = {}) {
  const id = randomUUID()
  const record = await ask<TerminalRecord>('terminalCreate', {
    id,
    colors,
    cols: 80,
    rows: 24,
    directory: context.system.folder.root,
    ...more,
  })
  return { id, record }
}

/** A view as a window has it: it draws what it gets, in order, and says so. */
class View {
  readonly subscription: { id: string; subscriptionId: string }
  readonly client: string
  readonly events: TerminalEvent[] = []
  /**
   * Keeps as many lines as Screen does, so a view that comes late with full history can equal one
   * that was there all along.
   */
  readonly emulator = new Emulator({ allowProposedApi: true, scrollback: 5000 })
  /** Whether it says what it has drawn. */
  isAwake = true
  sequence = 0
  snapshots = 0

  constructor(id: string, client = 'window') {
    this.subscription = { id, subscriptionId: randomUUID() }
    this.client = client
    this.emulator.loadAddon(new Unicode11Addon())
    this.emulator.unicode.activeVersion = '11'
    views.push(this)
  }

  ask<Answer>(method: Method, more: object = {}) {
    return ask<Answer>(method, { ...this.subscription, ...more }, this.client)
  }

  /**
   * A snapshot may come in parts: the one with reset clears the emulator, and the one with
   * complete sets the sequence from which later events count. After a snapshot at 7 the next
   * delivery has to be 8; a gap or a repeat fails. Events without a delivery are only recorded.
   */
  hear(event: TerminalEvent) {
    if (event.subscriptionId !== this.subscription.subscriptionId) return
    this.events.push(event)
    if (!('delivery' in event)) return
    if (event.type === 'snapshot') {
      const { cols, rows } = event.terminal
      if (event.reset) {
        this.snapshots += 1
        // The empty write queues the reset behind output not yet parsed; done at once, older text
        // would be drawn after it.
        this.emulator.write('', () => {
          this.emulator.reset()
          this.emulator.resize(cols, rows)
        })
      }
      if (event.complete) this.sequence = event.sequence
    } else {
      expect(event.sequence).toBe((this.sequence += 1))
    }
    if (event.type === 'resize') {
      this.emulator.write('', () => this.emulator.resize(event.cols, event.rows))
    }
    this.emulator.write('data' in event ? event.data : '', () => {
      if (this.isAwake) void this.ask('terminalAcknowledge', { delivery: event.delivery })
    })
  }

  get text(): string {
    const { active } = this.emulator.buffer
    const lines = Array.from({ length: active.length }, (_, row) =>
      active.getLine(row)?.translateToString(true),
    )
    return lines.join('\n')
  }

  async shows(text: string) {
    await vi.waitFor(() => expect(this.text).toContain(text))
  }

  async type(data: string) {
    // Writing needs the lease, and acquiring yields undefined while another view holds control.
    const lease = await this.ask<{ id: string }>('terminalAcquire')
    await this.ask('terminalWrite', { leaseId: lease.id, data })
  }
}

async function follow(id: string, client?: string): Promise<View> {
  const view = new View(id, client)
  await view.ask('terminalSubscribe')
  return view
}

test('a shell runs in its folder with the person’s environment, and answers what is typed', async () => {
  const folder = join(context.system.folder.root, 'ein Ordner')
  mkdirSync(folder)
  const { id, record } = await open({ directory: folder })
  expect(record).toMatchObject({ directory: folder, shell: 'bash', running: true })
  const view = await follow(id)
  // The echo of the typed line holds only the unexpanded expressions, so the 42 can come only from
  // the shell.
  await view.type('echo "$PWD|$TERM|$TERM_PROGRAM|$((6 * 7))|🦊"; exit 3\r')
  await view.shows(`${folder}|xterm-256color|zarvo|42|🦊`)
  const exit = expect.objectContaining({ type: 'exit', exitCode: 3 })
  await vi.waitFor(() => expect(view.events).toContainEqual(exit))
  expect(await ask('terminalList')).toMatchObject([{ id, running: false, exitCode: 3 }])
})

test('a program that draws its screen while views come and go is shown whole, wherever it is cut', async () => {
  const drawn = '\x1b[?1049h\x1b[2J\x1b[3;4H\x1b[1;31mred 界🦊\x1b[0m\x1b[?25l\x1b]0;A title\x07end'
  // One byte per write cuts escape sequences and the UTF-8 of 界 (three bytes) and 🦊 (four) in the
  // middle.
  const script = `process.stdout.write(Buffer.from(${JSON.stringify(drawn)}).subarray(AT, AT + 1))`
  const bytes = Buffer.byteLength(drawn)
  const slowly = `let at = 0; const next = () => { ${script.replaceAll('AT', 'at')}; at += 1
    if (at < ${bytes}) setTimeout(next, 3) }; next(); setTimeout(() => {}, 60_000)`
  const { id } = await open()
  const first = await follow(id)
  await first.type(`exec '${process.execPath}' -e '${slowly}'\r`)
  const later: View[] = []
  while (!first.text.includes('end')) {
    later.push(await follow(id))
    await new Promise((resolve) => setTimeout(resolve, 7))
  }
  // In the echoed script an escape code stands between 🦊 and end, so this text appears only once
  // it is drawn.
  for (const view of [first, ...later]) await view.shows('red 界🦊end')
  expect(new Set([first, ...later].map(({ text }) => text)).size).toBe(1)
  const last = await follow(id)
  await vi.waitFor(() => expect(last.events[0]).toMatchObject({ terminal: { title: 'A title' } }))
})

test('a view that sleeps holds up neither the program nor the others, and then sees the screen', async () => {
  const { id } = await open()
  const sleeper = await follow(id)
  const other = await follow(id)
  await vi.waitFor(() => expect(sleeper.snapshots).toBe(1))
  sleeper.isAwake = false
  // About 2.7 million bytes, well over the 1 MiB of unread output that makes a program wait. The
  // split quotes keep the echo of the command from containing the awaited word.
  await other.type('seq 400000; echo "do""ne"\r')
  await other.shows('done')
  const told = sleeper.events.length
  expect(told).toBeLessThan(70)
  sleeper.isAwake = true
  await sleeper.ask('terminalAcknowledge', { delivery: told })
  await sleeper.shows('done')
  // First what is in sight, and once the program is silent, all that a view keeps.
  await vi.waitFor(() => expect(sleeper.text).toBe(other.text))
  // The sleeper catches up by a few pictures of the screen, not by all the output it missed.
  expect(sleeper.snapshots).toBeLessThan(5)
})

test('one view types at a time, and control passes on when it lets go', async () => {
  const { id } = await open()
  const [first, second] = [await follow(id), await follow(id, 'another')]
  const controls = (view: View) => view.events.findLast(({ type }) => type === 'control')
  await vi.waitFor(() => expect(controls(second)).toBeDefined())
  const lease = await first.ask<{ id: string }>('terminalAcquire')
  expect(controls(first)).toMatchObject({ lease })
  expect(controls(second)).toMatchObject({ controller: expect.any(String) })
  expect(await second.ask('terminalAcquire')).toBeUndefined()
  // View and lease have to match: the right lease from another view is refused, and so is a
  // made-up one from the view in control.
  for (const [view, leaseId] of [
    [second, lease.id],
    [first, randomUUID()],
  ] as const) {
    await expect(view.ask('terminalWrite', { leaseId, data: 'no' })).rejects.toThrow('control')
  }
  await first.ask('terminalResize', { leaseId: lease.id, cols: 100, rows: 30 })
  await vi.waitFor(() => expect(second.emulator.cols).toBe(100))

  // The window is closed: nobody says goodbye.
  module.released?.('window')
  // Read without waiting, so control has to be told anew before released returns.
  expect(controls(second)).not.toHaveProperty('controller')
  await second.type('stty size\r')
  await second.shows('30 100')
})

test('a terminal that is gone is told to be, and its ending takes what runs in it along', async () => {
  const { id } = await open()
  const view = await follow(id)
  // The shell ignores both signals, so ending the terminal takes more than asking it to go.
  await view.type('trap "" HUP TERM; echo "pid:$$"\r')
  await view.shows('pid:')
  await ask('terminalTerminate', { id })
  const pid = Number(/pid:(\d+)/.exec(view.text)?.[1])
  expect(isRunning(pid)).toBe(false)
  await ask('terminalTerminate', { id })
  expect(await ask('terminalList')).toEqual([])
  const late = await follow(id)
  expect(late.events).toEqual([{ ...late.subscription, type: 'unavailable' }])
})

/**
 * The registry entry that ties a saved terminal, id, to a running one, runtimeId. Putting the same
 * id again with another runtimeId changes the tie.
 */
const record = (runtimeId: string, id: string) => ({
  type: 'put' as const,
  resource: {
    kind: 'terminal' as const,
    ...context.use(openRegistry).identity(),
    id,
    title: 'Terminal',
    directory: '/',
    runtimeId,
  },
})

test('the output of an ended program stays until its record names another', async () => {
  const saved = randomUUID()
  const first = randomUUID()
  context.use(openRegistry).apply([record(first, saved)])
  await open({ id: first })
  await (await follow(first)).type('echo last words; exit\r')
  await vi.waitFor(async () =>
    expect(await ask('terminalList')).toMatchObject([{ running: false }]),
  )
  // Opening another terminal must not drop the ended one while its record still names it.
  await open()
  await (await follow(first)).shows('last words')
  context.use(openRegistry).apply([record(randomUUID(), saved)])
  await open()
  // Three were opened; the first is gone, now that its record names another id.
  expect(await ask<TerminalRecord[]>('terminalList')).toHaveLength(2)
})

test('terminals that have ended make room for another one, though their records are kept', async () => {
  const ids = Array.from({ length: 128 }, () => randomUUID())
  context.use(openRegistry).apply(ids.map((id) => record(id, randomUUID())))
  await Promise.all(ids.map((id) => open({ id })))
  // All 128 still run, so none can make room and the 129th is refused.
  await expect(open()).rejects.toThrow('At most 128')
  await (await follow(ids[5]!)).type('exit\r')
  await vi.waitFor(async () =>
    expect(await ask('terminalList')).toContainEqual(expect.objectContaining({ running: false })),
  )
  await open()
  expect(await ask('terminalList')).not.toContainEqual(expect.objectContaining({ id: ids[5] }))
})

// Each case replaces or adds one field of an otherwise valid request; the second value is a part
// of the expected message.
test.each([
  [{ id: 'x' }, 'Invalid'],
  [{ workId: 'a Desk' }, 'Invalid'],
  [{ project: '/elsewhere' }, 'Invalid'],
  [{ cols: 1 }, 'Invalid'],
  [{ directory: 'relative' }, 'Invalid'],
  [{ directory: '/no/such/folder' }, 'not there'],
  [{ profile: '/usr/bin/env' }, 'no shell'],
  [{ agentToken: 'token' }, 'agents'],
])('a terminal is refused with %o', async (more, reason) => {
  await expect(open(more)).rejects.toThrow(reason)
})

test('a thousand sizes end at the last one, for the program and for every view', async () => {
  const { id } = await open()
  const [view, other] = [await follow(id), await follow(id)]
  const { id: leaseId } = await view.ask<{ id: string }>('terminalAcquire')
  // The last step is 999, which gives 20 + 99 columns and 10 + 9 rows; stty prints rows first, as
  // 19 119.
  for (let step = 0; step < 1000; step += 1) {
    await view.ask('terminalResize', { leaseId, cols: 20 + (step % 100), rows: 10 + (step % 30) })
  }
  // Typing applies a size that still waits for its pause, so stty already sees the last one.
  await view.ask('terminalWrite', { leaseId, data: 'stty size\r' })
  await vi.waitFor(() => expect([other.emulator.cols, other.emulator.rows]).toEqual([119, 19]))
  await other.shows('19 119')
  // Sizes in quick succession are held about 100 milliseconds apart, so the thousand requests make
  // few events.
  expect(view.events.filter(({ type }) => type === 'resize').length).toBeLessThan(100)
})
