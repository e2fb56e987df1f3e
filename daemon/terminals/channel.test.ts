/*
 * Calls the terminals' channel methods directly, with a shell behind them and no channel between.
 * `ask` is for methods that answer once; `attach` subscribes, gathers the output and acknowledges
 * what it gets. A fresh context and module for each test keep records and attachments apart, and
 * `told` gathers what this computer's windows hear about control. Output comes when the shell gets
 * to it and is waited for, while endings are there as soon as the call that causes them returns.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { RemoteTerminal } from '@zarvo/contracts/daemon/content/terminal-channel'
import type { TerminalEvent } from '@zarvo/contracts/daemon/terminals'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ChannelDevice } from '../base/channel-method.ts'
import type { HostModule } from '../base/host-module.ts'
import { openRegistry } from '../registry/index.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { buildService } from '../test/service.ts'
import { terminalsModule } from './host-module.ts'

const phone: ChannelDevice = { key: 'phone', label: 'Phone' }
const size = { cols: 50, rows: 20 }

let context: TestContext
let module: HostModule
/** What windows of this computer hear. */
let told: TerminalEvent[]

beforeAll(buildService)

beforeEach(async () => {
  context = testContext({
    programs: resolve('daemon/dist'),
    environment: { PATH: process.env.PATH, SHELL: '/bin/bash', PS1: '$ ', LANG: 'C.UTF-8' },
  })
  told = []
  module = await terminalsModule(context)({
    tell: (line) => void told.push(line.event as TerminalEvent),
    moved: () => undefined,
  })
})
afterEach(async () => {
  // The image test closes its module itself, so this can be the second time.
  await module.close?.()
  context.remove()
})

/**
 * Being async, it turns what an `act` method throws into a rejection, so tests check refusals of
 * both kinds with `rejects`.
 */
async function ask<Answer>(name: string, params: object, device = phone): Promise<Answer> {
  const method = module.channel?.[`terminals.${name}`]
  if (!method || 'subscribe' in method) throw new Error(`There is no ${name} to ask for.`)
  const answer = 'act' in method ? method.act(params, device) : await method.answer(params, device)
  return answer as Answer
}

async function create(): Promise<RemoteTerminal> {
  const directory = context.system.folder.root
  return (await ask<{ terminal: RemoteTerminal }>('create', { ...size, directory })).terminal
}

/** Shows the terminal on a device that draws all that it gets. */
function attach(id: string, device = phone) {
  const method = module.channel?.['terminals.attach']
  if (!method || !('subscribe' in method)) throw new Error('Nothing can be attached.')
  // Later events change this same object, so a test can go on reading it after `attach` has
  // returned.
  const seen = { text: '', ended: undefined as unknown }
  const { stop } = method.subscribe({ id, ...size }, device, (event, end) => {
    const { data = '', delivery } = event as { data?: string; delivery?: number }
    seen.text += data
    if (end) seen.ended = event
    // Waits for a microtask because an event may come while `subscribe` is still attaching, before
    // the attachment can be found. Unacknowledged deliveries would count against the 32 that may
    // be on the way.
    if (delivery !== undefined) queueMicrotask(() => void ask('ack', { id, delivery }, device))
  })
  const shows = (text: string) => vi.waitFor(() => expect(seen.text).toContain(text))
  return { seen, stop, shows }
}

test('a device opens a terminal, types, names it and removes it', async () => {
  const { id, directory } = await create()
  expect(directory).toBe(context.system.folder.root)
  const { shows, seen } = attach(id)
  // The quotes keep the echo of the typed line from matching: only what the command prints
  // contains `hello` in one piece. `tput cols` prints the 50 columns of `size`.
  await ask('input', { id, data: 'echo he""llo; tput cols\r' })
  await shows('hello')
  await shows('50')
  await ask('rename', { id, title: '  Garden  ' })
  const { terminals } = await ask<{ terminals: RemoteTerminal[] }>('list', {})
  expect(terminals).toMatchObject([{ id, title: 'Garden', running: true, ...size }])
  await ask('remove', { id })
  expect(seen.ended).toMatchObject({ cause: 'removed' })
  // Removing what is gone is no error, while starting it is refused as 'not-found'.
  await ask('remove', { id })
  expect(openRegistry(context).read().resources).toEqual([])
  await expect(ask('start', { id, ...size })).rejects.toMatchObject({ code: 'not-found' })
})

