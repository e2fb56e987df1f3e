/*
 * Runs a real service and kills its host outright, to see what becomes of a program in a terminal.
 * One client creates a terminal, takes control and starts a Node program that ignores the hangup
 * signal. After the kill that process must vanish, and a second client that subscribes to the same
 * terminal must hear that it is unavailable.
 */
import { randomUUID } from 'node:crypto'
import { resolve } from 'node:path'
import type { TerminalEvent, TerminalLease } from '@zarvo/contracts/daemon/terminals'
import type { EnvironmentOpened } from '@zarvo/contracts/daemon/workspace-events'
import { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import { beforeAll, expect, test, vi } from 'vitest'
import { runningHost } from '../host-process/descriptor.ts'
import { isRunning } from '../test/running.ts'
import { buildService, testService } from '../test/service.ts'

beforeAll(buildService)

test('a host that is killed leaves no program running, and its terminals are told to be gone', async () => {
  const service = testService()
  const appRoot = resolve(import.meta.dirname, '../..')
  const connect = async () => {
    const program = { appRoot, executable: process.execPath, environment: service.environment }
    const client = new WorkspaceHostClient(program, { appRoot, parentOrigin: 'zarvo://app' })
    const opened = await client.run('openExecutionEnvironment', undefined)
    const { workspace } = opened as EnvironmentOpened
    const subscription = { id, subscriptionId: randomUUID() }
    const events: TerminalEvent[] = []
    return {
      client,
      events,
      subscribe: () =>
        client.terminals.subscribe(subscription, (event) => events.push(event), workspace),
      ask: (method: 'terminalCreate' | 'terminalAcquire' | 'terminalWrite', more: object) =>
        client.terminals.command(method, { ...subscription, ...more }, workspace),
    }
  }
  // Both connections use this id, and connect reads it when it is called, so it has to be set
  // before the first call.
  const id = randomUUID()
  const window = await connect()
  // The service refuses a palette that has not exactly 16 entries.
  const colors = { foreground: '', background: '', cursor: '', ansi: Array(16).fill('') }
  await window.ask('terminalCreate', { colors, cols: 80, rows: 24, profile: '/bin/sh' })
  await window.subscribe()
  const { id: leaseId } = (await window.ask('terminalAcquire', {})) as TerminalLease
  // It decides by itself what a closed terminal means to it, as some servers do.
  const stubborn = `process.on("SIGHUP", () => 0); setInterval(() => 0, 9); console.log("pid:" + process.pid)`
  // Typed like keys, with the carriage return as Enter. Writing needs the lease acquired above.
  await window.ask('terminalWrite', { leaseId, data: `${process.execPath} -e '${stubborn}'\r` })
  const text = () => window.events.map((event) => ('data' in event ? event.data : '')).join('')
  // The shell may echo the typed command, but there a quote follows "pid:", so the digits can only
  // match what the program itself prints.
  const pid = await vi.waitFor(() => {
    const [, found] = /pid:(\d+)/.exec(text()) ?? []
    expect(found).toBeDefined()
    return Number(found)
  })

  // SIGKILL cannot be caught, so the host gets no chance to clean up after itself.
  process.kill(runningHost(service.folder)?.pid ?? 0, 'SIGKILL')
  await vi.waitFor(() => expect(isRunning(pid)).toBe(false))
  const next = await connect()
  await next.subscribe()
  // The array must match in length too: one event, and no snapshot before it.
  await vi.waitFor(() => expect(next.events).toMatchObject([{ type: 'unavailable' }]))
  await window.client.close()
  await next.client.close()
  await service.remove()
})
