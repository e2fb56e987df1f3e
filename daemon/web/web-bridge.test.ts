/*
 * Runs a web bridge inside the test process and speaks to it over plain HTTP, raw sockets and
 * WebSockets; where its end or its replacement matters, it starts the same bridge as a child
 * command instead. The bridge in the process, its credentials and one token are made once and
 * shared, so a test must leave them usable for those after it. Calls go through `ask` and `post`,
 * event streams through `followAs`, terminals through `connect`. The commands share the data of a
 * second service, and tests issue passes for them by opening that same data.
 */
import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { once } from 'node:events'
import { request as httpRequest } from 'node:http'
import { connect as connectSocket } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import type {
  TerminalBridgeFrame,
  TerminalPageFrame,
} from '@zarvo/contracts/daemon/terminal-socket'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { openState } from '../base/state.ts'
import { openSignals } from '../signals/index.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { type TestService, testService } from '../test/service.ts'
import { standInService } from '../test/stand-in-service.ts'
import { ownHost } from './address.ts'
import { openCredentials, type Credentials } from './credentials.ts'
import { startWebBridge, type WebBridge } from './server.ts'

const service = testService()
/** A person's own bridge runs as a command, over data of its own: each one ends what others issued. */
const person = testService()
/**
 * Asks again until the check no longer throws, or vitest's patience ends. A check that merely
 * returns false counts as passed, so it has to assert something.
 */
const soon = (check: () => unknown) => vi.waitFor(check)
let appRoot: string
let context: TestContext
let credentials: Credentials
let personal: TestContext
let bridge: WebBridge
let token: string
/**
 * The headers of a rightful page of the shared bridge. Tests spread them and alter what they are
 * about.
 */
let own: Record<string, string>

beforeAll(async () => {
  appRoot = await standInService('web-bridge')
  const files = join(appRoot, 'client/dist/ui')
  mkdirSync(files, { recursive: true })
  writeFileSync(join(files, 'index.html'), '<html><head></head></html>')
  writeFileSync(join(files, 'plugin-host.html'), 'a host')
  // It lies two folders above the served `client/dist/ui`, just where `/../../secret.txt` would
  // lead.
  writeFileSync(join(appRoot, 'client/secret.txt'), 'a secret')
  const contextOf = ({ folder, environment }: TestService) =>
    testContext({ folder, programs: join(appRoot, 'daemon/dist'), environment })
  context = contextOf(service)
  personal = contextOf(person)
  credentials = context.use(openCredentials)
  bridge = await startWebBridge(context, 47_800)
  token = credentials.issue('token')
  // The port is read from the bridge, not repeated from the call above, as are the ports in the
  // tests.
  own = { origin: `http://127.0.0.1:${bridge.port}`, 'x-zarvo-token': token }
})
// The bridge closes while its context still stands, and the services go after the contexts that
// were opened over their folders.
afterAll(async () => {
  await bridge.close()
  context.remove()
  personal.remove()
  await service.remove()
  await person.remove()
})

/** `fetch` would tidy up the very addresses and headers that these tests are about. */
async function ask(method: string, path: string, headers: Record<string, string>, body = '') {
  // `path` is sent as it is written, dots and escapes included. A `host` among the headers changes
  // the name that the bridge reads, but not where the connection goes.
  const address = { host: '127.0.0.1', port: bridge.port, path, method, headers }
  // Only a failed connection rejects. A refusal such as 403 resolves like any other answer, so
  // tests can look at it.
  const response = await new Promise<import('node:http').IncomingMessage>((resolve, reject) =>
    httpRequest(address, resolve).on('error', reject).end(body),
  )
  return { status: response.statusCode, headers: response.headers, text: await text(response) }
}

/**
 * Headers that are given replace `own` altogether, hence the spreading by callers. The default is
 * read at each call, so it may be set as late as `beforeAll`.
 */
const post = (method: string, body: unknown, headers = own) =>
  ask('POST', `/__zarvo/${method}`, headers, JSON.stringify(body))

