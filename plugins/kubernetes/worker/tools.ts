/** Runs the person's tools, to their end or as sessions that go on while nobody looks. */
import { errorMessage } from '@zarvo/basics/error-message'
import type { PluginWorkerApi } from '@zarvo/plugin-sdk/worker-api'
import { type Session, SESSION_OUTPUT, type Told, type ToolResult } from '../protocol.ts'
import type { Command } from './commands.ts'
import type { Texts } from './texts.ts'

/**
 * Counted in string length, not in bytes. With `onLine`, lines already handed over no longer
 * count, but the gathered stderr does.
 */
const MOST_OUTPUT = 1_048_576
const MOST_LINE = 32_768
const MOST_SESSIONS = 12
/** How often a tool's output is asked for, in milliseconds. */
const PACE = { run: 40, session: 250 }

interface Output {
  stdout: string
  stderr: string
  running: boolean
  /** Once it has ended. */
  exitCode?: number
  truncated: boolean
}

interface RunOptions {
  /** Exit codes that are answers. */
  accepts?: readonly number[]
  /** Takes the output line by line instead of having it gathered. */
  onLine?: (line: string) => void
}

export interface ToolsOptions {
  processes: PluginWorkerApi['processes']
  texts: () => Texts
  /** The plugin goes on. */
  isAlive: () => boolean
  tell: (message: Told) => Promise<unknown>
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

export function createTools({ processes, texts, isAlive, tell }: ToolsOptions) {
  const sessions = new Map<string, Session>()

  const start = (command: Command) => processes.start({ ...command }) as Promise<string>
  const read = (id: string) => processes.read(id) as Promise<Output>
  /** What has ended needs no stopping, and what can't be stopped is the service's to end. */
  const stop = (id: string) => processes.stop(id).catch(() => undefined)

  // Polls until the process ends, and throws for an exit code outside `accepts`, with stderr, else
  // stdout, else a general text as the reason. With `onLine`, the returned stdout holds just the
  // last unfinished line.
  async function run(
    command: Command,
    { accepts = [0], onLine }: RunOptions = {},
  ): Promise<ToolResult> {
    const id = await start(command)
    let stdout = ''
    let stderr = ''
    try {
      for (;;) {
        const output = await read(id)
        stdout += output.stdout
        stderr += output.stderr
        if (onLine) {
          // A read may end in the middle of a line: from "a\nb" the line "a" is handed on and "b"
          // waits for the next read. The limit applies to that waiting rest alone.
          const lines = stdout.split('\n')
          stdout = lines.pop() ?? ''
          if (stdout.length > MOST_LINE) throw new Error(texts().rowLimit)
          for (const line of lines) if (line) onLine(line)
        }
        if (output.truncated || stdout.length + stderr.length > MOST_OUTPUT) {
          throw new Error(texts().outputLimit)
        }
        if (!output.running) {
          // An end without an exit code counts as -1, which fails unless `accepts` names it.
          const exitCode = output.exitCode ?? -1
          if (!accepts.includes(exitCode)) {
            throw new Error(
              stderr.trim() || stdout.trim() || texts().exited(command.executable, exitCode),
            )
          }
          // The last line may lack its newline and would otherwise never reach `onLine`.
          if (onLine && stdout) onLine(stdout)
          return { stdout, stderr, exitCode }
        }
        await pause(PACE.run)
        if (!isAlive()) throw new Error(texts().stopped)
      }
    } finally {
      // Comes after success and failure alike. Nobody waits for it, and `stop` swallows its own
      // rejection.
      void stop(id)
    }
  }

  function append(session: Session, data: string): void {
    session.output = (session.output + data).slice(-SESSION_OUTPUT)
  }

  async function follow(session: Session): Promise<void> {
    const { id, label, pty } = session
    // Compares the object and not just the id, so the loop gives up once `close` has removed this
    // very session.
    const isHeld = () => isAlive() && sessions.get(id) === session
    try {
      while (isHeld()) {
        const { stdout, stderr, running, exitCode = null, truncated } = await read(id)
        // The session may have been closed during the read; its late output is then dropped.
        if (!isHeld()) break
        const data = `${truncated ? `\n${texts().truncated}\n` : ''}${stdout}${stderr}`
        append(session, data)
        // Set before the message goes out, so whoever hears it and asks for the session finds the
        // new state.
        Object.assign(session, { running, exitCode })
        // Silent rounds send nothing, but the end is told even when it brings no output.
        const isNews = data !== '' || !running
        if (isNews) await tell({ type: 'stream', id, label, pty, data, running, exitCode })
        if (!running) break
        await pause(PACE.session)
      }
    } catch (failure) {
      // Also reached when `tell` rejects. For a session that was closed meanwhile, the failure
      // concerns nobody.
      if (!isHeld()) return
      const data = `\n${errorMessage(failure)}`
      append(session, data)
      Object.assign(session, { running: false, error: true })
      await tell({ type: 'stream', id, data, running: false, error: true }).catch(() => undefined)
    } finally {
      void stop(id)
    }
  }

  return {
    run,
    sessions: () => [...sessions.values()],
    session: (id: unknown) => sessions.get(String(id)),

    /** It runs until it ends, or until somebody stops it. */
    async open(command: Command, label: string): Promise<Session> {
      // Sessions that have ended stay listed, and count here, until `close` removes them.
      if (sessions.size >= MOST_SESSIONS) throw new Error(texts().sessionLimit)
      const id = await start(command)
      const session: Session = { id, label, pty: command.pty ?? false, output: '', running: true }
      // Must come before `follow`, which checks the map at once and would otherwise stop the
      // process without a single read.
      sessions.set(id, session)
      void follow(session)
      // A copy of the state at the start; `session` and `sessions` hand out the live objects that
      // `follow` changes.
      return { ...session }
    },

    async close(id: string): Promise<void> {
      // Removed first, so that `follow` sees it is no longer held and reports nothing about the
      // stop.
      if (sessions.delete(id)) await stop(id)
    },
  }
}
