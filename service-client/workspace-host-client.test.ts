import { randomUUID } from 'node:crypto'
import { subscribe, unsubscribe } from 'node:diagnostics_channel'
import { once } from 'node:events'
import { existsSync, writeFileSync } from 'node:fs'
import type { ClientRequest } from 'node:http'
import { createServer } from 'node:net'
import { join } from 'node:path'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { runningHost } from '@zarvo/daemon/host-process/descriptor'
import { type TestService, testService } from '@zarvo/daemon/test/service'
import { standInService } from '@zarvo/daemon/test/stand-in-service'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { WorkspaceHostClient } from './workspace-host-client.ts'

let appRoot: string
beforeAll(async () => {
  appRoot = await standInService('host-client')
})

let service: TestService
let folder: string
let client: WorkspaceHostClient
/**
 * A test may replace `client`, so all that were made are kept here to be closed.
 */
const clients: WorkspaceHostClient[] = []

function newClient(project?: string) {
  // Without `project` the client has no folder to fall back on when none is attached.
  const made = new WorkspaceHostClient(
    { appRoot, executable: process.execPath, environment: service.environment },
    { appRoot, parentOrigin: 'zarvo://app', ...(project && { project }) },
  )
  clients.push(made)
  return made
}

beforeEach(() => {
  service = testService()
  folder = temporaryFolder()
  // The session's generation follows this file: writing another value later makes an earlier
  // session stale.
  writeFileSync(join(folder, 'generation'), randomUUID())
  client = newClient()
})
afterEach(async () => {
  // The clients leave first, while the service that they talk to is still there.
  await Promise.all(clients.splice(0).map((each) => each.close()))
  await service.remove()
})

async function open(): Promise<DaemonFolderSession> {
  const { workspace } = (await client.run('openProject', folder)) as {
    workspace: DaemonFolderSession
  }
  return workspace
}

/** Resolves when the client has heard that its folders are gone. */
async function loseHost(lose: () => void) {
  // Listens before the loss, so that the news cannot be missed. A new listener is told at once of
  // what is open, but without `error`, so that first call does not count.
  const lost = new Promise<void>((heard) => {
    client.onFilesChanged(({ error }) => error && heard())
  })
  lose()
  await lost
}

const killHost = () => loseHost(() => process.kill(runningHost(service.folder)!.pid, 'SIGKILL'))

test('what only tells of a running host starts none', async () => {
  expect(await client.run('backups', { type: 'problems' })).toEqual({ problems: [] })
  expect(await client.run('agentBrowsers', { type: 'list' })).toEqual({ browsers: [] })
  // No session is given, nothing is attached and no project was named, so the search for a folder
  // ends in this refusal.
  await expect(client.run('codeIntelligence', '/')).rejects.toThrow('Connect an authorized folder')
  expect(existsSync(service.folder.hostDescriptor)).toBe(false)
  // This call does need a host, so here one is started.
  expect(await client.run('agentConnections', 'x')).toBe('x')
})

test('a call for a session that has changed is refused and sends nothing', async () => {
  const session = await open()
  expect(await client.run('codeIntelligence', 'src', session)).toEqual([folder, 'src'])
  // The folder is the same and only the generation differs, which is enough for a refusal.
  const old = { ...session, generation: randomUUID() }
  await expect(client.run('codeIntelligence', 'src', old)).rejects.toThrow('Folder session changed')
  // `null` is not the same as no session: only `undefined` is filled in with the attached folder.
  await expect(client.run('codeIntelligence', 'src', null)).rejects.toThrow(
    'Folder session changed',
  )
})

test('a host that was killed and started anew serves the next call', async () => {
  // With a project, a call that finds nothing attached can open the folder again.
  client = newClient(folder)
  const session = await open()
  await killHost()
  expect(await client.run('codeIntelligence', 'src', session)).toEqual([folder, 'src'])
})

test('what is asked in the instant after the host died reaches the next one', async () => {
  await open()
  const { pid } = runningHost(service.folder)!
  process.kill(pid, 'SIGKILL')
  const isThere = () => {
    try {
      // Signal 0 sends nothing; it throws once the process is gone.
      return process.kill(pid, 0)
    } catch {
      return false
    }
  }
  // Without a wait, so that the client cannot hear of it first.
  while (isThere());
  // The loop kept the event loop busy, so the client still takes its connection for live. The call
  // fails with `HostGone`, and is asked once more of a new host.
  expect(await client.run('agentConnections', 'x')).toBe('x')
})

test('whoever takes the address of a host that was killed is told nothing', async () => {
  const session = await open()
  // Read while the host runs, since its port is needed after its death.
  const { url } = runningHost(service.folder)!
  await killHost()
  const told: string[] = []
  // Greets each connection like a healthy event stream before anything is asked, and notes
  // whatever it is sent.
  const stranger = createServer((socket) => {
    socket.on('error', () => undefined).on('data', (data) => told.push(String(data)))
    socket.write('HTTP/1.1 200 OK\r\ncontent-type: application/x-ndjson\r\n\r\n{"type":"ready"}\n')
  })
  stranger.listen(Number(new URL(url).port), '127.0.0.1')
  await once(stranger, 'listening')
  onTestFinished(() => void stranger.close())
  const signIn = { type: 'sign-in', password: 'correct horse' }
  // Whether this succeeds does not matter here, only what the stranger hears.
  await client.run('codeIntelligence', 'src', session).catch(() => undefined)
  expect(await client.run('agentConnections', signIn)).toEqual(signIn)
  await client.close()
  // Checked after closing, so that a farewell sent to the old address would be noticed too.
  expect(told).toEqual([])
})

