/**
 * Follows the local service's own announcements: a long-running command prints one line for
 * everything that was saved or moved, by whichever window, program or device.
 */
import type { ChildProcess } from 'node:child_process'
import {
  PLAIN_ANNOUNCEMENTS,
  type ExecutionAnnouncement,
} from '@zarvo/contracts/daemon/execution-registry'
import { fieldsOf } from '@zarvo/basics/json'
import { Lines } from '@zarvo/basics/lines'
import { Pauses } from '@zarvo/basics/pauses'
import { isWhole } from '@zarvo/basics/values'
import { startServiceScript, type ServiceProgram } from '@zarvo/service-client/service-program'
import { parseExecutionWatchLine } from './watch-line.ts'

const LONGEST_UNFINISHED_LINE = 4096
const STOP_PATIENCE = 2000

export class ExecutionWatch {
  readonly #program: ServiceProgram
  readonly #announce: (event: ExecutionAnnouncement) => void
  readonly #pluginsChanged: (times: number) => void
  readonly #pauses = new Pauses(1000, 30_000)
  #child: ChildProcess | undefined
  #restart: NodeJS.Timeout | undefined

  constructor(
    program: ServiceProgram,
    announce: (event: ExecutionAnnouncement) => void,
    pluginsChanged: (times: number) => void,
  ) {
    this.#program = program
    this.#announce = announce
    this.#pluginsChanged = pluginsChanged
  }

  /** Starts the command, unless it runs or is about to. */
  start(): void {
    if (this.#child || this.#restart) return
    const child = startServiceScript(this.#program, {
      script: 'daemon-cli.js',
      words: ['execution-watch'],
      stdio: ['pipe', 'pipe', 'ignore'],
    })
    this.#child = child
    child.stdin?.on('error', () => undefined)
    // What was changed before its first line is counted nowhere.
    child.stdout?.once('data', () => this.#pluginsChanged(0))
    const output = new Lines()
    child.stdout?.setEncoding('utf8').on('data', (text: string) => {
      const lines = output.take(text)
      if (output.pending > LONGEST_UNFINISHED_LINE) child.kill()
      else if (child === this.#child) this.#read(lines)
    })
    child.once('error', () => this.#ended(child))
    child.once('close', () => this.#ended(child))
  }

  close(): void {
    clearTimeout(this.#restart)
    this.#restart = undefined
    const child = this.#child
    this.#child = undefined
    if (!child) return
    child.stdin?.end()
    setTimeout(() => child.kill(), STOP_PATIENCE).unref()
  }

  #read(lines: string[]): void {
    const events = lines.filter((line) => line.trim()).map(announcementOf)
    for (const event of events) {
      if (event?.type === 'plugins') this.#pluginsChanged(event.times)
      else if (event) this.#announce(event)
    }
    if (events.includes(undefined)) {
      this.#pauses.reset()
      this.#announce({ type: 'endpoint' })
    }
  }

  /** A watch that ended by itself is started again, later each time. */
  #ended(child: ChildProcess): void {
    if (child !== this.#child) return
    this.#child = undefined
    this.#restart = setTimeout(() => {
      this.#restart = undefined
      this.start()
    }, this.#pauses.next()).unref()
    this.#announce({ type: 'endpoint' })
  }
}

/** What a line says; nothing for a line that only means that something moved. */
function announcementOf(
  line: string,
): ExecutionAnnouncement | { type: 'plugins'; times: number } | undefined {
  let value: unknown
  try {
    value = JSON.parse(line)
  } catch {
    return
  }
  const content = parseExecutionWatchLine(value)
  if (content) return content
  const { type: given, times } = fieldsOf(value)
  if (given === 'plugins' && isWhole(times, 1)) return { type: given, times }
  const type = PLAIN_ANNOUNCEMENTS.find((plain) => plain === given)
  return type && { type }
}