test('a browser gets the token once it has followed a link, which no other can use', async () => {
  const link = credentials.issue('link')
  const welcome = await ask('GET', `/?link=${link}`, {})
  // Node gives `set-cookie` as a list even for one cookie. The empty default lets the next line
  // fail as an expectation instead of a type error.
  const [cookie = ''] = welcome.headers['set-cookie'] ?? []
  expect(cookie).toMatch(/^zarvo-web-\d+=.*HttpOnly; SameSite=Strict$/)
  // Another bridge on this computer leaves a cookie of its own, which browsers send along.
  const page = await ask('GET', '/index.html', { cookie: `zarvo-web-1=x; ${cookie.split(';')[0]}` })
  expect(page.headers['x-frame-options']).toBe('DENY')
  // The token stands in a tag that the bridge adds: the page written in `beforeAll` has an empty
  // head. Two cookies beginning with `zarvo-web-` were sent, and a good token shows that the right
  // one was read.
  const [, given = ''] = /zarvo-bridge-token" content="(\w+)"/.exec(page.text) ?? []
  expect(credentials.standing('token', given)).toBe('good')

  // The link was spent by the first visit, so following it again gives no cookie.
  expect((await ask('GET', `/?link=${link}`, {})).headers).not.toHaveProperty('set-cookie')
  // These are spellings of one page: `%69` is an `i`, and the doubled slash is easily missed by a
  // comparison of paths. With a cookie of the right name and a wrong value, none may contain the
  // tag with the token.
  for (const path of ['/', '/index.html', '/?x=1', '/%69ndex.html', '//index.html']) {
    const stranger = await ask('GET', path, { cookie: `zarvo-web-${bridge.port}=guessed` })
    expect(stranger.text).not.toMatch('content=')
  }
  const host = await ask('GET', '/plugin-host.html', {})
  expect(host.headers['content-security-policy']).toMatch(/sandbox allow-scripts/)
  // The same climb out of the folder, written plainly, with escaped slashes and with escaped dots.
  // It is refused with 403, whereas a name that is merely absent gets 404 below.
  for (const path of ['/../../secret.txt', '/..%2f..%2fsecret.txt', '/%2e%2e/%2e%2e/secret.txt']) {
    expect(await ask('GET', path, {})).toMatchObject({ status: 403, text: '' })
  }
  expect(await ask('GET', '/nothing.js', {})).toMatchObject({ status: 404 })
})

test('only the bridge’s own pages may call, by its own name and with a token', async () => {
  const home = { method: 'home' }
  expect(await post('content', home)).toMatchObject({ status: 200 })
  for (const name of ['localhost', ownHost(context.use(openState), bridge.port)]) {
    const host = `${name}:${bridge.port}`
    // Host and origin change together, as they do when a browser opens the bridge under that name.
    const named = { ...own, host, origin: `http://${host}` }
    expect(await post('content', home, named), name).toMatchObject({ status: 200 })
  }
  // Each of these departs from the accepted headers in one point, so a refusal can be put down to
  // that point. The token of a cookie is a genuine pass, but of the wrong kind.
  const strangers = {
    'without a token': { ...own, 'x-zarvo-token': '' },
    'with a guessed token': { ...own, 'x-zarvo-token': 'a'.repeat(64) },
    'with the token of a cookie': { ...own, 'x-zarvo-token': credentials.issue('cookie') },
    'of another site': { ...own, origin: 'https://elsewhere.example' },
    'of another port': { ...own, origin: 'http://127.0.0.1:1' },
    'of no page': { 'x-zarvo-token': token },
    'by a name that points here': { ...own, host: 'elsewhere.example' },
    'by the name of another server': { ...own, host: `zarvo-1.localhost:${bridge.port}` },
  }
  for (const [who, headers] of Object.entries(strangers)) {
    expect(await post('content', home, headers), who).toMatchObject({ status: 403, text: '' })
  }
  expect(await post('filesChanged', null)).toMatchObject({ status: 404 })
  // Every plain object inherits a `constructor`, so a careless lookup of the method by name would
  // find one.
  expect(await post('constructor', null)).toMatchObject({ status: 404 })
})

