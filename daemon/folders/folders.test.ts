/*
 * Drives the service through a real client, with real files, processes and git, and checks both
 * the answers and the change notices that come back. Hooks give each test its own service,
 * temporary folder and client, whose notices gather in one array. Calls made through the helper
 * carry the workspace of the session that was stored last, so a test that opens a folder or
 * switches branches has to store the answer before it goes on. Answers are awaited directly, while
 * notices come later and are polled for.
 */
import { execFileSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { WorkspaceAnswer, WorkspaceMethod } from '@zarvo/contracts/daemon/workspace-calls'
import type { FileChanges } from '@zarvo/contracts/daemon/workspace-events'
import { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { buildService, hostProcesses, testService, type TestService } from '../test/service.ts'

const appRoot = resolve(import.meta.dirname, '../..')
let service: TestService
let client: WorkspaceHostClient
let heard: FileChanges[]
let root: string

beforeAll(buildService)
beforeEach(() => {
  service = testService()
  root = temporaryFolder()
  client = new WorkspaceHostClient(
    { appRoot, executable: process.execPath, environment: service.environment },
    { appRoot, parentOrigin: 'zarvo://app' },
  )
  heard = []
  client.onFilesChanged((changes) => heard.push(changes))
})
afterEach(async () => {
  await client.close()
  await service.remove()
})

/** As a page asks: with the session that it was last given. */
let session: WorkspaceAnswer<'session'>
/**
 * No workspace is sent while no session is stored. The answer's type is only asserted, so its
 * shape is proved by the expectations alone.
 */
async function ask<Method extends WorkspaceMethod>(method: Method, argument?: unknown) {
  return (await client.run(method, argument, session?.workspace)) as WorkspaceAnswer<Method>
}

test('an open folder goes on after its process, or the host, was killed', async () => {
  const file = join(root, 'a.txt')
  writeFileSync(file, 'one\n')
  session = await ask('openProject', root)
  expect(session).toMatchObject({ project: { root }, sourceRecovery: [] })
  expect(await ask('listDirectory', root)).toEqual([{ file, name: 'a.txt', kind: 'file' }])
  // Reads first, so that the save names the revision and text it began from. Each save gets a new
  // operation id, because a known id with another text is refused.
  const type = async (source: string) => {
    const { revision, source: baseSource } = await ask('readProjectFile', file)
    const operationId = randomUUID()
    await ask('saveProjectFile', { file, revision, source, baseSource, operationId })
  }

  const [worker = 0] = hostProcesses(service.folder).folders
  // The comparison below wants exactly one notice, so earlier ones are cleared.
  heard.length = 0
  process.kill(worker, 'SIGKILL')
  await expect.poll(() => heard).toEqual([{ project: root, files: null, tree: true }])
  await type('two\n')

  process.kill(hostProcesses(service.folder).host, 'SIGKILL')
  await expect.poll(() => heard.some(({ error }) => error)).toBe(true)
  // What windows typed before is still theirs to save.
  expect((await ask('openProject', root)).workspace).toEqual(session.workspace)
  // Still sent with the workspace from before both kills, as the answer to the second opening is
  // compared but not stored.
  await type('two\nthree\n')
  expect(readFileSync(file, 'utf8')).toBe('two\nthree\n')
})

test('what is no folder is refused', async () => {
  writeFileSync(join(root, 'a.txt'), '')
  // The relative path is refused before the disk is looked at; the two absolute ones, a file and a
  // missing entry, get as far as the lookup.
  for (const path of ['a.txt', join(root, 'a.txt'), join(root, 'nothing')]) {
    await expect(ask('openProject', path)).rejects.toThrow(/full path|no folder at/)
  }
})

test('another branch is a new session, under which no earlier draft is saved', async () => {
  // The identity is passed along because a commit fails where git has none configured.
  const git = (...words: string[]) =>
    execFileSync('git', ['-c', 'user.name=Ada', '-c', 'user.email=ada@example.com', ...words], {
      cwd: root,
    })
  const file = join(root, 'a.txt')
  git('init', '--quiet', '--initial-branch=main')
  writeFileSync(file, 'one\n')
  git('add', '--all')
  git('commit', '--quiet', '--message', 'One')
  // Stays at the first commit, so this branch holds "one" while main moves on to "two".
  git('branch', 'other')
  writeFileSync(file, 'two\n')
  git('commit', '--quiet', '--all', '--message', 'Two')

  session = await ask('openProject', root)
  const before = session.workspace
  expect(await ask('workCheckout', { action: 'changes', mode: 'all' })).toMatchObject({
    changes: { repositories: [] },
  })
  heard.length = 0
  // Detaches at the commit that is already checked out, so HEAD changes but no file does. The
  // notice therefore has an empty list; null would mean that anything may have changed.
  git('checkout', '--quiet', '--detach')
  await expect.poll(() => heard).toEqual([{ project: root, files: [] }])

  session = await ask('switchBranch', { branch: 'other' })
  expect(session.workspace.generation).not.toBe(before.generation)
  expect(readFileSync(file, 'utf8')).toBe('one\n')
  expect(await ask('session')).toMatchObject({ workspace: session.workspace })
  // Goes round the helper, which would send the new workspace.
  await expect(client.run('readProjectFile', file, before)).rejects.toThrow('session changed')
  await expect(ask('switchBranch', { branch: 'nowhere' })).rejects.toThrow('no branch')
  expect(await ask('readProjectFile', file)).toMatchObject({ source: 'one\n' })
})

test('files are browsed without a folder being open', async () => {
  writeFileSync(join(root, 'a.txt'), 'one\n')
  // No workspace is passed here, whatever session an earlier test stored.
  const answered = (method: string, params: object) => client.run('serverFiles', { method, params })
  expect(await answered('files.places', {})).toHaveProperty('agents')
  expect(await answered('files.find', { folder: root })).toEqual({
    directory: root,
    entries: [{ path: 'a.txt', kind: 'file' }],
    truncated: false,
  })
  await expect(answered('files.read', { folder: root, path: '../b' })).rejects.toThrow('leaves')
  await expect(answered('files.chunk', {})).rejects.toThrow('could not be read')
})
