/*
 * Runs the service's commands against a service made anew for each test, and checks their answers,
 * their exit status and what they leave on disk. Most requests go through `content`, which returns
 * the parsed output and drops the status; tests that care for the status call service.run.
 * Processes that a test starts itself get service.environment, so that they work on the same store
 * as the commands. The build comes first because such processes run daemon/dist/daemon-cli.js
 * directly.
 */
import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { createInterface } from 'node:readline'
import { text } from 'node:stream/consumers'
import type { ContentChangePage } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentReceipt } from '@zarvo/contracts/daemon/content/operation'
import { isLocked } from '@zarvo/sqlite/lock'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testContext, withoutRounds } from '../test/context.ts'
import { buildService, type TestService, testService } from '../test/service.ts'
import { followAnnouncements } from './announcements.ts'

let service: TestService
beforeAll(buildService)
// Each test starts without a store, so the first save in it takes position 1, which the tests
// below count on.
beforeEach(() => {
  service = testService()
})
afterEach(async () => {
  vi.restoreAllMocks()
  await service.remove()
})

const root = resolve(import.meta.dirname, '../..')
/**
 * The status is not looked at: a refused change comes back like any other answer, while a command
 * that fails without output makes JSON.parse throw.
 */
const content = async <Answer>(request: object) =>
  JSON.parse((await service.run('content', JSON.stringify(request))).output) as Answer

/** Starts a process that saves so many Desks one after the other. */
const writer = (count: number) =>
  spawn(process.execPath, ['scripts/run.mjs', 'daemon/test/writer.ts', String(count)], {
    cwd: root,
    env: service.environment,
    stdio: ['ignore', 'pipe', 'inherit'],
  })

test('two processes that write one store get every position in its feed once', async () => {
  // Both writers run at the same time. Reading ends when each closes its output, so the feed is
  // read only after the last acknowledgement.
  const written = await Promise.all([writer(200), writer(200)].map(({ stdout }) => text(stdout)))
  const { storeId } = await content<ContentHome>({ method: 'home' })
  const receipts: ContentReceipt[] = []
  // Each page starts at the cursor of the one before. Only an empty page ends the loop, so a short
  // page cannot cut the feed off early.
  for (let after = 0, more = true; more;) {
    const page = await content<ContentChangePage>({ method: 'changes', storeId, after })
    receipts.push(...page.changes.map(({ receipt }) => receipt))
    more = page.changes.length > 0
    after = page.cursor
  }
  // Positions must be 1, 2, 3 and so on: a gap such as 1, 3 fails as much as a double such as 1,
  // 2, 2. The length is not held against 400, since making the inbox takes a position too.
  expect(receipts.map(({ sequence }) => sequence)).toEqual(receipts.map((_, index) => index + 1))
  const saved = new Set(receipts.map(({ operationId }) => operationId))
  const acknowledged = written.join('').trim().split('\n')
  expect(acknowledged).toHaveLength(400)
  // Comparing the missing ids with an empty list makes a failure name the saves that were lost.
  expect(acknowledged.filter((id) => !saved.has(id))).toEqual([])
})

test('a watch tells of saves by other processes as they happen, and ends with its input', async () => {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'execution-watch'], {
    cwd: root,
    env: service.environment,
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  // One iterator serves the whole test, and lines that arrive before they are asked for wait in
  // it.
  const lines = createInterface({ input: child.stdout })[Symbol.asyncIterator]()
  const next = async () => JSON.parse((await lines.next()).value)
  expect(await next()).toEqual({ type: 'endpoint' })

  const { storeId, inboxId } = await content<ContentHome>({ method: 'home' })
  // Making the store is itself a change: it puts the inbox at position 1, so the announcement
  // spans from 0 to 1.
  const made = { type: 'content', storeId, workIds: [inboxId], after: 0, cursor: 1 }
  expect(await next()).toEqual(made)
  const id = randomUUID()
  const commands = [{ type: 'create-work', id, title: 'Garden' }]
  const operation = { operationId: randomUUID(), storeId, revisions: { [id]: null }, commands }
  const { receipt } = await content<{ receipt: ContentReceipt }>({ method: 'apply', operation })
  const { sequence: cursor } = receipt
  // One save moves the cursor by one. With the inbox at 1 this save gets sequence 2, so the line
  // says after 1, cursor 2.
  const saved = { type: 'content', storeId, workIds: [id], after: cursor - 1, cursor }
  expect(await next()).toEqual(saved)

  const key = { owner: '@zarvo/appearance', key: 'theme' }
  await service.ask('client-plugins', { method: 'set', ...key, value: 1 })
  expect(await next()).toEqual({ type: 'plugins', times: 1 })
  await service.attach()
  // The host that starts also says how this computer stands in the account.
  expect([await next(), await next()]).toContainEqual({ type: 'endpoint' })
  child.stdin.end()
  // The listener is added in the same turn that closes the input, so the exit cannot come before
  // it.
  expect(await new Promise((end) => child.once('exit', end))).toBe(0)
})

