/**
 * The transcriber: a program of the local service that turns recorded sound into text on this
 * computer. It runs only while a recording or its model needs it.
 */
import type { ChildProcess } from 'node:child_process'
import type { TranscriberEvent } from '@zarvo/contracts/daemon/shell'
import { startServiceScript, type ServiceProgram } from '@zarvo/service-client/service-program'
import type { TranscriberRequest } from './transcriber-request.ts'

const IDLE_TIME = 120_000
const STOPPED_UNEXPECTEDLY = 'Transcription stopped unexpectedly.'

interface Stop {
  promise: Promise<void>
  resolve: () => void
  reject: (failure: Error) => void
}

export class TranscriberProcess {
  readonly #program: ServiceProgram
  readonly #emit: (event: TranscriberEvent) => void
  #child: ChildProcess | undefined
  /** The recordings that were started and have not ended, each with its pending stop. */
  readonly #active = new Map<string, Stop | undefined>()
  #downloading = false
  #idle: NodeJS.Timeout | undefined

  constructor(program: ServiceProgram, emit: (event: TranscriberEvent) => void) {
    this.#program = program
    this.#emit = emit
  }

  /** A stop settles once the transcriber has finished the recording's last words. */
  async request(request: TranscriberRequest): Promise<void> {
    switch (request.type) {
      case 'audio':
        if (this.#active.has(request.id)) this.#child?.send(request)
        return
      case 'stop':
        return this.#stop(request)
      case 'start':
        this.#active.set(request.id, undefined)
        this.#running().send(request)
        return
      case 'prepare':
        this.#running().send(request)
        this.#rest()
    }
  }

  #stop(request: TranscriberRequest & { type: 'start' | 'stop' }): Promise<void> {
    if (!this.#active.has(request.id)) return Promise.resolve()
    const pending = this.#active.get(request.id)
    if (pending) return pending.promise
    const stop = newStop()
    this.#active.set(request.id, stop)
    this.#running().send(request)
    return stop.promise
  }

  /** Ends every recording whose page is gone. */
  abandon(): void {
    for (const [id, stop] of this.#active) {
      if (!stop) this.#stop({ type: 'stop', id }).catch(() => undefined)
    }
  }

  close(): void {
    clearTimeout(this.#idle)
    const child = this.#child
    this.#child = undefined
    child?.kill()
  }

  #running(): ChildProcess {
    clearTimeout(this.#idle)
    this.#child ??= this.#start()
    return this.#child
  }

  #start(): ChildProcess {
    const child = startServiceScript(this.#program, {
      script: 'transcriber.js',
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
      structured: true,
    })
    child.stderr?.setEncoding('utf8').on('data', (text: string) => {
      console.error('Transcriber:', text.trimEnd().slice(-2000))
    })
    child.on('message', (message) => {
      if (child === this.#child) this.#receive(message as TranscriberEvent)
    })
    child.on('error', (failure) => {
      // A message that could not be sent to a child that has ended is followed by its end.
      if (child.pid === undefined) {
        console.error('The transcriber could not start:', failure)
        this.#ended(child)
      }
    })
    child.once('exit', () => this.#ended(child))
    return child
  }

  #receive(event: TranscriberEvent): void {
    if (event.type === 'model') {
      this.#downloading = event.state.status === 'downloading'
      this.#rest()
    } else if (event.type === 'stopped' || event.type === 'failed') {
      const stop = this.#active.get(event.id)
      if (stop) {
        this.#active.delete(event.id)
        if (event.type === 'stopped') stop.resolve()
        else stop.reject(new Error(event.message))
        this.#rest()
      }
    }
    this.#emit(event)
  }

  /** Only the end of the current child ends recordings: a child ended on purpose had none left. */
  #ended(child: ChildProcess): void {
    if (child !== this.#child) return
    this.#child = undefined
    this.#downloading = false
    clearTimeout(this.#idle)
    const interrupted = [...this.#active]
    this.#active.clear()
    for (const [id, stop] of interrupted) {
      this.#emit({ type: 'failed', id, message: STOPPED_UNEXPECTEDLY })
      stop?.reject(new Error(STOPPED_UNEXPECTEDLY))
    }
  }

  /** Lets a transcriber without work go after a while, with the memory that its model takes. */
  #rest(): void {
    clearTimeout(this.#idle)
    if (this.#active.size > 0 || this.#downloading) return
    this.#idle = setTimeout(() => this.close(), IDLE_TIME)
  }
}

function newStop(): Stop {
  let resolve!: () => void
  let reject!: (failure: Error) => void
  const promise = new Promise<void>((settle, fail) => {
    resolve = settle
    reject = fail
  })
  return { promise, resolve, reject }
}