test('a page that breaks off its connection harms nobody', async () => {
  const asked = 'GET / HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n'
  // Where in the bridge's work the reset falls is a matter of timing, hence the many tries.
  for (let n = 0; n < 100; n++) {
    const socket = connectSocket(bridge.port, '127.0.0.1').on('error', () => undefined)
    // What nobody reads makes the end an abrupt one.
    socket.write(asked + 'x'.repeat(100_000), () => socket.resetAndDestroy())
    await once(socket, 'close')
  }
  // A refusal is enough here: it shows that the bridge still answers.
  expect((await ask('GET', '/index.html', own)).status).toBe(403)

  // With `allowHalfOpen` this side stays open after the bridge has ended its own. The stream has
  // to be resumed, as `end` comes only once everything before it was read.
  const silent = connectSocket({ port: bridge.port, host: '127.0.0.1', allowHalfOpen: true })
  silent.on('error', () => undefined).resume()
  silent.write(asked)
  await once(silent, 'end')
  // It keeps its half open, until what it writes finds nobody any more.
  await soon(() => {
    // The first write after the other side is gone may still seem to succeed. A later look then
    // finds the socket destroyed, which is why the write is repeated.
    silent.write('x')
    expect(silent.destroyed).toBe(true)
  })
})

/** Starts the command that serves browsers, and gives the address of the link that it prints. */
async function serveBrowsers() {
  const cli = join(appRoot, 'daemon/dist/daemon-cli.js')
  const child = spawn(process.execPath, [cli, 'web'], { env: person.environment })
  // The link is expected in the first piece of output. Without one, `new URL('')` throws and the
  // test fails here.
  const [printed] = await once(child.stdout, 'data')
  const { host, port } = new URL(/http\S+/.exec(String(printed))?.[0] ?? '')
  // Until it has ended it holds the lock of the one bridge, and writes into the data folder.
  const stop = async () => {
    // The `exit` event of an ended child has passed, and waiting for it would never finish. The
    // answer has the shape of that event: status, then signal.
    if (child.exitCode !== null) return [child.exitCode, null]
    // Listening begins before the kill, so that the exit cannot be missed.
    const exit = once(child, 'exit')
    child.kill()
    return exit
  }
  // Only browsers lead such a name to this computer by themselves.
  return { child, stop, host, origin: `http://127.0.0.1:${port}` }
}

test('links that are asked for at the same moment all lead to the one bridge', async () => {
  // Its last port belongs to somebody else by now.
  const keep = `INSERT OR REPLACE INTO device VALUES ('webPort', ?)`
  // The shared bridge in this process holds that port, so the command finds its remembered port
  // taken.
  personal.use(openState).run(keep, String(bridge.port))
  const all = await Promise.all(Array.from({ length: 6 }, serveBrowsers))
  await Promise.all(all.map(({ stop }) => stop()))
  // `host` of a URL includes the port, so a single entry means that all six links share both name
  // and port.
  const hosts = new Set(all.map(({ host }) => host))
  expect(hosts.size).toBe(1)
  expect([...hosts][0]).toMatch(/^zarvo-\w+\.localhost:/)
  expect([...hosts][0]).not.toContain(`:${bridge.port}`)
})

test('a bridge that is stopped ends at once, whatever a page still waits for', async () => {
  const { stop, origin } = await serveBrowsers()
  // Opened over the data of the command's bridge, so that bridge accepts tokens issued in this
  // process.
  const passes = personal.use(openCredentials)
  const call = (method: string, workspace: unknown) =>
    fetch(`${origin}/__zarvo/${method}`, {
      method: 'POST',
      headers: {
        origin,
        'x-zarvo-token': passes.issue('token'),
        'x-zarvo-workspace': JSON.stringify(workspace),
      },
      body: '{}',
    })
  const answer = await call('openExecutionEnvironment', null)
  const opened = (await answer.json()) as { value: WorkspaceTarget }
  // Refused, not cut off: a browser would send it again, to whoever has the port by then.
  const refused = expect(call('workAgent', opened.value.workspace)).resolves.toMatchObject({
    status: 503,
  })
  // Gives the call time to reach the bridge, so that the stop finds it waiting.
  await pause(200)
  // Status 0 and no signal: the command ended by itself on being told to, and was not struck down.
  expect(await stop()).toEqual([0, null])
  await refused
})