test('the store that the first request makes is announced at once', async () => {
  withoutRounds()
  const context = testContext({ folder: service.folder })
  const announce = vi.fn()
  // Following starts in this process before there is a store; the request below then makes the
  // store in another process.
  const stop = followAnnouncements(context, announce)
  const { storeId } = await content<ContentHome>({ method: 'home' })
  // Other announcements may come as well: one matching call is enough.
  await vi.waitFor(() => {
    expect(announce).toHaveBeenCalledWith(expect.objectContaining({ type: 'content', storeId }))
  })
  stop()
  context.remove()
})

test('a command whose output nobody reads any more does its work to the end', async () => {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'content'], {
    cwd: root,
    env: service.environment,
  })
  // The reading end goes before the request is sent. The command reads its whole input first, so
  // its answer is bound to meet a closed pipe.
  child.stdout.destroy()
  child.stdin.end(JSON.stringify({ method: 'home' }))
  expect(await text(child.stderr)).toBe('')
  // The process may have ended while its errors were read, and 'exit' does not come twice. The
  // event is awaited only while exitCode is still null.
  expect(child.exitCode ?? (await once(child, 'exit'))[0]).toBe(0)
})

test('only a change that was refused ends with an answer and status 2', async () => {
  const answers = await Promise.all(
    [
      { method: 'home' },
      { method: 'apply', operation: {} },
      { method: 'list', storeId: randomUUID(), parentId: null },
      { method: 'nothing' },
    ].map((request) => service.run('content', JSON.stringify(request))),
  )
  // The empty operation cannot be parsed, but it is an `apply`, so contentAnswer turns the failure
  // into a refusal and the command returns 2. The unknown store and the unknown method fail
  // outside an `apply`; those failures are thrown on and end with 1.
  expect(answers.map(({ status }) => status)).toEqual([0, 2, 1, 1])
  expect(JSON.parse(answers[1]!.output)).toMatchObject({
    status: 'refused',
    error: { code: 'invalid' },
  })
  expect(answers[3]).toEqual({ status: 1, output: '', errors: 'Unknown content request.\n' })

  const refused = await service.run('client-plugins', '{ half')
  expect(refused).toMatchObject({ status: 2, errors: '' })
  expect(JSON.parse(refused.output)).toMatchObject({ ok: false })
})

test('content and the registry answer without a host, and start none', async () => {
  await content({ method: 'home' })
  expect(await service.ask('execution', { method: 'local' })).toMatchObject({ ok: true })
  // A host would show itself by holding the lock or by its descriptor file, so both must be
  // absent.
  expect(isLocked(service.folder.hostLock)).toBe(false)
  expect(existsSync(service.folder.hostDescriptor)).toBe(false)
})

test('on a disk that takes nothing more, content shows and a change waits', async () => {
  const home = await content<ContentHome>({ method: 'home' })
  const { state, stores } = service.folder
  // The files that writing needs beside each of these cannot be made.
  const blocked = [state, join(stores, `${home.storeId}.sqlite`)].map((path) => `${path}-shm`)
  // Each link points into a folder that does not exist, so making the file through it fails.
  // symlinkSync throws where a file already stands, so this also needs the earlier command to have
  // left no such file behind.
  for (const path of blocked) symlinkSync(join(stores, 'nowhere/at all'), path)
  expect(await content({ method: 'home' })).toEqual(home)
  const id = randomUUID()
  const commands = [{ type: 'create-work', id, title: 'Garden' }]
  const operation = { operationId: randomUUID(), storeId: home.storeId, revisions: {}, commands }
  const save = () => content({ method: 'apply', operation })
  // The request is understood, so contentAnswer has moved its code from 'invalid' to 'busy' by the
  // time the store fails. The same operation, with the same id, must then be saved once the links
  // are gone.
  expect(await save()).toMatchObject({ status: 'refused', error: { code: 'busy' } })
  for (const path of blocked) rmSync(path)
  expect(await save()).toMatchObject({ status: 'saved' })
})

test('only the person can read what the service keeps, and no log holds the token', async () => {
  await content({ method: 'home' })
  const { value } = (await service.attach()) as { value: { token: string } }
  // The mask keeps the bits of group and others: mode 600 leaves 0, while 644 would leave 44.
  expect(statSync(service.folder.hostDescriptor).mode & 0o077).toBe(0)
  // A running host makes and removes files at any moment.
  await service.run('stop')
  const files = readdirSync(service.folder.root, { recursive: true, encoding: 'utf8' })
  // Without this the loop below would pass on an empty folder.
  expect(files.length).toBeGreaterThan(10)
  for (const file of files) {
    const { mode } = statSync(join(service.folder.root, file))
    // The name stands beside the mode so that a failure tells which file is open to others.
    expect([file, (mode & 0o077).toString(8)]).toEqual([file, '0'])
  }
  expect(readFileSync(join(service.folder.log, 'service.log'), 'utf8')).not.toContain(value.token)
})
