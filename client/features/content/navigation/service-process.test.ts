/** The window's content over the real service, whose processes are killed meanwhile. */
import { spawn } from 'node:child_process'
import { resolve } from 'node:path'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { buildService, type TestService, testService } from '@zarvo/daemon/test/service'
import { ContentService } from '@zarvo/desktop/local-service/content-service'
import { ServiceCommands } from '@zarvo/service-client/service-commands'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { watch } from 'vue'
import { openWindow } from '../testing/index.ts'

const appRoot = resolve(import.meta.dirname, '../../../..')
let service: TestService
let commands: ServiceCommands

beforeAll(buildService)
beforeEach(() => {
  service = testService()
  const { environment } = service
  commands = new ServiceCommands({ appRoot, executable: process.execPath, environment })
})
afterEach(async () => {
  await commands.close()
  await service.remove()
})

/** Sends an operation to a process that is killed, before, while or after it saves. */
function applyAndKill(request: ContentRequest, after: number): Promise<never> {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'content'], {
    cwd: appRoot,
    env: service.environment,
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  child.stdin.on('error', () => undefined).end(JSON.stringify(request))
  setTimeout(() => child.kill('SIGKILL'), after)
  return new Promise((_resolve, reject) => {
    child.once('exit', () => reject(new Error('The service was killed.')))
  })
}

test('two windows fill one Desk while the service is killed under them', async () => {
  const content = new ContentService(commands)
  const journal = journalInMemory()
  let sent = 0
  /** The notes that left a window, by operation. What waits behind a failed change is never made. */
  const made = new Map<string, string>()
  const request = (value: ContentRequest) => {
    if (value.method !== 'apply') return content.request(value)
    const { operationId, commands } = value.operation
    for (const command of commands) {
      if (command.type === 'create-page') made.set(operationId, command.title)
    }
    return ++sent % 3 === 0 ? applyAndKill(value, sent * 40) : content.request(value)
  }
  const windows = [1, 2].map(() => openWindow({ request }, journal, { retryDelays: [10] }))
  await Promise.all(windows.map(({ navigation }) => navigation.initialize()))
  let toldNotMade = 0
  for (const { navigation } of windows) {
    watch(
      () => navigation.error,
      (error) => void (toldNotMade += Number(error.includes('this one wasn’t made'))),
      { flush: 'sync' },
    )
  }
  const names = Array.from({ length: 6 }, (_, index) => `Note ${index}`)
  await Promise.all(
    windows.flatMap(({ navigation }) => names.map((name) => navigation.createChild('page', name))),
  )
  await expect
    .poll(() => windows.flatMap(({ navigation }) => navigation.pending), { timeout: 100_000 })
    .toEqual([])

  // Every note was made, or its person was told that it was not. Each of those cost one of the killed
  // requests, which are a third of all.
  expect(made.size + toldNotMade).toBe(windows.length * names.length)
  expect(made.size).toBeGreaterThanOrEqual(8)
  for (const { navigation, store, close } of windows) {
    await navigation.refresh([store.home?.inboxId ?? ''])
    const titles = store.catalogue(store.home?.inboxId ?? '').map(({ title }) => title)
    expect(titles.toSorted()).toEqual([...made.values()].toSorted())
    close()
  }
  expect(await journal.entries('operation:')).toEqual([])
})
