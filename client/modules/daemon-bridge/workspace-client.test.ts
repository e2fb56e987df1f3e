/*
 * Checks which folder session goes out with a call, which answer may replace a session, and how a
 * repeated save keeps its operation id. Calls go through a real client whose sender records them
 * in `sent`, in sending order, and leaves them open. The tests answer them by index, so a later
 * call can finish before an earlier one. Sessions come from those answers, so a folder has to be
 * opened and answered before its calls get through.
 */
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { expect, test } from 'vitest'
import { workspaceClient, type ClientMethod } from './workspace-client.ts'

/**
 * The digit makes an id easy to recognise; the random generation keeps two folders made from the
 * same digit unequal as wholes.
 */
const folder = (digit: string): DaemonFolderSession => ({
  daemonFolderId: digit.repeat(64),
  generation: crypto.randomUUID(),
})

interface Sent {
  method: ClientMethod
  argument: unknown
  session: DaemonFolderSession | null
  answer(value: unknown): Promise<ServiceResult>
}

/** A client whose calls stay open until the test answers them. */
function opened() {
  const sent: Sent[] = []
  const client = workspaceClient((method, argument, session) => {
    const { promise, resolve } = deferred()
    // Returns the very promise the client waits on. The client began waiting first, so a test that
    // awaits this goes on after the session was adopted.
    const answer = (value: unknown) => {
      resolve({ ok: true, value })
      return promise
    }
    sent.push({ method, argument, session, answer })
    return promise
  })
  return { client, sent }
}

function deferred() {
  let resolve!: (result: ServiceResult) => void
  const promise = new Promise<ServiceResult>((settle) => (resolve = settle))
  return { promise, resolve }
}

test('a call carries the session of its own context, and none where it needs none', async () => {
  const { client, sent } = opened()
  expect(await client.invoke('listDirectory', '')).toEqual({
    ok: false,
    error: 'Open the project before using workspace services.',
  })
  expect(sent).toHaveLength(0)

  const source = folder('a')
  const environment = folder('b')
  // Both go out with null because they fetch a session: the first answer fills the source context,
  // the second the environment.
  const opening = [client.invoke('session'), client.invoke('openExecutionEnvironment', {})]
  await sent[0]?.answer({ workspace: source })
  await sent[1]?.answer({ workspace: environment })
  await Promise.all(opening)

  for (const method of ['readProjectFile', 'workAgent', 'terminalList', 'account'] as const) {
    void client.invoke(method)
  }
  expect(sent.map(({ session }) => session)).toEqual([
    null,
    null,
    source,
    environment,
    environment,
    null,
  ])
  expect(client.session()).toEqual(environment)
})

test('only the latest call that changes a session may set it', async () => {
  const { client, sent } = opened()
  // These get orders 1 and 2. Folder 2 answers while the count is 2 and is taken; folder 1 then
  // arrives with order 1 and is passed over.
  const first = client.invoke('openProject', '/one')
  const second = client.invoke('openProject', '/two')
  await sent[1]?.answer({ workspace: folder('2') })
  await sent[0]?.answer({ workspace: folder('1') })
  await Promise.all([first, second])
  expect(client.session('readProjectFile')?.daemonFolderId).toBe('2'.repeat(64))

  // A branch switch counts as a change as well, so its late answer cannot displace the folder
  // opened after it.
  const switching = client.invoke('switchBranch', { branch: 'main' })
  const reopening = client.invoke('openProject', '/three')
  await sent[3]?.answer({ workspace: folder('3') })
  await sent[2]?.answer({ workspace: folder('2') })
  await Promise.all([switching, reopening])
  expect(client.session('readProjectFile')?.daemonFolderId).toBe('3'.repeat(64))

  const broken = client.invoke('openProject', '/four')
  await sent[4]?.answer({ workspace: { daemonFolderId: 'four' } })
  expect(await broken).toEqual({
    ok: false,
    error: 'Invalid workspace session. Restart the host and reconnect.',
  })
  expect(client.session('readProjectFile')?.daemonFolderId).toBe('3'.repeat(64))
})

test('the same save sent again is the same operation', async () => {
  const { client, sent } = opened()
  void client.invoke('openProject', '/one')
  await sent[0]?.answer({ workspace: folder('1') })

  const save = { file: 'a.md', source: 'text' }
  const named = { ...save, operationId: 'given' }
  // The first two are one object and share an id; the copy is another object and gets a new one;
  // the last brings its own.
  for (const argument of [save, save, { ...save }, named]) {
    void client.invoke('saveProjectFile', argument)
  }
  const ids = sent.slice(1).map(({ argument }) => (argument as { operationId: string }).operationId)
  expect(ids[0]).toBe(ids[1])
  expect(ids[2]).not.toBe(ids[0])
  expect(ids[3]).toBe('given')
  expect(save).not.toHaveProperty('operationId')
})
