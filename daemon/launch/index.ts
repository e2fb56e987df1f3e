/**
 * How the service starts the programs of this computer: the person's own, in the environment that
 * their shell gives them. None outlives the process that started it.
 */

import type { ChildProcess, StdioOptions } from 'node:child_process'
import { once } from 'node:events'
import type { Context } from '../base/context.ts'
import { endSession, hangUp, killSession } from './end.ts'
import { findProgram } from './find-program.ts'
import { loginShell, personEnvironment } from './person-environment.ts'
import { type Places, placesOf } from './places.ts'
import type { PseudoTerminal, TerminalSize } from './pseudo-terminal.ts'
import { type Command, type Setting, spawnGroup } from './run.ts'
import { FloodReader } from './terminal-output.ts'
import { type Noted, noted, openWatch, type Watch } from './watch.ts'

export { findProgram } from './find-program.ts'
export type { Ended, PseudoTerminal, TerminalSize } from './pseudo-terminal.ts'
export { type Command, type Finished, run, type RunOptions, type Setting } from './run.ts'
export { endLeft } from './watch.ts'

/** A program that goes on beside the service. */
export interface Program {
  process: ChildProcess
  /** Ends it with all that it started, and resolves when they are gone. */
  end(): Promise<void>
}

export interface TerminalProgram {
  terminal: PseudoTerminal
  end(): Promise<void>
}

export interface TerminalSetting extends Setting, TerminalSize {
  /** The person works in it: jobs that their shell was told to keep stay when it is closed. */
  isPersonal?: true
}

export interface Launch {
  places: Places
  /** The program of the shell that the person logs in with. */
  shell: string
  /** What the person's programs are given as their environment; the profile is read once. */
  environment(): Promise<NodeJS.ProcessEnv>
  /** How to start one of the person's programs, or nothing when it is not installed. */
  find(name: string): Promise<Command | undefined>
  /** Fails when the program, or its folder, is not there. */
  start(command: Command, setting: Setting, stdio?: StdioOptions): Promise<Program>
  /** As `start`, in a pseudo-terminal. One that is not there ends at once, with a word to `hear`. */
  startInTerminal(
    command: Command,
    setting: TerminalSetting,
    hear: (output: Uint8Array) => void,
  ): Promise<TerminalProgram>
  /** Ends at once whatever still runs. */
  close(): void
}

export function openLaunch({ system }: Context): Launch {
  const running = new Map<number, Noted>()
  let person: (() => Promise<NodeJS.ProcessEnv>) | undefined
  let watch: Watch | undefined
  const reader = new FloodReader(system.programs)
  const environment = () => (person ??= personEnvironment(system))()

  /** Resolves when another program may be started. */
  async function ready() {
    watch ??= openWatch(system)
    await watch.ready
  }

  /** Keeps a program until it is ended, and answers how to do that. */
  function keep(leader: number, end: (leader: number) => Promise<void>, shell?: string) {
    running.set(leader, noted(leader, shell))
    watch?.note([...running.values()])
    let ending: Promise<void> | undefined
    return async () => {
      // The number of one that was forgotten may be that of another program.
      if (running.has(leader)) ending ??= end(leader).finally(() => forget(leader))
      await ending
    }
  }

  function forget(leader: number) {
    if (running.delete(leader)) watch?.note([...running.values()])
  }

  return {
    places: placesOf(system),
    shell: loginShell(system),
    environment,
    find: async (name) => findProgram(name, await environment()),
    async start(command, setting, stdio = 'pipe') {
      await ready()
      const child = spawnGroup(command, setting, stdio)
      await once(child, 'spawn')
      const end = keep(child.pid as number, endSession)
      // What it leaves behind ends with it: its number may soon be that of another program.
      child.once('exit', () => void end())
      return { process: child, end }
    },
    async startInTerminal(command, { isPersonal, ...setting }, hear) {
      // A native module, which most processes of the service never need.
      const [{ PseudoTerminal: Terminal }] = await Promise.all([
        import('./pseudo-terminal.ts'),
        ready(),
      ])
      const terminal = new Terminal(command, setting, hear, reader)
      const [shell = ''] = command
      const end = isPersonal
        ? keep(terminal.pid, (leader) => hangUp(leader, shell), shell)
        : keep(terminal.pid, endSession)
      // What a person left running when they left their shell is theirs.
      void terminal.ended.then(() => (isPersonal ? forget(terminal.pid) : end()))
      return { terminal, end }
    },
    close() {
      for (const leader of running.keys()) killSession(leader)
      watch?.close()
    },
  }
}