test('after a lost stream everything is attached again that is still there', async () => {
  const streams: ClientRequest[] = []
  const watch = (message: unknown) => {
    const { request } = message as { request: ClientRequest }
    if (request.path === '/events') streams.push(request)
  }
  // The channel reports the HTTP requests of this whole process, so the listener has to be taken
  // off again.
  subscribe('http.client.request.start', watch)
  onTestFinished(() => void unsubscribe('http.client.request.start', watch))
  // The newest stream is looked up at the moment of the cut, because attaching again opens
  // another. The host itself goes on running.
  const cutStream = () => loseHost(() => streams.at(-1)?.destroy())

  const session = await open()
  const environment = await client.run('openExecutionEnvironment', undefined)
  const { workspace } = environment as { workspace: DaemonFolderSession }
  await cutStream()
  expect(await client.run('codeIntelligence', 'src', session)).toEqual([folder, 'src'])
  expect(await client.run('codeIntelligence', 'src', workspace)).toEqual(['/', 'src'])

  // Changed before the cut, so that attaching again meets a folder with another generation. The
  // environment does not depend on it and keeps its session.
  writeFileSync(join(folder, 'generation'), randomUUID())
  await cutStream()
  await expect(client.run('codeIntelligence', 'src', session)).rejects.toThrow(
    'Folder session changed',
  )
  expect(await client.run('codeIntelligence', 'src', workspace)).toEqual(['/', 'src'])
})

test('an environment is attached again only while the same one runs', async () => {
  const opened = (await client.run('openExecutionEnvironment', undefined)) as {
    instanceId: string
    workspace: DaemonFolderSession
  }
  const { instanceId, workspace } = opened
  // Both must match what is attached: the instance of the host and the generation of the
  // environment.
  const reattach = { instanceId, generation: workspace.generation }
  expect(await client.run('openExecutionEnvironment', { reattach })).toEqual(opened)
  await killHost()
  await expect(client.run('openExecutionEnvironment', { reattach })).rejects.toMatchObject({
    executionCause: 'endpoint-stopped',
  })
  // Asking for a certain instance must not start another in its place.
  expect(runningHost(service.folder)).toBeUndefined()
  // Now a host runs, but under another instance id.
  await service.attach()
  await expect(client.run('openExecutionEnvironment', { reattach })).rejects.toMatchObject({
    executionCause: 'identity-mismatch',
  })
})

test('a terminal that is left while it is being connected is not followed', async () => {
  const session = await open()
  const terminal = { id: 't', subscriptionId: 's' }
  const subscribe = () => client.terminals.subscribe(terminal, () => undefined, session)
  // Not awaited, so that `detachAll` overtakes the connecting.
  const left = subscribe()
  await client.terminals.detachAll()
  await expect(left).rejects.toThrow('closed before it was connected')
  // Nothing of it is left that would make this one a duplicate.
  await subscribe()
})

test('a key reaches its terminal while an agent runs, and leaving waits for neither', async () => {
  const session = await open()
  // Stays unanswered until the host is killed at the end.
  const agent = client.run('workAgent', { action: 'write' }, session)
  const receive = vi.fn()
  const terminal = { id: 't', subscriptionId: 's' }
  await client.terminals.subscribe(terminal, receive, session)
  await expect(client.terminals.subscribe(terminal, receive, session)).rejects.toThrow('Duplicate')
  const keys = [...'typed']
  // All five keys are sent without waiting for one another, yet must arrive in the order typed.
  await Promise.all(
    keys.map((data) => client.terminals.command('terminalWrite', { ...terminal, data }, session)),
  )
  await vi.waitFor(() => expect(receive).toHaveBeenCalledTimes(keys.length))
  expect(receive.mock.calls.map(([{ data }]) => data)).toEqual(keys)

  // The expectation is attached now, since a rejection that came before the final `await` would
  // count as unhandled.
  const ended = expect(agent).rejects.toThrow()
  // It holds back every call about the folder's files until it is answered.
  const held = expect(client.run('switchBranch', 'main', session)).rejects.toThrow()
  // `switchBranch` occupies the host queue, but a terminal whose folder is attached does not pass
  // through it.
  await client.terminals.command('terminalWrite', { ...terminal, data: '!' }, session)
  await vi.waitFor(() => expect(receive).toHaveBeenCalledTimes(keys.length + 1))
  // Neither of them would ever end.
  await client.close()
  await expect(client.run('codeIntelligence', '/', session)).rejects.toThrow('Workspace is closed.')
  // `close` stopped waiting for the host queue after two seconds and left both calls open; the
  // death of the host ends them.
  process.kill(runningHost(service.folder)!.pid, 'SIGKILL')
  await Promise.all([ended, held])
})
