/**
 * How the service starts the programs of this computer: the person's own, in the environment that
 * their shell gives them.
 */

import type { ChildProcess, StdioOptions } from 'node:child_process'
import { once } from 'node:events'
import type { Context } from '../base/context.ts'
import { endSession, signalSession } from './end.ts'
import { findProgram } from './find-program.ts'
import { personEnvironment } from './person-environment.ts'
import { type Places, placesOf } from './places.ts'
import { type Command, type Setting, spawnGroup } from './run.ts'

export { findProgram } from './find-program.ts'
export { type Command, type Finished, run, type RunOptions, type Setting } from './run.ts'

/** A program that goes on beside the service. */
export interface Program {
  process: ChildProcess
  /** Ends it with all that it started, and resolves when they are gone. */
  end(): Promise<void>
}

export interface Launch {
  places: Places
  /** What the person's programs are given as their environment; the profile is read once. */
  environment(): Promise<NodeJS.ProcessEnv>
  /** How to start one of the person's programs, or nothing when it is not installed. */
  find(name: string): Promise<Command | undefined>
  /** Fails when the program, or its folder, is not there. */
  start(command: Command, setting: Setting, stdio?: StdioOptions): Promise<Program>
  /** Ends at once whatever still runs. */
  close(): void
}

export function openLaunch({ system }: Context): Launch {
  const running = new Set<number>()
  let known: Promise<NodeJS.ProcessEnv> | undefined
  const environment = () => (known ??= personEnvironment(system))

  return {
    places: placesOf(system),
    environment,
    find: async (name) => findProgram(name, await environment()),
    async start(command, setting, stdio = 'pipe') {
      const child = spawnGroup(command, setting, stdio)
      await once(child, 'spawn')
      const leader = child.pid as number
      running.add(leader)
      let ending: Promise<void> | undefined
      const end = () => (ending ??= endSession(leader).finally(() => running.delete(leader)))
      // What it leaves behind ends with it: its number may soon be that of another program.
      child.once('exit', () => void end())
      return { process: child, end }
    },
    close() {
      for (const leader of running) signalSession(leader, 'SIGKILL')
    },
  }
}
