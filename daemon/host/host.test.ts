import { randomUUID } from 'node:crypto'
import { IncomingMessage, ServerResponse } from 'node:http'
import { createConnection, Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { Refusal } from '@zarvo/basics/refusal'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { HostConnection } from '@zarvo/service-client/host-connection'
import { hostRequest } from '@zarvo/service-client/host-request'
import { openHostStream } from '@zarvo/service-client/host-stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Listeners, StartModule } from '../base/host-module.ts'
import { MAX_BODY_BYTES } from '../base/json-body.ts'
import type { RunningHost } from '../host-process/index.ts'
import { standInSession } from '../test/stand-in-session.ts'
import { Clients } from './clients.ts'
import { type HttpRequest, openHttpHost } from './http.ts'
import { openHost } from './index.ts'
import { Modules } from './modules.ts'

/**
 * A folder that was never attached and one whose generation is outdated are refused with the same
 * sentence, so tests for both cases compare with this.
 */
const SESSION_SENTENCE = 'Folder session changed or is missing.'

/**
 * The same letter gives the same folder, but each call a new generation: session('a') called twice
 * stands for one folder whose session has changed.
 */
const session = (letter: string): DaemonFolderSession => ({
  daemonFolderId: letter.repeat(64),
  generation: randomUUID(),
})

/** Folders by their path, and what clients attached and left behind. */
let folders: Map<string, WorkspaceTarget>
/** Finds the next folder in its own time. */
let openFolder: ((path: string) => Promise<WorkspaceTarget | undefined>) | undefined
let environment: WorkspaceTarget
let attached: unknown[][]
let released: unknown[][]
/**
 * Stays undefined until the workAgent handler runs, so a test can wait for it to know that the
 * request has arrived.
 */
let finish: ((answer: string) => void) | undefined
let listeners: Listeners
let host: RunningHost
let connections: HostConnection[]
const token = 'a'.repeat(64)
const log = { note: () => undefined, fault: () => undefined }
const logFolder = '/log'

const standIn: StartModule = (given) => {
  listeners = given
  return {
    runtimes: {
      async open(path) {
        // Taken out before it is awaited: it serves one call, and a test sees from its being
        // undefined that the search has begun.
        const find = openFolder
        openFolder = undefined
        const target = find ? await find(path) : folders.get(path)
        if (!target) throw new Error(`A path that must not get out: ${path}`)
        return target
      },
      environment: async () => environment,
    },
    handlers: {
      session: ({ target }) => standInSession(target),
      // Hands back the project beside the argument, which shows to which folder the host has led
      // the session of the request.
      codeIntelligence: ({ argument, target }) => [argument, target.project],
      // Pending until a test calls finish, so that a client can leave while its request is still
      // running.
      workAgent: () => new Promise((end) => (finish = end)),
      async switchBranch({ argument, target, client }) {
        // Each call gives the folder another generation, stores it and tells the clients before it
        // returns. With an asker, that client is left out of the telling; without one, everybody
        // who has the folder hears of it.
        const move = (asker?: string) => {
          const workspace = { ...target.workspace, generation: randomUUID() }
          folders.set(target.project, { ...target, workspace })
          listeners.moved(workspace, asker)
          return workspace
        }
        // The order decides which generation is the last. With 'after another' the asker's own
        // change is; with 'before another' a foreign one follows, and the answer below carries a
        // session that is already outdated.
        if (argument === 'after another') move()
        const workspace = move(client)
        if (argument === 'before another') move()
        // Whoever asked has heard of the other one before the answer.
        if (argument) await pause(50)
        return standInSession({ ...target, workspace })
      },
      agentConnections: ({ argument }) => argument,
    },
    activity: () => ({ terminals: 1 }),
    attached: (...what) => attached.push(what),
    released: (...what) => released.push(what),
  }
}

beforeEach(async () => {
  // The letter of the path becomes the folder's id: '/a' gets 64 times 'a', so the two folders
  // never share one.
  folders = new Map(
    ['/a', '/b'].map((project) => [project, { project, workspace: session(project.slice(1)) }]),
  )
  environment = { project: '/home', workspace: session('e'), environment: true }
  attached = []
  released = []
  finish = undefined
  connections = []
  host = await openHost({
    token,
    instanceId: 'one',
    build: 'b',
    modules: [standIn],
    log,
    logFolder,
  })
})
afterEach(async () => {
  // The connections go first, so that they do not meet the end of the host as a loss. Some tests
  // have closed the host by now, which is why closing it twice must do no harm.
  await Promise.all(connections.map((connection) => connection.close()))
  await host.close()
})

/**
 * Reads the host at the time of the call, so that it also leads to one that a test has put in
 * place of the first.
 */
const descriptor = (more = {}) => ({ url: host.url, token, instanceId: 'one', ...more })

async function connect() {
  const events = { filesChanged: vi.fn(), agentActivity: vi.fn() }
  const connection = new HostConnection(descriptor(), 'zarvo://app', events)
  // Noted before it connects, so that it is closed after the test even when connecting fails.
  connections.push(connection)
  await connection.connect()
  return Object.assign(connection, { events })
}

/**
 * Only finds the folder; no client has it attached until a separate request does that.
 */
const open = (project: string) =>
  hostRequest(descriptor(), '/open', { project }) as Promise<WorkspaceTarget>

test('without the token nothing is answered, not even why', async () => {
  const refused = hostRequest(descriptor({ token: 'b'.repeat(64) }), '/instance')
  await expect(refused).rejects.toMatchObject({ executionCause: 'unauthorized' })
  // Without a header the check hashes an empty text. Both digests still have the same length,
  // without which timingSafeEqual would throw instead of answering no.
  const answer = await fetch(`${host.url}/instance`, { method: 'POST' })
  expect([answer.status, await answer.text()]).toEqual([403, ''])
})

test('a request reaches the folder that its session names', async () => {
  const connection = await connect()
  const a = await connection.attach(await open('/a'))
  const b = await connection.attach(await open('/b'))
  expect(await connection.request('codeIntelligence', 1, a)).toEqual([1, '/a'])
  expect(await connection.request('codeIntelligence', 2, b)).toEqual([2, '/b'])
  expect(await hostRequest(descriptor(), '/connections', { argument: 'x' })).toBe('x')

  // The id is right and only the generation is not: the folder is found among those attached, and
  // then the comparison refuses it.
  const old = { ...a.target.workspace, generation: randomUUID() }
  await expect(connection.request('codeIntelligence', 3, a, old)).rejects.toThrow(SESSION_SENTENCE)
  // Every plain object inherits a property of this name, so a handler looked up carelessly by name
  // would be found here.
  await expect(connection.request('constructor', 3, a)).rejects.toThrow('does not offer that')
  await connection.release(a)
  expect(released).toEqual([[connection.id, a.target.workspace.daemonFolderId]])
  // The session itself is still the current one. What is missing after the release is the client's
  // entry for that folder.
  const late = { clientId: connection.id, workspace: a.target.workspace }
  await expect(hostRequest(descriptor(), '/rpc/codeIntelligence', late)).rejects.toThrow(
    SESSION_SENTENCE,
  )
})

test('modules hear once who has a folder open, and once that they have not', async () => {
  const connection = await connect()
  const target = await open('/a')
  const { daemonFolderId } = target.workspace
  const client = { clientId: connection.id, ...target }
  await hostRequest(descriptor(), '/attach', client)
  // The second time only replaces the target under the same folder id, which is not news for the
  // modules. Likewise the second release finds nothing to delete and tells nobody.
  await hostRequest(descriptor(), '/attach', client)
  expect(attached).toEqual([[connection.id, target]])
  await hostRequest(descriptor(), '/release', client)
  await hostRequest(descriptor(), '/release', client)
  expect(released).toEqual([[connection.id, daemonFolderId]])
})

test('a folder that moved on is not attached under its old session', async () => {
  const connection = await connect()
  const old = await open('/a')
  // Same id, new generation: what was opened a moment ago is outdated before it gets attached.
  folders.set('/a', { project: '/a', workspace: session('a') })
  await expect(connection.attach(old)).rejects.toThrow(SESSION_SENTENCE)
  expect(connection.contexts.size).toBe(0)
})

test('a changed session reaches every client that has the folder', async () => {
  const [asker, other, stranger] = [await connect(), await connect(), await connect()]
  const mine = await asker.attach(await open('/a'))
  const theirs = await other.attach(await open('/a'))
  await stranger.attach(await open('/b'))

  await asker.request('switchBranch', null, mine)
  // The new session is written to the stream before the line about files, so once this event is
  // there, the other client knows the session too.
  await vi.waitFor(() => expect(other.events.filesChanged).toHaveBeenCalled())
  expect(other.events.filesChanged).toHaveBeenCalledWith({ project: '/a', files: null, tree: true })
  expect(theirs.target.workspace).toEqual(mine.target.workspace)
  expect(await asker.request('codeIntelligence', 1, mine)).toEqual([1, '/a'])
  expect(await other.request('codeIntelligence', 2, theirs)).toEqual([2, '/a'])
  // The asker is passed over on the stream, since its answer brings the new session; the stranger
  // has another folder attached.
  expect(asker.events.filesChanged).not.toHaveBeenCalled()
  expect(stranger.events.filesChanged).not.toHaveBeenCalled()
})

test.each(['before another', 'after another'])(
  'a session that was changed %s one goes on with the last',
  async (order) => {
    const connection = await connect()
    const context = await connection.attach(await open('/a'))
    await connection.request('switchBranch', order, context)
    // With 'before another' the asker's change makes one generation and the foreign one a second.
    // The stream tells the second, then the answer brings the first, which must not replace it.
    // With 'after another' the stream tells the first and the answer brings the last.
    expect(context.target.workspace).toEqual(folders.get('/a')?.workspace)
    expect(await connection.request('codeIntelligence', 1, context)).toEqual([1, '/a'])
  },
)

test('only the environment that runs is attached again, never a fresh one', async () => {
  const { generation } = environment.workspace
  const again = (reattach: object) => hostRequest(descriptor(), '/environment/open', { reattach })
  expect(await again({ generation })).toEqual(environment)
  await expect(again({ generation: randomUUID() })).rejects.toMatchObject({
    executionCause: 'identity-mismatch',
  })
})

test('a request that is too large is refused in a sentence', async () => {
  // The argument alone reaches the limit, and the JSON around it takes the body beyond.
  const argument = 'x'.repeat(MAX_BODY_BYTES)
  await expect(hostRequest(descriptor(), '/connections', { argument })).rejects.toThrow('too large')
})

test('a fault is told in one general sentence', async () => {
  await expect(open('/secret')).rejects.toThrow(/^The local Zarvo service ran into a problem/)
})

test('a client that vanishes lets go of its folders, while its requests go on', async () => {
  const client = { clientId: 'x', parentOrigin: '' }
  const stream = new AbortController()
  // Opened without a HostConnection, so that aborting it cuts the stream with no farewell.
  await openHostStream(descriptor(), client, stream.signal)
  const target = await open('/a')
  await hostRequest(descriptor(), '/attach', { ...client, ...target })
  const running = hostRequest(descriptor(), '/rpc/workAgent', { ...client, ...target })
  // Without this wait the stream could break before the request has passed the check of its
  // session, and it would be refused instead of going on.
  await vi.waitFor(() => expect(finish).toBeDefined())

  stream.abort()
  // No folder id means that the client has let go of everything at once.
  await vi.waitFor(() => expect(released).toEqual([['x', undefined]]))
  finish?.('done')
  expect(await running).toBe('done')
})

test('a folder that was found too late for its client is not kept for it', async () => {
  const connection = await connect()
  const target = await open('/a')
  let find: (() => void) | undefined
  const found = new Promise<void>((resolve) => (find = resolve))
  openFolder = (path) => found.then(() => folders.get(path))
  const client = { clientId: connection.id, ...target }
  const attaching = hostRequest(descriptor(), '/attach', client)
  // The attach request is now waiting for its folder. Only then may the client leave, or it would
  // be missing from the start and the late case would not be tried.
  await vi.waitFor(() => expect(openFolder).toBeUndefined())
  await connection.close()
  find?.()
  await expect(attaching).rejects.toThrow('not connected any more')
  await expect(hostRequest(descriptor(), '/rpc/codeIntelligence', client)).rejects.toThrow(
    SESSION_SENTENCE,
  )
})

test('a client that reads nothing any more is let go without harm', async () => {
  vi.useFakeTimers()
  // Without a connection, a response never gets rid of what was written to it.
  const stream = new ServerResponse(new IncomingMessage(new Socket()))
  const failed = vi.fn()
  stream.on('error', failed)
  const clients = new Clients(new Modules(log, logFolder), log)
  clients.connect('x', stream)
  clients.detach('x')
  // Covers three signs of life at 20 seconds each. The stream is ended but never closes here, so
  // the timer still runs, and a write after the end would raise an error.
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(failed).not.toHaveBeenCalled()
})

test('a client that comes while the host ends does not hold it up', async () => {
  const { port } = new URL(host.url)
  const socket = createConnection(Number(port), '127.0.0.1').on('error', () => undefined)
  // The length announced is that of the whole body, while only its first character is sent: the
  // host goes on waiting for the rest.
  const body = JSON.stringify({ clientId: 'late' })
  socket.write(
    `POST /events HTTP/1.1\r\nHost: a\r\nAuthorization: Bearer ${token}\r\nContent-Length: ${body.length}\r\n\r\n{`,
  )
  // The host has read what was sent before a later request is answered.
  await hostRequest(descriptor(), '/instance')
  // Its patience with requests never ends, so nothing else may be what lets it go.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // Not awaited yet, because the end waits for this very request. The rest is sent while the host
  // is ending, and then the response is destroyed instead of answered.
  const ended = host.close()
  socket.write(body.slice(1))
  await ended
  vi.useRealTimers()
})

test('a module that fails takes neither the host nor the other modules with it', async () => {
  const closed = vi.fn()
  const fault = vi.fn()
  const fail = () => {
    throw new Error('Broken.')
  }
  const modules: StartModule[] = [
    () => ({ close: closed, released: closed }),
    () => ({ close: fail, released: fail, handlers: { agentConnections: () => 1n } }),
  ]
  await host.close()
  const options = { token, instanceId: 'one', build: 'b', modules: modules.toReversed(), logFolder }
  host = await openHost({ ...options, log: { ...log, fault } })
  const connection = await connect()
  await expect(hostRequest(descriptor(), '/connections')).rejects.toThrow('ran into a problem')
  await connection.close()
  expect(closed).toHaveBeenCalledWith(connection.id, undefined)
  await host.close()
  // One each for the answer, the release and the close.
  expect(fault).toHaveBeenCalledTimes(3)
})

test('a module that could not start is tried again when somebody asks for it', async () => {
  const damaged = new Refusal('A file is damaged.')
  // Fails when the host opens and again at the first request; the second request gets the module.
  // The host opens all the same, and the third start is the last, since a module that runs is not
  // started again for '/vault'.
  const start = vi.fn<StartModule>().mockRejectedValueOnce(damaged).mockRejectedValueOnce(damaged)
  start.mockReturnValue({ handlers: { agentConnections: () => 'mended' } })
  await host.close()
  const options = { token, instanceId: 'one', build: 'b', modules: [start], log, logFolder }
  host = await openHost(options)
  const ask = () => hostRequest(descriptor(), '/connections')
  await expect(ask()).rejects.toThrow('A file is damaged. The log is in /log.')
  expect(await ask()).toBe('mended')
  await expect(hostRequest(descriptor(), '/vault')).rejects.toThrow('does not offer that')
  expect(start).toHaveBeenCalledTimes(3)
})

test('modules that answer one request fail the start', async () => {
  const modules: StartModule[] = [
    standIn,
    () => ({ handlers: { codeIntelligence: () => 'another' } }),
  ]
  const options = { token, instanceId: 'one', build: 'b', modules, log, logFolder }
  // The name of the request that both answer has to be in the message.
  await expect(openHost(options)).rejects.toThrow('"codeIntelligence"')
})

test('a module that hangs takes no time from the others when they end', async () => {
  vi.useFakeTimers()
  const order: string[] = []
  const module = (name: string, end: Promise<void>) => () => ({
    close() {
      order.push(name)
      return end
    },
  })
  const never = new Promise<void>(() => undefined)
  const modules = new Modules(log, logFolder)
  const starts = [
    module('first', never),
    module('second', Promise.resolve()),
    module('last', never),
  ]
  await modules.start(starts, listeners)
  const ended = vi.fn()
  void modules.close().then(ended)
  // Checked with nothing awaited in between: all three are asked to close at once, the last
  // started first, though the last one never finishes.
  expect(order).toEqual(['last', 'second', 'first'])
  // After this time the modules that never finish are waited for no longer.
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  expect(ended).toHaveBeenCalled()
})

test('a request that fails unforeseen ends its own connection alone', async () => {
  const fault = vi.fn()
  const respond = async ({ path, response }: HttpRequest) => {
    if (path === '/broken') throw new Error('Broken.')
    response.end('fine')
  }
  // Built without the rest of the host, so that the failure gets past everything but the server's
  // own catch. That destroys the response, and the client sees a broken connection instead of a
  // status.
  const http = await openHttpHost(token, respond, { ...log, fault })
  const ask = (path: string) =>
    fetch(http.url + path, { method: 'POST', headers: { authorization: `Bearer ${token}` } })
  await expect(ask('/broken')).rejects.toThrow('fetch failed')
  expect(fault).toHaveBeenCalledOnce()
  expect(await (await ask('/')).text()).toBe('fine')
  await http.close()
})

test('the clients of a host that ends hear of it and keep what to attach again', async () => {
  const connection = await connect()
  await connection.attach(await open('/a'))
  await host.close()
  await vi.waitFor(() => expect(connection.ended).toBe(true))
  expect(connection.events.filesChanged).toHaveBeenCalledWith(
    expect.objectContaining({ project: '/a', error: expect.stringContaining('Reconnecting') }),
  )
  // The folder stays noted although the stream is gone, so the client knows what to attach to the
  // next host.
  expect(connection.contexts.size).toBe(1)
})

test('a list of files too long for a line says that anything may have changed', async () => {
  const { events } = await connect()
  // Another line of that length would end the stream, and is not told.
  listeners.tell({ type: 'terminal', event: 'x'.repeat(1_100_000) })
  // One name of 1,000,000 characters passes the limit of a line together with the JSON around it,
  // so the list is replaced by null. That it arrives also shows that the stream outlived the line
  // before.
  const changes = { project: '/a', files: ['x'.repeat(1_000_000)] }
  listeners.tell({ type: 'files', changes })
  await vi.waitFor(() =>
    expect(events.filesChanged).toHaveBeenCalledWith({ project: '/a', files: null }),
  )
})

test('the instance says what runs in it', async () => {
  await connect()
  const activity = { terminals: 1, clients: 1, operations: 0 }
  const instance = { instanceId: 'one', build: 'b', activity }
  expect(await hostRequest(descriptor(), '/instance')).toEqual(instance)
})