test('pages hear what others change, and the registry’s revision', async () => {
  // This stream is still open when another page of the same name connects. Its late end must not
  // take the newer stream along.
  const last = await followAs('first')
  const [first, second] = await Promise.all([followAs('first'), followAs('second')])
  // A page that connects anew may do so before its last stream is seen to end.
  last.end()
  await pause(100)
  const changed = { channel: 'clientPlugins', event: { type: 'changed' } }
  expect(first.heard).toContainEqual(changed)
  expect(first.heard).toContainEqual({ channel: 'execution', event: { type: 'endpoint' } })
  // Emptied in place, because the readers go on pushing into these very arrays.
  const forget = () => [first, second].forEach(({ heard }) => heard.splice(0))

  forget()
  const write = { method: 'set', owner: '@zarvo/appearance', key: 'theme', value: 1 }
  // The change names its page, so the second page hears of it and the first, which made it, does
  // not.
  await post('clientPlugins', write, { ...own, 'x-zarvo-plugin-client': 'first' })
  await soon(() => expect(second.heard).toEqual([changed]))
  expect(first.heard).toEqual([])

  forget()
  // Raised by no page, so both hear it.
  context.use(openSignals).raise('plugins')
  await soon(() => expect([first.heard, second.heard]).toEqual([[changed], [changed]]))

  forget()
  const commands = [{ type: 'remove', id: randomUUID() }]
  // The operation builds on revision 0, so the event announces revision 1.
  const operation = { operationId: randomUUID(), revision: 0, commands }
  await post('execution', { method: 'apply-environment', operation })
  const event = { type: 'sessions', revision: 1 }
  await soon(() => expect(second.heard).toEqual([{ channel: 'execution', event }]))
  first.end()
  second.end()
})

test('however many pages are open, their browser has connections left for calls', async () => {
  const pages: Awaited<ReturnType<typeof followAs>>[] = []
  for (const page of ['a', 'b', 'c', 'd', 'e', 'f']) pages.push(await followAs(page))
  const ended = () => pages.map(({ isEnded }) => isEnded())
  // The pages came one after another, so the two oldest streams give way and four stay. Browsers
  // commonly allow six HTTP/1.1 connections to one host, which leaves two for calls.
  await soon(() => expect(ended()).toEqual([true, true, false, false, false, false]))
  for (const { end } of pages) end()
})

async function followAs(page: string) {
  const heard: unknown[] = []
  let isEnded = false
  const end = new AbortController()
  const response = await fetch(`http://127.0.0.1:${bridge.port}/__zarvo/events`, {
    method: 'POST',
    headers: { ...own, 'x-zarvo-plugin-client': page },
    signal: end.signal,
  })
  const read = async () => {
    for await (const piece of response.body!.pipeThrough(new TextDecoderStream())) {
      for (const line of piece.split('\n')) {
        if (line.startsWith('data:')) heard.push(JSON.parse(line.slice(5)))
      }
    }
  }
  // Reading goes on unawaited. It rejects when the stream is broken off, by the bridge or by
  // `end`; a stream that finishes in order would leave `isEnded` false.
  read().catch(() => (isEnded = true))
  // Waits for two events, so the stream is known to be followed before a test changes anything.
  await soon(() => expect(heard.length).toBeGreaterThan(1))
  return { heard, isEnded: () => isEnded, end: () => end.abort() }
}

test('calls go on when the host was stopped and started', async () => {
  const echo = async (argument: string) =>
    JSON.parse((await post('agentConnections', argument)).text)
  expect(await echo('before')).toEqual({ ok: true, value: 'before' })
  await service.run('stop')
  // Calls may fail while the host is coming back, hence the repeated asking.
  await soon(async () => expect(await echo('after')).toEqual({ ok: true, value: 'after' }))
})

