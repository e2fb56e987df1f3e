/**
 * A process of the local service that stands ready and answers one request after another. Each goes
 * to it on a line of its own, and so does the answer, behind the status that the command ended with.
 */

import { type AnswerLimits, readAnswer, type ServiceProcess } from './process-answer.ts'
import { type ServiceProgram, startServiceScript } from './service-program.ts'

/** How long a process that shall end may go on with the request that it is at. */
const END_PATIENCE = 2000

/** What stands around an answer: the status, a space and the end of the line. */
const FRAME = 3

const endsLine = (bytes: Uint8Array) => bytes.at(-1) === 0x0a

export class StandingProcess {
  state: 'starting' | 'ready' | 'ended' = 'starting'
  readonly #child: ServiceProcess
  readonly #changed: () => void

  constructor(program: ServiceProgram, changed: () => void) {
    const child = startServiceScript(program, {
      script: 'daemon-cli.js',
      words: ['requests'],
      stdio: ['pipe', 'pipe', 'ignore'],
    }) as ServiceProcess
    this.#child = child
    this.#changed = changed
    // Whoever waits for an answer hears of the end itself.
    child.stdin.on('error', () => undefined)
    child.stdout.once('data', (greeting: Buffer) => {
      if (greeting.toString() === 'ready\n') this.#become('ready')
    })
    const end = () => this.#become('ended')
    child.once('error', end).once('close', end)
  }

  /** Resolves with the answer, or with nothing when the process ended before it. */
  async ask(request: string, limits: AnswerLimits): Promise<{ value: unknown } | undefined> {
    const framed = { ...limits, bytes: limits.bytes + FRAME }
    this.#child.stdin.write(`${limits.command} ${request}\n`)
    const answer = await readAnswer(this.#child, framed, endsLine).catch((failure: unknown) => {
      this.#become('ended')
      throw failure
    })
    if (!endsLine(answer)) return
    const line = answer.toString()
    const value: unknown = JSON.parse(line.slice(2))
    // What the command refused, in a sentence.
    if (line.startsWith('1')) throw new Error(String(value))
    return { value }
  }

  /** Lets it finish the request that it is at, and resolves when it is gone. */
  close(): Promise<void> {
    const late = setTimeout(() => this.#child.kill('SIGKILL'), END_PATIENCE)
    return new Promise((gone) => {
      this.#child.once('close', () => {
        clearTimeout(late)
        gone()
      })
      this.#child.stdin.end()
    })
  }

  #become(state: 'ready' | 'ended'): void {
    if (this.state === state) return
    this.state = state
    this.#changed()
  }
}
