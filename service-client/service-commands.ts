/**
 * Requests to the commands of the local service. Most of a small request's time would be the start
 * of its process, so two of them stand ready and answer one request after another. What they cannot
 * take has a process of its own: the request goes to its standard input as JSON, the answer comes
 * back on its standard output, and the process ends.
 */

import { Pauses } from '@zarvo/basics/pauses'
import { readAnswer, type AnswerLimits, type ServiceProcess } from './process-answer.ts'
import type { ServiceCommandName } from './request-size.ts'
import { startServiceScript, type ServiceProgram } from './service-program.ts'
import { StandingProcess } from './standing-process.ts'

const ANSWER_TIMEOUT = 60_000
const LARGEST_ANSWER = 64 * 1024 * 1024
const KEPT_ERROR_TEXT = 8000

/** The second answers what is small while the first is at something long; more gain little. */
const STANDING = 2
/** About as long as a process takes to start. */
const LINE_PATIENCE = 100

export class ServiceCommands {
  readonly #program: ServiceProgram
  readonly #standing = new Set<StandingProcess>()
  /** Those without a request. The last one goes first, so that the others need little memory. */
  #free: StandingProcess[] = []
  /** The requests that wait for one of them, the oldest first. */
  readonly #line: ((process: StandingProcess | undefined) => void)[] = []
  #impatience: NodeJS.Timeout | undefined
  /** Between starts that fail. */
  readonly #pauses = new Pauses(1000, 30_000)
  #startAgainAt = 0

  constructor(program: ServiceProgram) {
    this.#program = program
  }

  /** `request` is JSON without line breaks. */
  async run(command: ServiceCommandName, request: string): Promise<unknown> {
    this.prepare()
    const deadline = performance.now() + ANSWER_TIMEOUT
    const limits = { command, deadline, bytes: LARGEST_ANSWER }
    const standing = await this.#nextFree()
    const answer = await standing?.ask(request, limits).finally(() => this.#release(standing))
    // A process that ended may have done its work: the service knows a change that it saved before.
    return answer ? answer.value : runAlone(this.#program, request, limits)
  }

  /** Starts the processes that are missing, ahead of the requests to come. */
  prepare(): void {
    while (this.#standing.size < STANDING && performance.now() >= this.#startAgainAt) this.#start()
  }

  /**
   * Resolves when no process stands any more, and answers nothing when none did. They finish what
   * they are at; the next request starts others.
   */
  close(): Promise<void> | undefined {
    if (this.#standing.size === 0) return
    const ended = [...this.#standing].map((standing) => standing.close())
    this.#standing.clear()
    this.#free = []
    return Promise.all(ended).then(() => undefined)
  }

  #start(): void {
    let hasStarted = false
    const standing = new StandingProcess(this.#program, () => {
      if (standing.state === 'ready') {
        hasStarted = true
        this.#pauses.reset()
        return this.#release(standing)
      }
      this.#free = this.#free.filter((free) => free !== standing)
      const isMissed = this.#standing.delete(standing)
      if (isMissed && !hasStarted) this.#startAgainAt = performance.now() + this.#pauses.next()
    })
    this.#standing.add(standing)
  }

  /** A process for the next request, or nothing when it shall have one of its own. */
  async #nextFree(): Promise<StandingProcess | undefined> {
    const free = this.#free.pop()
    if (free) return free
    if (![...this.#standing].some(({ state }) => state === 'ready')) return
    return new Promise((go) => {
      this.#line.push(go)
      if (this.#line.length === 1) this.#watchLine()
    })
  }

  #release(standing: StandingProcess): void {
    if (standing.state !== 'ready' || !this.#standing.has(standing)) return
    const next = this.#line.shift()
    if (next) next(standing)
    else this.#free.push(standing)
    this.#watchLine()
  }

  /** Whenever nobody was answered for a while, the oldest request has a process of its own. */
  #watchLine(): void {
    clearTimeout(this.#impatience)
    if (this.#line.length === 0) return
    this.#impatience = setTimeout(() => {
      this.#line.shift()?.(undefined)
      this.#watchLine()
    }, LINE_PATIENCE)
  }
}

async function runAlone(
  program: ServiceProgram,
  request: string,
  limits: AnswerLimits,
): Promise<unknown> {
  const { command } = limits
  const child = startServiceScript(program, {
    script: 'daemon-cli.js',
    words: [command],
    stdio: 'pipe',
  }) as ServiceProcess
  let errorText = ''
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    errorText = (errorText + text).slice(-KEPT_ERROR_TEXT)
  })
  // A command that ends before it has read its request says why on standard error.
  child.stdin.on('error', () => undefined).end(request)
  const answer = await readAnswer(child, limits)
  if (child.exitCode === 0 || child.exitCode === 2) return JSON.parse(answer.toString())
  throw new Error(
    errorText.trim() ||
      `${command} service exited before acknowledgement. Retry the retained operation.`,
  )
}