test('a socket carries what is typed in order, and nothing for a page that is not known', async () => {
  const opened = JSON.parse((await post('openExecutionEnvironment', {})).text)
  const { workspace } = opened.value

  const terminal = { id: 't', subscriptionId: 's' }
  const socket = await connect(token, workspace)
  expect(socket.heard).toEqual([{ type: 'ready' }])
  const keys = [...'typed']
  socket.ask('terminalSubscribe', terminal)
  // Nothing waits for the subscription to be answered. The writes share its `subscriptionId` and
  // thus its queue in the bridge, which keeps them behind it and in order.
  for (const data of keys) socket.ask('terminalWrite', { ...terminal, data })
  // One `ready`, one result of subscribing, then a result and an event for each key: 2 + 2 * 5 =
  // 12 frames.
  await soon(() => expect(socket.heard).toHaveLength(2 + 2 * keys.length))
  const events = socket.heard.filter(({ type }) => type === 'event')
  expect(events).toMatchObject(keys.map((data) => ({ event: { data } })))
  socket.send({ type: 'unknown' } as never)
  await soon(() => expect(socket.isClosed()).toBe(true))

  const stranger = await connect('a'.repeat(64), workspace)
  expect(stranger.heard).toMatchObject([{ type: 'error' }])
  await soon(() => expect(stranger.isClosed()).toBe(true))
  // Another site's origin is refused in the handshake already, so the socket never opens and the
  // error carries the status.
  await expect(connect(token, workspace, 'https://elsewhere.example')).rejects.toThrow('403')
})

async function connect(given: string, workspace: unknown, origin = own.origin) {
  const heard: TerminalBridgeFrame[] = []
  const socket = new WebSocket(`ws://127.0.0.1:${bridge.port}/__zarvo/terminals`, { origin })
  socket.on('message', (data) => heard.push(JSON.parse(String(data))))
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject))
  const send = (frame: TerminalPageFrame) => socket.send(JSON.stringify(frame))
  send({ type: 'connect', token: given, workspace: workspace as null })
  // The first frame is `ready` or an error; either way the caller finds exactly one.
  await soon(() => expect(heard).toHaveLength(1))
  let requestId = 0
  return {
    heard,
    send,
    isClosed: () => socket.readyState === socket.CLOSED,
    ask(method: 'terminalSubscribe' | 'terminalWrite', argument: unknown) {
      requestId += 1
      send({ type: 'request', requestId, method, argument })
    },
  }
}

test('a new bridge knows the browsers of the last one only when it takes over in an update', async () => {
  const passes = personal.use(openCredentials)
  const { child, stop, host, origin } = await serveBrowsers()
  const home = (token: string) =>
    fetch(`${origin}/__zarvo/content`, {
      method: 'POST',
      headers: { origin, 'x-zarvo-token': token },
      body: '{"method":"home"}',
    })
  const proof = async () =>
    (
      await fetch(`${origin}/__zarvo/proof`, { method: 'POST', headers: { origin }, body: '1' })
    ).text()
  const before = passes.issue('token')
  const cookie = passes.issue('cookie')
  const proved = await proof()
  expect((await home(before)).status).toBe(200)
  const description = join(appRoot, 'daemon/dist/build.json')
  const built = readFileSync(description, 'utf8')
  // Two updates in a row, as the command has to run the successor of a successor too. Each
  // inherits its output, so every new link arrives at the same child.
  for (const digest of ['second', 'third']) {
    writeFileSync(description, JSON.stringify({ version: '0.1.0', digest }))
    const [printed] = await once(child.stdout, 'data')
    expect(String(printed)).toContain(`${host}/?link=`)
  }
  // The token from before the update is refused, while a new token works and the old cookie stays
  // good.
  const refused = await home(before)
  expect([refused.status, refused.headers.get('x-zarvo-auth')]).toEqual([403, null])
  expect((await home(passes.issue('token'))).status).toBe(200)
  expect([passes.standing('cookie', cookie), await proof()]).toEqual(['good', proved])
  expect(await stop()).toEqual([0, null])
  // Put back before the next command starts from the same programs.
  writeFileSync(description, built)

  const next = await serveBrowsers()
  expect(next.host).toBe(host)
  // This start is no update: the address stays, but the old cookie is unknown and the proof
  // differs.
  expect(passes.standing('cookie', cookie)).toBe('unknown')
  expect(await proof()).not.toBe(proved)
  await next.stop()
})
