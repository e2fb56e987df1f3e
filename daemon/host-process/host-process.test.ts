/*
 * Checks the life of the host from outside, through attach requests to a service that is made anew
 * before each test and removed after it. The tests compare what attach answers with what
 * runningHost reads from the descriptor and the lock. Several of them kill, replace or misdescribe
 * a real process, so they poll until the change shows before they go on.
 */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { hostRequest } from '@zarvo/service-client/host-request'
import { openDatabase } from '@zarvo/sqlite/database'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { buildService, type TestService, testService } from '../test/service.ts'
import { runningHost, writeDescriptor } from './descriptor.ts'

let service: TestService
beforeAll(buildService)
beforeEach(() => {
  service = testService()
})
afterEach(() => service.remove())

/**
 * Checks nothing itself: a failed answer has no value, so reading instanceId from the result
 * throws in the test that expected success.
 */
const value = (result: unknown) => (result as { value: { instanceId: string } }).value

test('twenty programs that attach at once get one host', async () => {
  const answers = await Promise.all(Array.from({ length: 20 }, () => service.attach()))
  const host = runningHost(service.folder)
  expect(host).toBeDefined()
  for (const answer of answers) {
    const { url, token, instanceId } = host!
    // Equality is exact, so the build and pid that the descriptor also holds must not reach
    // clients.
    expect(answer).toEqual({ ok: true, value: { url, token, instanceId } })
  }
})

test('a host that was killed is replaced by the next attach, and by nothing else', async () => {
  const first = value(await service.attach())
  process.kill(runningHost(service.folder)!.pid, 'SIGKILL')
  // The killed host leaves its descriptor behind; runningHost gives undefined only once the lock
  // is free too.
  while (runningHost(service.folder)) await pause(10)

  const expected = { existingInstanceId: first.instanceId }
  expect(await service.attach(expected)).toMatchObject({ executionCause: 'endpoint-stopped' })
  expect(await service.attach({ review: true })).toEqual({ ok: true, value: null })
  expect(await service.ask('execution', { method: 'endpoint' })).toMatchObject({
    value: { status: { state: 'unavailable', cause: 'endpoint-stopped' } },
  })
  expect(runningHost(service.folder)).toBeUndefined()

  expect(value(await service.attach()).instanceId).not.toBe(first.instanceId)
})

test('only the reviewed instance is stopped or restarted', async () => {
  const { instanceId } = value(await service.attach())
  expect(await service.attach({ review: true })).toEqual({
    ok: true,
    value: { instanceId, terminals: 0 },
  })
  expect(await service.attach({ stop: { instanceId: 'another' } })).toMatchObject({ ok: false })
  expect(await service.attach({ restartInstanceId: 'another' })).toMatchObject({
    ok: false,
    executionCause: 'incompatible-version',
    daemonUpdate: { instanceId, activity: { terminals: 0, clients: 0, operations: 0 } },
  })
  expect(runningHost(service.folder)?.instanceId).toBe(instanceId)

  // Not awaited, so that the next lines run while the restart holds the start lock.
  const restarted = service.attach({ restartInstanceId: instanceId })
  // Polls briefly to catch the gap between the old host and the new one. Finding a host then has
  // to wait for the start lock, and it ignores which id was asked for, so it answers with the new
  // instance.
  while (runningHost(service.folder)) await pause(1)
  // Meanwhile nobody is told that none runs.
  const found = value(await service.attach({ existingInstanceId: instanceId })).instanceId
  const next = value(await restarted).instanceId
  expect(next).not.toBe(instanceId)
  expect(found).toBe(next)
  expect(await service.attach({ stop: { instanceId: null } })).toEqual({ ok: true, value: null })
  expect(runningHost(service.folder)).toBeUndefined()
})

test('a host is stopped even while another one waits to take its place', async () => {
  const program = join(import.meta.dirname, '../dist/daemon-entry.js')
  // Started directly, the two do not pass through the start lock, so both compete for the host
  // lock.
  const start = () =>
    spawn(process.execPath, [program], { env: service.environment, stdio: 'ignore' })
  const hosts = [start(), start()]
  const host = await vi.waitFor(() => {
    const found = runningHost(service.folder)
    expect(found).toBeDefined()
    return found!
  }, 30_000)
  const { instanceId, pid } = host
  // The second host may take the lock as soon as the first lets go, so stopping has to watch the
  // process as well as the lock.
  expect(await service.attach({ stop: { instanceId } })).toEqual({ ok: true, value: null })
  expect(() => process.kill(pid, 0)).toThrow('ESRCH')
  for (const child of hosts) child.kill('SIGKILL')
})

test('a host of another build is replaced only while nothing runs in it', async () => {
  const { instanceId } = value(await service.attach())
  const host = runningHost(service.folder)!
  // Only the description changes; the same process runs on and now looks like one of another
  // build.
  writeDescriptor(service.folder, { ...host, build: 'another' })

  const client = new AbortController()
  // An open event stream counts as one client, so the total activity is 1 and attach refuses to
  // replace the host.
  const stream = await fetch(`${host.url}/events`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${host.token}` },
    body: JSON.stringify({ clientId: 'a' }),
    signal: client.signal,
  })
  expect(stream.ok).toBe(true)
  expect(await service.attach()).toMatchObject({ daemonUpdate: { instanceId } })
  expect(await service.ask('execution', { method: 'connect' })).toMatchObject({ ok: true })
  expect(runningHost(service.folder)?.instanceId).toBe(instanceId)

  client.abort()
  // The host notices the closed stream a little later; attaching before the count is 0 would be
  // refused again.
  await vi.waitFor(async () => {
    expect(await hostRequest(host, '/instance')).toMatchObject({ activity: { clients: 0 } })
  })
  expect(value(await service.attach()).instanceId).not.toBe(instanceId)
})

test('a request that is not understood starts nothing', async () => {
  // Neither value is valid, yet both keys are present, so parsing must throw instead of falling
  // through to a plain attach, which would start a host.
  expect(await service.attach({ review: 'yes' })).toMatchObject({ ok: false })
  expect(await service.attach({ stop: {} })).toMatchObject({ ok: false })
  expect(runningHost(service.folder)).toBeUndefined()
})

test('data of a newer version starts no host, and says why', async () => {
  openDatabase(
    service.folder.state,
    Array.from({ length: 99 }, () => ''),
  ).close()
  const reason = 'This data was saved by a newer version of Zarvo. Update Zarvo to open it.'
  const error = `${reason} The log is in ${service.folder.log}.`
  expect(await service.attach()).toEqual({ ok: false, error })
})
