/**
 * One request to the local service as one short-lived process: the request goes to its standard
 * input as JSON, the answer comes back on its standard output, and the process ends.
 */
import type { ChildProcessByStdio } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import type { Readable, Writable } from 'node:stream'
import type { ServiceCommandName } from '@zarvo/service-client/request-size'
import { startServiceScript, type ServiceProgram } from '@zarvo/service-client/service-program'

/** A command that did not answer in time, told apart from other failures by this class alone. */
export class AcknowledgementTimeout extends Error {}

type Child = ChildProcessByStdio<Writable, Readable, Readable>

const ANSWER_TIMEOUT = 60_000
const LARGEST_ANSWER = 64 * 1024 * 1024
const KEPT_ERROR_TEXT = 8000

/** How many content commands wait for the next requests, and for how long. */
const READY_AHEAD = 4
const READY_FOR = 60_000

/** Tells the service which commands belong to this run of the application. */
const launch = randomUUID()

export class ServiceCommands {
  readonly #program: ServiceProgram
  /**
   * Content commands started ahead, each with the timer that ends it unused: most of a request's
   * time is the start of its process.
   */
  readonly #ready = new Map<Child, NodeJS.Timeout>()

  constructor(program: ServiceProgram) {
    this.#program = program
  }

  run(command: ServiceCommandName, request: string): Promise<unknown> {
    const ready = command === 'content' ? this.#takeReady() : undefined
    const answer = converse(ready ?? this.#start(command), command, request)
    if (command === 'content') this.prepare()
    return answer
  }

  /** Starts content commands ahead of the requests to come. */
  prepare(): void {
    while (this.#ready.size < READY_AHEAD) {
      const child = this.#start('content')
      this.#ready.set(child, setTimeout(() => this.#end(child), READY_FOR).unref())
      child.once('exit', () => this.#forget(child))
      child.once('error', () => this.#forget(child))
    }
  }

  /** Ends the commands that still wait for a request; those at work finish by themselves. */
  close(): void {
    for (const child of this.#ready.keys()) this.#end(child)
  }

  /** Forgets it first: a request that comes before it is gone must not be given to it. */
  #end(child: Child): void {
    this.#forget(child)
    child.kill()
  }

  #takeReady(): Child | undefined {
    const [child] = this.#ready.keys()
    if (child) this.#forget(child)
    return child
  }

  #forget(child: Child): void {
    clearTimeout(this.#ready.get(child))
    this.#ready.delete(child)
  }

  #start(command: ServiceCommandName): Child {
    const child = startServiceScript(this.#program, {
      script: 'daemon-cli.js',
      words: [command],
      stdio: 'pipe',
      environment: { ZARVO_LAUNCH: launch },
    }) as Child
    // A command that ends before it has read its request says why on standard error.
    child.stdin.on('error', () => undefined)
    return child
  }
}

function converse(child: Child, command: ServiceCommandName, request: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const output: Buffer[] = []
    let size = 0
    let errorText = ''

    const abandon = (failure: Error) => {
      clearTimeout(late)
      child.kill()
      reject(failure)
    }
    const late = setTimeout(
      () =>
        abandon(
          new AcknowledgementTimeout(
            `${command} acknowledgement timed out. Retry the retained operation.`,
          ),
        ),
      ANSWER_TIMEOUT,
    )

    child.stdout.on('data', (chunk: Buffer) => {
      size += chunk.length
      if (size > LARGEST_ANSWER) abandon(new Error('Content response is too large.'))
      else output.push(chunk)
    })
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      errorText = (errorText + text).slice(-KEPT_ERROR_TEXT)
    })
    child.once('error', abandon)
    child.once('close', (status) => {
      clearTimeout(late)
      if (status === 0 || status === 2) {
        // What the service wrote is parsed here, where a torn answer becomes this call's failure.
        resolve(parsed(Buffer.concat(output)))
      } else {
        reject(
          new Error(
            errorText.trim() ||
              `${command} service exited before acknowledgement. Retry the retained operation.`,
          ),
        )
      }
    })
    child.stdin.end(request)
  })
}

async function parsed(output: Buffer): Promise<unknown> {
  return JSON.parse(output.toString('utf8'))
}
