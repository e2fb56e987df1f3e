/** Runs a plugin's worker for the window, and carries what they say to each other. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { argumentBytes, MEBIBYTE } from '../gate/argument-bytes.ts'
import type { Connection } from './connection.ts'
import { weigh } from './excess.ts'
import { FLOOD, floodWatch, weightPacer } from './flood.ts'

export function holdWorker(message: JsonObject, { post, listen }: Connection): void {
  const { workerSource, code, manifest, locale, core } = message
  const source = new Blob([String(workerSource)], { type: 'text/javascript' })
  const address = URL.createObjectURL(source)
  const worker = new Worker(address)
  // The worker took hold of the blob when it was made, so the address can go at once and not keep
  // the source in memory.
  URL.revokeObjectURL(address)

  function end(): void {
    // Otherwise messages that had already reached the page could still be carried after the end.
    worker.removeEventListener('message', carry)
    worker.terminate()
  }
  const pacer = weightPacer<{ message: JsonObject; weight: number }>(
    (weighed) => post(weighed.message),
    () => {
      // The worker ends first, and the reason goes straight to the window, past the queue that has
      // just overflowed.
      end()
      post({ kind: 'fatal', message: FLOOD.reason })
    },
  )

  /** The plugin hears at once what the window would say to too large a message. */
  function hand(message: JsonObject): void {
    const { kind, id, method, args } = message
    const isRequest = kind === 'request'
    // A request is weighed by its method and arguments alone, against a limit that depends on the
    // method.
    const { weight, excess } = isRequest
      ? weigh([method, args], argumentBytes(method))
      : weigh(message, MEBIBYTE)
    if (excess === undefined) pacer.push({ message, weight })
    else if (isRequest) worker.postMessage({ kind: 'response', id, error: excess })
    else post({ kind: String(kind), id: Number(id), message: excess, error: excess })
  }

  const isFlood = floodWatch(FLOOD.worker)
  function carry({ data }: MessageEvent): void {
    // A core plugin is neither counted, weighed nor paced.
    if (core === true) post(fieldsOf(data))
    else if (isFlood()) end()
    else hand(fieldsOf(data))
  }
  worker.addEventListener('message', carry)
  worker.addEventListener('error', (event) => {
    event.preventDefault()
    post({ kind: 'fatal', message: event.message || 'Plugin worker failed.' })
  })
  listen((told) => {
    if (told.kind === 'terminate') worker.terminate()
    else worker.postMessage(told)
  })
  // Messages wait in the worker's port until its script runs, so this need not wait for it to
  // load.
  worker.postMessage({ kind: 'initialize', code, manifest, locale, core: core === true })
}