test('what was typed as the channel dropped arrives before the device attaches again', async () => {
  const { id } = await create()
  const before = attach(id)
  // Without a return the line stays half typed, and the rest follows after the device has stopped.
  await ask('input', { id, data: 'echo on""e; ' })
  before.stop()
  // The attachment has ended but still counts for a minute, so this is written to the terminal.
  await ask('input', { id, data: 'echo tw""o\r' })
  const after = attach(id)
  await after.shows('two')
  expect(after.seen.text).toMatch(/one\s+two/)
  // The minute belongs to the device that was attached; another key finds nothing.
  const stranger = { key: 'tablet', label: '' }
  await expect(ask('input', { id, data: 'x' }, stranger)).rejects.toMatchObject({
    code: 'not-attached',
  })
})

test('of two windows on one channel, the last one shows the terminal', async () => {
  const { id } = await create()
  const first = attach(id)
  const second = attach(id)
  expect(first.seen.ended).toMatchObject({ cause: 'replaced' })
  // The first window was detached when the second came, so its late stop must leave the second
  // one's attachment alone.
  first.stop()
  await ask('input', { id, data: 'echo he""re\r' })
  await second.shows('here')
  expect(first.seen.text).not.toContain('here')
})

test('a device takes control by typing, and this computer has it and its size again after', async () => {
  const { id } = await create()
  // Windows name a terminal by its `runtimeId`, devices by the id of its record.
  const [record] = openRegistry(context).read().resources
  const runtimeId = (record as { runtimeId: string }).runtimeId
  const subscription = { id: runtimeId, subscriptionId: randomUUID() }
  const signal = new AbortController().signal
  const asWindow = (
    method: 'terminalSubscribe' | 'terminalAcquire' | 'terminalResize',
    more = {},
  ) =>
    module.handlers?.[method]?.({
      argument: { ...subscription, ...more },
      client: 'window',
      signal,
      target: {
        workspace: { daemonFolderId: 'a'.repeat(64), generation: randomUUID() },
        project: '/',
        environment: true,
      },
    }) as { id: string }
  // The latest word on control: a `lease` when a window holds it, a `controller` when a device
  // does.
  const control = () => told.filter(({ type }) => type === 'control').at(-1)
  asWindow('terminalSubscribe')
  const lease = asWindow('terminalAcquire')
  // This is the size that the attachment remembers and gives back at the end.
  asWindow('terminalResize', { leaseId: lease.id, cols: 100, rows: 40 })
  await vi.waitFor(() => expect(control()).toHaveProperty('lease'))

  const shown = attach(id)
  // The command prints nothing; typing alone is what takes control.
  await ask('input', { id, data: 'true\r' })
  expect(control()).not.toHaveProperty('lease')
  expect(control()).toHaveProperty('controller')
  // The window still has its old lease, which no longer lets it size the terminal.
  expect(() => asWindow('terminalResize', { leaseId: lease.id, ...size })).toThrow('control')
  // No other device shows the terminal, so it returns from 50 by 20 to 100 by 40.
  shown.stop()
  expect(control()).not.toHaveProperty('controller')
  await vi.waitFor(async () => {
    const { terminals } = await ask<{ terminals: RemoteTerminal[] }>('list', {})
    expect(terminals).toMatchObject([{ cols: 100, rows: 40 }])
  })
})

test('a pasted image becomes a file that only its type names', async () => {
  const { id } = await create()
  attach(id)
  // Twelve bytes, sent below as 0 to 5 and 5 to 12.
  const image = Buffer.from('PNG and more')
  const send = (offset: number, end: number, more: object = {}) =>
    ask<{ path?: string; received?: number }>('upload', {
      id,
      upload: 'a1',
      offset,
      size: image.length,
      type: 'image/png',
      data: image.subarray(offset, end).toString('base64'),
      ...more,
    })
  // A type that is not in the table, an id that looks like a path, and data that is not base64.
  for (const wrong of [{ type: 'text/html' }, { upload: '../../etc' }, { data: '%' }]) {
    await expect(send(0, 5, wrong)).rejects.toMatchObject({ code: 'invalid' })
  }
  expect(await send(0, 5)).toEqual({ received: 5 })
  // Five bytes are there, so a piece at 7 would leave a gap. The refusal does not end the upload,
  // which goes on at 5.
  await expect(send(7, 12)).rejects.toMatchObject({ code: 'invalid' })
  const { path = '' } = await send(5, 12)
  // The name is 16 random bytes in hex and holds nothing that the device sent.
  expect(path).toMatch(/\/[0-9a-f]{32}\.png$/)
  expect(readFileSync(path)).toEqual(image)
  await module.close?.()
  expect(existsSync(path)).toBe(false)
})
