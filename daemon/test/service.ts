/** The built service on a data folder of its own, for tests that run its real processes. */

import { execFile, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { eraseFolder } from '../../tests/erase-folder.ts'
import { type DataFolder, openDataFolder } from '../base/data-folder.ts'
import { runningHost } from '../host-process/descriptor.ts'
import { isRunning } from './running.ts'

const root = resolve(import.meta.dirname, '../..')

/** Builds the service when its sources have changed. */
export async function buildService(): Promise<void> {
  await promisify(execFile)(process.execPath, ['scripts/build.mjs', 'service'], { cwd: root })
}

/** The running host, and the processes of the folders that are open in it. */
export function hostProcesses(folder: DataFolder): { host: number; folders: number[] } {
  const host = runningHost(folder)?.pid ?? 0
  // Without a match, the program fails.
  const { stdout } = spawnSync('pgrep', ['-P', String(host), '-f', 'source-worker'])
  return { host, folders: String(stdout).split('\n').filter(Boolean).map(Number) }
}

export interface Output {
  status: number | null
  output: string
  errors: string
}

export interface TestService {
  folder: ReturnType<typeof openDataFolder>
  environment: NodeJS.ProcessEnv
  run(command: string, input?: string, environment?: NodeJS.ProcessEnv): Promise<Output>
  /** Runs a command that answers in the result envelope. */
  ask(command: string, request?: unknown, environment?: NodeJS.ProcessEnv): Promise<ServiceResult>
  attach(mode?: object): Promise<ServiceResult>
  /** Serves browsers until `remove`, and resolves with the link that lets one in. */
  serveBrowsers(): Promise<string>
  /** Ends what serves browsers, before `remove` does. */
  leaveBrowsers(): Promise<void>
  /** Ends all that runs on the folder, and erases it. */
  remove(): Promise<void>
}

/** `more` is added to the environment of its processes. */
export function testService(more: NodeJS.ProcessEnv = {}): TestService {
  const home = mkdtempSync(join(tmpdir(), 'zarvo-service-'))
  const folder = openDataFolder(join(home, 'service'))
  const { ZARVO_HOST_ATTACH: _mode, ZARVO_LAUNCH: _launch, ...rest } = process.env
  // The profile of whoever runs the tests is not read.
  const environment = { ...rest, ...more, ZARVO_USER_DATA_DIR: home, HOME: home }

  const start = (command: string, more: NodeJS.ProcessEnv = {}) =>
    spawn(process.execPath, [join(root, 'daemon/dist/daemon-cli.js'), command], {
      env: { ...environment, ...more },
    })
  const bridges: ReturnType<typeof start>[] = []

  function run(command: string, input = '', more: NodeJS.ProcessEnv = {}): Promise<Output> {
    const child = start(command, more)
    let output = ''
    let errors = ''
    child.stdout.setEncoding('utf8').on('data', (text) => (output += text))
    child.stderr.setEncoding('utf8').on('data', (text) => (errors += text))
    child.stdin.on('error', () => {}).end(input)
    return new Promise((settle) => {
      child.on('close', (status) => settle({ status, output, errors }))
    })
  }

  async function ask(command: string, request?: unknown, more?: NodeJS.ProcessEnv) {
    const { output } = await run(command, JSON.stringify(request), more)
    return JSON.parse(output) as ServiceResult
  }

  async function leaveBrowsers() {
    const ended = bridges.splice(0).map(async (bridge) => {
      if (bridge.exitCode !== null || bridge.signalCode !== null) return
      const exit = once(bridge, 'exit')
      bridge.kill()
      await exit
    })
    await Promise.all(ended)
  }

  return {
    folder,
    environment,
    run,
    ask,
    attach: (mode = {}) =>
      ask('attach', undefined, { ZARVO_HOST_ATTACH: JSON.stringify({ options: {}, ...mode }) }),
    async serveBrowsers() {
      const bridge = start('web')
      bridges.push(bridge)
      for await (const text of bridge.stdout) {
        const [link] = /http\S+/.exec(String(text)) ?? []
        if (link) return link
      }
      throw new Error('The bridge for browsers did not start.')
    },
    leaveBrowsers,
    async remove() {
      // Whatever still runs would write into the folder while it is erased, or make it anew.
      await leaveBrowsers()
      const host = runningHost(folder)
      if (host) {
        process.kill(host.pid, 'SIGKILL')
        while (isRunning(host.pid)) await pause(5)
      }
      await eraseFolder(home)
    },
  }
}
