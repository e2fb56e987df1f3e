/**
 * Runs programs: always by a list of arguments, never through a shell, so that no name and no text can
 * become a command; and always in a group of their own, so that they end with what they started.
 */

import { type ChildProcess, spawn, type StdioOptions } from 'node:child_process'
import { endSession } from './end.ts'

/** A program, by its path, and its arguments. */
export type Command = readonly string[]

export interface Setting {
  /** The folder that it works in. */
  folder: string
  /** All of its environment; nothing is added. */
  environment: NodeJS.ProcessEnv
}

export interface RunOptions extends Setting {
  input?: string | Uint8Array
  /** Output and errors together; without a limit only for programs that say little. */
  maxBytes?: number
  timeoutMs?: number
}

export interface Finished {
  /** Null when a signal ended it. */
  code: number | null
  output: Buffer
  errors: string
  /** Why it was not let run to its end. What it had written until then is there. */
  stopped?: 'late' | 'large'
}

/** Something that a program leaves behind may hold its output open: so long we wait for more of it. */
const AFTERMATH = 250

/** Runs a program to its end. Fails when it, or its folder, is not there. */
export function run(command: Command, options: RunOptions): Promise<Finished> {
  const { input, maxBytes = Infinity, timeoutMs } = options
  const child = spawnGroup(command, options, [
    input === undefined ? 'ignore' : 'pipe',
    'pipe',
    'pipe',
  ])
  return new Promise((resolve, reject) => {
    const output: Buffer[] = []
    const errors: Buffer[] = []
    let bytes = 0
    let aftermath: NodeJS.Timeout | undefined
    const late = timeoutMs === undefined ? undefined : setTimeout(() => stop('late'), timeoutMs)

    function finish(stopped?: Finished['stopped']) {
      clearTimeout(late)
      clearTimeout(aftermath)
      child.stdout?.destroy()
      child.stderr?.destroy()
      resolve({
        code: child.exitCode,
        output: Buffer.concat(output),
        errors: Buffer.concat(errors).toString(),
        ...(stopped && { stopped }),
      })
    }
    function stop(reason: 'late' | 'large') {
      const isRunning = child.exitCode === null && child.signalCode === null
      if (child.pid !== undefined && isRunning) void endSession(child.pid)
      finish(reason)
    }
    function take(pieces: Buffer[], piece: Buffer) {
      pieces.push(piece)
      bytes += piece.length
      aftermath?.refresh()
      if (bytes > maxBytes) stop('large')
    }

    child.stdout?.on('data', (piece: Buffer) => take(output, piece))
    child.stderr?.on('data', (piece: Buffer) => take(errors, piece))
    child.on('exit', () => (aftermath = setTimeout(finish, AFTERMATH)))
    child.on('close', () => finish())
    child.on('error', (failure) => {
      clearTimeout(late)
      reject(failure)
    })
    // It may end before it has read everything.
    child.stdin?.on('error', () => undefined).end(input)
  })
}

export function spawnGroup(
  [path = '', ...given]: Command,
  { folder, environment }: Setting,
  stdio: StdioOptions,
): ChildProcess {
  return spawn(path, given, {
    cwd: folder,
    env: environment,
    stdio,
    // On Windows this would open a window, and there is another way to end a program's children.
    detached: process.platform !== 'win32',
    windowsHide: true,
  })
}
